import type { Store } from '../../store/index.ts';

/** A stream goes on through a restart of the app, not through a night. */
const RESTART_MS = 15 * 60_000;

const timeIn = (ms: number) => new Date(Date.now() + ms).toISOString();

interface Deps {
  store: Pick<Store, 'settings' | 'updateSettings'>;
  /** Pages show who is muted. */
  onEnded: () => void;
}

/** Whoever is muted for this stream is read again on the next one, also when the app was closed before the end. */
export function createStreamMutes({ store, onEnded }: Deps) {
  const gate = () => store.settings.nativeTts.voiceGate;
  const change = (patch: Partial<ReturnType<typeof gate>>) =>
    store.updateSettings({ nativeTts: { voiceGate: { ...gate(), ...patch } } });

  function end() {
    if (gate().mutedUsers.length === 0) return;
    change({ mutedUsers: [], mutedUntil: '' });
    onEnded();
  }

  return {
    end,
    start() {
      const { mutedUntil } = gate();
      if (mutedUntil && timeIn(0) > mutedUntil) end();
      else if (mutedUntil) change({ mutedUntil: '' });
    },
    /** At the end of the app. After a crash nobody knows, and they stay muted. */
    stop() {
      if (gate().mutedUsers.length > 0) change({ mutedUntil: timeIn(RESTART_MS) });
    },
  };
}
