/*
 * Describes two keys that stay dim until Twitch can take a clip or a marker. Both looks go through
 * onTwitch, which returns a plain icon and label, or a dim key with the reason in its status.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { IconName } from '../../keyArt/icons.ts';
import type { DeckState } from '../deckState.ts';
import type { DeckKeys } from '../keySpec.ts';
import { isShown, unavailable } from '../readings.ts';

/** Both are made on Twitch, in a stream that it has. */
function onTwitch(icon: IconName, label: string, state: DeckState, t: Translate) {
  // The first check that fails gives the reason, so a missing account is named before the stream
  // is.
  if (!state.twitch?.connected) return unavailable(icon, label, t('Add Twitch'));
  if (!isShown(state)) return unavailable(icon, label, t('When live'));
  // An explicit false counts as offline. While `live` is undefined the key looks ready.
  return state.twitch.live === false ? unavailable(icon, label, t('Twitch offline')) : { icon, label };
}

export const HIGHLIGHT_KEYS = {
  clip: {
    group: 'highlights',
    name: msg('Clip'),
    icon: 'Scissors',
    tip: msg('Makes a clip of the last moments on Twitch.'),
    look: ({ state, t }) => onTwitch('Scissors', t('Clip'), state, t),
  },
  marker: {
    group: 'highlights',
    name: msg('Marker'),
    icon: 'Bookmark',
    tip: msg("Marks this moment, so it's easy to find in the video later."),
    look: ({ state, t }) => onTwitch('Bookmark', t('Marker'), state, t),
  },
} satisfies DeckKeys;
