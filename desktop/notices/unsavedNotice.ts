import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Notifications } from './notifications.ts';

const KEY = 'settings:unsaved';

/** Pages show each change at once: nobody would see that a full disk never took it. */
export function createUnsavedNotice(
  { add, resolveByKey }: Pick<Notifications, 'add' | 'resolveByKey'>,
  t: Translate,
) {
  let isTold = false;
  // An earlier run may have ended before it was over.
  resolveByKey(KEY);
  return (isStuck: boolean) => {
    if (isStuck === isTold) return;
    isTold = isStuck;
    if (!isStuck) return resolveByKey(KEY);
    return add({
      title: t("Your changes can't be saved"),
      body: t(
        "Your disk may be full, or another program may hold Sendaro's files. Leave Sendaro open: your changes are saved as soon as that is over.",
      ),
      category: 'alert',
      desktopNotify: true,
      dedupKey: KEY,
    });
  };
}
