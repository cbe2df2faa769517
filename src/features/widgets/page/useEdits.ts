import { useRef, useState } from 'react';
import { ApiError, warnSettingsNotSaved } from '../../../services/api.ts';
import { useLatest } from '../../../services/useLatest.ts';

/** Waits for a change of the page to arrive. True when it has; otherwise the streamer was told. */
export async function arrives(change: Promise<unknown>) {
  try {
    await change;
    return true;
  } catch (error) {
    warnSettingsNotSaved(error instanceof ApiError && error.status > 0 ? error.message : '');
    return false;
  }
}

/**
 * A record that the streamer edits while an engine changes it too. What is typed shows at once and stays until it is
 * saved, whatever the app says meanwhile. Changes are sent one after the other, and only what was edited.
 */
export function useEdits<Kept extends object>(
  saved: Kept,
  save: (fields: Partial<Kept>) => Promise<unknown>,
) {
  const [typed, setTyped] = useState<Partial<Kept>>({});
  const waiting = useRef<Partial<Kept> | null>(null);
  const isSending = useRef(false);
  const latest = useLatest(save);

  async function send() {
    isSending.current = true;
    while (waiting.current) {
      const fields = waiting.current;
      waiting.current = null;
      await arrives(latest.current(fields));
      // What was typed meanwhile is on its way next.
      setTyped(
        now =>
          Object.fromEntries(
            Object.entries(now).filter(([name, value]) => !Object.is(value, fields[name as keyof Kept])),
          ) as Partial<Kept>,
      );
    }
    isSending.current = false;
  }

  function edit(fields: Partial<Kept>) {
    setTyped(now => ({ ...now, ...fields }));
    waiting.current = { ...waiting.current, ...fields };
    if (!isSending.current) send();
  }

  return { shown: { ...saved, ...typed }, edit };
}
