import type { SpeechEngineState } from '#shared/contract/speech.ts';

const REANNOUNCE_MS = 60_000;

interface Skipped {
  engine: string;
  /** A sentence for the streamer; empty keeps the one before. */
  reason?: string;
}

type Down = Required<Extract<SpeechEngineState, { state: 'down' }>>;

/** Chat that nobody reads is noticed by its silence only, so the pages are told why. */
export function createEngineHealth(broadcast: (state: SpeechEngineState) => void) {
  let down: Down | null = null;
  let toldAt: number | null = null;

  function clear() {
    if (!down) return;
    const { engine } = down;
    down = null;
    toldAt = null;
    broadcast({ state: 'ok', engine });
  }

  return {
    /** One line was dropped because the engine could not speak it. */
    recordSkip({ engine, reason = '' }: Skipped) {
      const now = Date.now();
      if (down?.engine !== engine) clear();
      down ??= { state: 'down', engine, reason, skipped: 0, since: now, lastAt: now };
      down.skipped++;
      down.lastAt = now;
      down.reason = reason || down.reason;
      if (toldAt !== null && now - toldAt < REANNOUNCE_MS) return;
      toldAt = now;
      const { lastAt: _, ...told } = down;
      broadcast(told);
    },
    /** The engine works again. */
    clear,
    /** After a save: another engine was chosen, or this one switched off. */
    reconcile({ engine, enabled }: { engine: string; enabled: boolean }) {
      if (down && (down.engine !== engine || !enabled)) clear();
    },
    snapshot: (): SpeechEngineState => (down ? { ...down } : { state: 'ok' }),
  };
}
export type EngineHealth = ReturnType<typeof createEngineHealth>;
