import { useState } from 'react';
import type { SpeakerBotStatus } from '#shared/contract/speech.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { usePanel } from '../../../live/panel.ts';
import { apiRead } from '../../../services/api.ts';
import { nextStatus, statusLabel } from './speakerBotStatus.ts';

const OFF: SpeakerBotStatus = { state: 'idle', error: null };
const WAITING: SpeakerBotStatus = { state: 'connecting', error: null };

async function askStatus(): Promise<SpeakerBotStatus> {
  const { connected, enabled, error } = await apiRead('GET /api/speakerbot/status');
  if (connected) return { state: 'connected', error: null };
  return enabled && error ? { state: 'disconnected', error } : WAITING;
}

/** Whether Speaker.bot can be reached, while it is switched on. */
export function useSpeakerBot() {
  const isOn = useSetting('speakerBot').enabled;
  const { value } = usePanel(askStatus, {
    speakerBotStatus: (old, { status }) => nextStatus(old, status),
  });
  const [wasConnected, setConnected] = useState(false);
  // Until the app has heard of a switch that was just turned, its last word was about the other way.
  const status = !isOn ? OFF : !value || value.state === 'idle' ? WAITING : value;
  const isConnected = status.state === 'connected';
  if (isConnected && !wasConnected) setConnected(true);
  return { status, isConnected, label: t(statusLabel(status, wasConnected)) };
}
