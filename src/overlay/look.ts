import { chatLook } from '#shared/settings/chatOverlay.ts';
import { keepSame } from '#shared/settings/edits.ts';
import type { Settings } from '#shared/settings/index.ts';

const KEYS = [
  ...(Object.keys(chatLook) as (keyof typeof chatLook)[]),
  ...(['keywords', 'censor', 'translation'] as const),
];

/** The settings that a chat row is drawn from. */
export type ChatLook = Pick<Settings, (typeof KEYS)[number]>;

/** Picks the look out of the settings, and answers the same object until something in it changes. */
export function createLookPicker() {
  let last: ChatLook | null = null;
  let from: ChatLook | null = null;
  return (settings: ChatLook): ChatLook => {
    // Asked with every chat line, and the words of the censor are many.
    if (last && settings === from) return last;
    from = settings;
    last = keepSame(last, Object.fromEntries(KEYS.map(key => [key, settings[key]])) as unknown as ChatLook);
    return last;
  };
}
