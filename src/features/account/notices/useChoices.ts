import { useEffect, useRef, useState } from 'react';
import { t } from '../../../i18n/index.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { withPatch } from './choices.ts';

/** How the saves of the page stand, whatever they were about. */
export function useSaveState() {
  const [saving, setSaving] = useState(0);
  const [error, setError] = useState('');
  const [savedOnce, setSavedOnce] = useState(false);
  return {
    saving: saving > 0,
    error,
    savedOnce,
    begin() {
      setSaving(count => count + 1);
      setError('');
    },
    end: () => setSaving(count => count - 1),
    saved: () => setSavedOnce(true),
    failed: (reason: Error) => setError(t("That wasn't saved: {error}", { error: reason.message })),
  };
}
export type SaveState = ReturnType<typeof useSaveState>;

interface Side<View, Patch> {
  read: () => Promise<View>;
  /** Answers the choices after the change, and whatever else may have changed with them. */
  write: (patch: Patch) => Promise<Partial<View> & Pick<View, 'prefs' & keyof View>>;
}

/**
 * Choices that are saved one by one and shown at once. Once the newest save is done, the page shows what the server
 * confirmed last, so that a choice that couldn't be saved shows as it was.
 */
export function useChoices<View extends { prefs: object }, Patch extends object>(
  { read, write }: Side<View, Patch>,
  state: SaveState,
) {
  const { value, error, ask, set } = useAnswer(read);
  const saves = useRef({ newest: 0, confirmedBy: 0, isDone: true, confirmed: value });
  useEffect(() => {
    // Read anew, and not what a save shows before it is confirmed.
    if (saves.current.isDone) saves.current.confirmed = value;
  }, [value]);

  async function save(patch: Patch) {
    if (!value) return;
    const all = saves.current;
    const mine = ++all.newest;
    all.isDone = false;
    set({ ...value, prefs: withPatch(value.prefs, patch) });
    state.begin();
    try {
      const answer = await write(patch);
      state.saved();
      if (mine > all.confirmedBy) {
        all.confirmedBy = mine;
        all.confirmed = { ...value, ...answer };
      }
    } catch (failure) {
      if (mine === all.newest) state.failed(failure as Error);
    }
    state.end();
    all.isDone ||= mine === all.newest;
    if (all.isDone) set(all.confirmed);
  }
  return { value, error, ask, save };
}
