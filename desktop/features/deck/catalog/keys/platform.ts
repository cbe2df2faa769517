/*
 * Holds the platform names and the look of the key that switches one platform. The look finds the
 * chosen platform in the state by its id and turns its reported state into a status. A platform
 * that isn't in the list gets a dim "Not added" key.
 */
import { msg } from '#shared/msg.ts';
import type { DeckKeys } from '../keySpec.ts';
import { pressAgain, saying } from '../readings.ts';

/** In the order in which they can be chosen. */
export const PLATFORM_NAMES: Readonly<Record<string, string>> = {
  twitch: 'Twitch',
  youtube: 'YouTube',
  kick: 'Kick',
  tiktok: 'TikTok',
  instagram: 'Instagram',
  facebook: 'Facebook',
  x: 'X',
  rumble: 'Rumble',
};
/**
 * An id that isn't in the table is shown as it is, and one like "constructor" doesn't reach the
 * prototype.
 */
const nameOf = (id: string) => (Object.hasOwn(PLATFORM_NAMES, id) ? PLATFORM_NAMES[id]! : id);

export const PLATFORM_KEYS = {
  platform: {
    group: 'platforms',
    name: msg('Platform on/off'),
    icon: 'Radio',
    tip: msg(
      "Turns one platform on or off. Lit while you're live there. While live, press twice to stop it, so a bump never ends your stream there.",
    ),
    setting: 'platform',
    look({ state, settings, t }) {
      const brand = settings.platform || 'twitch';
      const name = nameOf(brand);
      const key = { brand, label: name };
      const known = state.platforms?.find(({ platform }) => platform === brand);
      if (!known) return { ...key, ...saying('dim', t('Not added')) };
      switch (known.state) {
        case 'live':
          // A pending second press replaces the whole live look, and its "Press again" label
          // overwrites the name from `key`.
          return {
            ...key,
            ...(pressAgain(settings, t, t('to stop {name}', { name })) ?? {
              lit: true,
              ...saying('on', t('Live')),
            }),
          };
        case 'connecting':
          return { ...key, ...saying('on', t('Starting...')) };
        case 'needs':
          return { ...key, ...saying('warn', t('Check app')) };
        default:
          // The off look dims its status but sets no `tone` on the key: keyMark ignores `brandOff`
          // on a dim key.
          return known.on
            ? { ...key, ...saying('idle', t('Ready')) }
            : { ...key, brandOff: true, status: { text: t('Off'), tone: 'dim' } };
      }
    },
  },
} satisfies DeckKeys;
