/*
 * Keeps the ids of dismissed news in one settings list and tells whether a given id is in it.
 */
import { useAppWindow, useSetting } from '../../../live/index.tsx';

/** News that Home tells once. */
export function useDismissedNews(id: string) {
  const { updateGlobalSettings, live } = useAppWindow();
  return {
    isDismissed: useSetting('newsDismissed').includes(id),
    dismiss() {
      // Read at the call, so a second dismissal adds no duplicate.
      const { newsDismissed } = live.settings.now();
      if (!newsDismissed.includes(id)) updateGlobalSettings({ newsDismissed: [...newsDismissed, id] });
    },
  };
}
