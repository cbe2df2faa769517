/*
 * Keeps the connection in line with the settings by comparing the connection's own settings with
 * those last applied. Health hears of every call, and is cleared once Speaker.bot reports that it
 * is connected.
 */
import type { Broadcast } from '#shared/contract/index.ts';
import type { SpeakerBotStatus } from '#shared/contract/speech.ts';
import { ttsEngineOf } from '#shared/speechCatalog.ts';
import type { Store } from '../../../store/index.ts';
import type { EngineHealth } from '../engineHealth.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  health: Pick<EngineHealth, 'reconcile' | 'clear'>;
  broadcast: Broadcast;
  speakerBot: {
    connect(options: {
      host: string;
      port: number;
      password: string;
      onStatus(status: SpeakerBotStatus): void;
    }): void;
    disconnect(): void;
  };
}

/** Connects to Speaker.bot as the settings say. Called at the start and after every save, it finds out what changed. */
export function createSpeakerBotLink({ store, health, broadcast, speakerBot }: Deps) {
  // No JSON text is empty, so the first call always goes through, and reports "idle" if
  // Speaker.bot is off.
  let applied = '';

  function onStatus(status: SpeakerBotStatus) {
    broadcast('speakerBotStatus', { status });
    if (status.state === 'connected') health.clear();
  }

  return function applySpeakerBot() {
    const { enabled, host, port, password } = store.settings.speakerBot;
    const isChosen = ttsEngineOf(store.settings) === 'speakerbot';
    // Stands before the early return, because another engine can be picked while the connection's
    // settings stay the same.
    health.reconcile({ engine: isChosen ? 'speakerbot' : 'other', enabled });
    const wanted = JSON.stringify([enabled, host, port, password]);
    if (wanted === applied) return;
    applied = wanted;
    // Also runs on the first call, so `disconnect` has to bear having nothing to close.
    speakerBot.disconnect();
    if (enabled) speakerBot.connect({ host: host || '127.0.0.1', port: port || 7580, password, onStatus });
    else broadcast('speakerBotStatus', { status: { state: 'idle', error: null } });
  };
}
