import { msg } from '#shared/msg.ts';
import type { DeckKeys } from '../keySpec.ts';
import { kindOf, unavailable } from '../readings.ts';

export const HIGHLIGHT_KEYS = {
  clip: {
    group: 'highlights',
    name: msg('Clip'),
    icon: 'Scissors',
    tip: msg('Makes a clip of the last moments on Twitch.'),
    look({ state, t }) {
      if (!state.twitch?.connected) return unavailable('Scissors', t('Clip'), t('Add Twitch'));
      return kindOf(state) === 'onair'
        ? { icon: 'Scissors', label: t('Clip') }
        : unavailable('Scissors', t('Clip'), t('When live'));
    },
  },
  marker: {
    group: 'highlights',
    name: msg('Marker'),
    icon: 'Bookmark',
    tip: msg("Marks this moment, so it's easy to find in the video later."),
    look: ({ state, t }) =>
      kindOf(state) === 'onair'
        ? { icon: 'Bookmark', label: t('Marker') }
        : unavailable('Bookmark', t('Marker'), t('When live')),
  },
} satisfies DeckKeys;
