import { t } from '../../i18n/index.ts';
import { toast } from '../../services/toast.ts';

/** What every list says that takes no more. */
export const fullText = (most: number) =>
  t("That's the most you can add ({count}). Remove one first.", { count: most });

/**
 * Ask before anything is added to a list that is stored, since the store would drop it in silence: true when the list
 * takes no more, and the streamer has been told. Rules of lists know their limit: `customCommands.most`.
 */
export function tellIfFull(items: readonly unknown[], most: number) {
  if (items.length < most) return false;
  toast.error(fullText(most));
  return true;
}
