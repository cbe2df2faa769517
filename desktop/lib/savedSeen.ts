import { isText, itemsOf } from '#shared/settings/rules.ts';
import type { Keeper } from './keeper.ts';
import type { FileOptions } from './keptFile.ts';
import { createSeen } from './seen.ts';

interface SavedOptions extends Pick<FileOptions<unknown>, 'name' | 'area' | 'stage'> {
  keeper: Keeper;
  /** How many of the last ones are kept. */
  max: number;
}

/** Texts that are known again after a restart. */
export function createSavedSeen({ keeper, max, ...options }: SavedOptions) {
  const texts = createSeen(max);
  const file = keeper.file({ ...options, holds: 'list', content: texts.all });
  const before = new Set(itemsOf(file.load()).filter(isText));
  for (const text of before) texts.add(text);

  return {
    /** Remembers the text. True when it is new. */
    add(text: string) {
      file.changed();
      return texts.add(text);
    },
    has: texts.has,
    /** It came before the app was started. */
    isOfLastRun: (text: string) => before.has(text),
  };
}
export type SavedSeen = ReturnType<typeof createSavedSeen>;

interface Options extends Pick<SavedOptions, 'keeper' | 'max'> {
  platform: string;
}

/**
 * The messages of a platform that the app has had, by their ids. Some repeat the last minutes for whoever comes in, and
 * that may be this app after a restart in the middle of a live.
 */
export const createHeard = ({ keeper, platform, max }: Options) =>
  createSavedSeen({ keeper, name: `${platform}-heard.json`, area: platform, stage: 'heard', max });
export type Heard = ReturnType<typeof createHeard>;
