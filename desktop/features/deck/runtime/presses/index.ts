/*
 * Gathers the presses of all groups into one table and runs the one that a key's id names.
 * Whatever a press throws becomes a refusal with its message, so presses may simply throw.
 */
import type { DeckPressAnswer } from '#shared/contract/deck.ts';
import { messageOf } from '../../../../lib/messageOf.ts';
import { type KeyId, PAGE_KEYS } from '../../catalog/index.ts';
import type { Handed } from '../handed.ts';
import type { ReadState } from '../state.ts';
import { chatPresses } from './chat.ts';
import { funPresses } from './fun.ts';
import { obsPresses } from './obs.ts';
import { done, type Press, type Pressed, refused } from './press.ts';
import { speechAndMusicPresses } from './speechAndMusic.ts';
import { streamPresses } from './stream.ts';

/** What a press of each key does. One that fails says why. */
export function createPresses(handed: Handed, state: ReadState) {
  const { t } = handed;
  const presses: Record<KeyId, Press> = {
    ...streamPresses(handed, state),
    ...obsPresses(handed, state),
    ...chatPresses(handed),
    ...speechAndMusicPresses(handed),
    ...funPresses(handed),
  };

  return async (id: string, pressed: Pressed): Promise<DeckPressAnswer> => {
    // Page keys have nothing to do here, and are answered before the table is asked.
    if (Object.hasOwn(PAGE_KEYS, id)) return done();
    if (!Object.hasOwn(presses, id)) return refused(t('Update app'));
    try {
      // Without `await`, a promise that rejects would slip past the catch.
      return await presses[id as KeyId](pressed);
    } catch (error) {
      return refused(t(messageOf(error)));
    }
  };
}
