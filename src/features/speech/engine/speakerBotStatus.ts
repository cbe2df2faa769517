import type { SpeakerBotStatus } from '#shared/contract/speech.ts';
import { msg } from '#shared/msg.ts';

export const isBroken = ({ state, error }: SpeakerBotStatus) =>
  Boolean(error) && (state === 'error' || state === 'disconnected');

/** Each new try begins with "connecting": what went wrong stays to be read until one succeeds. */
export const nextStatus = (old: SpeakerBotStatus, next: SpeakerBotStatus) =>
  next.state === 'connecting' && isBroken(old) ? old : next;

const LABELS: Record<SpeakerBotStatus['state'], string> = {
  connected: msg('Connected'),
  connecting: msg('Connecting…'),
  disconnected: msg('Disconnected'),
  error: msg('Error'),
  idle: msg('Off'),
};

/** `wasConnected`: it has been reached since the page was opened. */
export const statusLabel = (status: SpeakerBotStatus, wasConnected: boolean) =>
  isBroken(status) && status.state === 'disconnected' && !wasConnected
    ? msg("Can't reach Speaker.bot")
    : LABELS[status.state];
