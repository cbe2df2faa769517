/*
 * Draws the keys that start, pause and watch the stream. All of the looks follow the stream's
 * kind, which reads as offline while there is no stream, and fill in times, viewers or health from
 * the same state. The go-live key also looks at a pending second press, and at OBS while no stream
 * runs. Clock and health are for display.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { decimal, Written } from '#shared/written.ts';
import type { DeckKeys } from '../keySpec.ts';
import { clockSince, isLive, isOnBreak, kindOf, pressAgain, saying, unavailable } from '../readings.ts';

/** 999, 1.2k and 12k. In German the second is 1,2k. */
function short(count: number) {
  // The number of decimals follows the raw count: 1234 is written with one, as 1.2k, and 12,345
  // with none, as 12k.
  const thousands = decimal(count / 1000, count < 10_000 ? 1 : 0);
  // The decimal sign depends on the language, which is passed in when the Written is resolved.
  // Counts below 1000 have no such sign and stay plain strings.
  return count < 1000 ? `${count}` : new Written(language => `${thousands.in(language)}k`);
}
/**
 * Zero viewers is a real count and reads "0 watching". An undefined count shows "Live" instead.
 */
const watching = (viewers: number | undefined, t: Translate) =>
  viewers === undefined ? t('Live') : t('{count} watching', { count: short(viewers) });

export const STREAM_KEYS = {
  golive: {
    group: 'stream',
    name: msg('Go live / End stream'),
    icon: 'Radio',
    tip: msg("Starts your stream. While you're live it ends it: press twice, so a bump never ends a stream."),
    look({ state, settings, t }) {
      // Asked before the kind of stream, so a pending press shows its countdown in whatever state
      // the stream is.
      const again = pressAgain(settings, t, t('to end stream'));
      if (again) return { icon: 'Square', ...again };
      const start = { icon: 'Radio', label: t('Go live') } as const;
      switch (kindOf(state)) {
        case 'onair': {
          const status = {
            text: t('Live {time}', { time: clockSince(state.stream?.since) }),
            tone: 'on',
          } as const;
          // `saying` would give key and status one tone. Here the key warns in danger while its
          // status stays on.
          return { icon: 'Square', label: t('End stream'), tone: 'danger', status };
        }
        case 'brb':
        case 'paused':
          return {
            icon: 'Square',
            label: t('End stream'),
            tone: 'danger',
            status: { text: t('On break'), tone: 'warn' },
          };
        case 'connecting':
          return { icon: 'Radio', label: t('Going live'), ...saying('on', t('Starting...')) };
        case 'test':
          return { ...start, ...saying('idle', t('Private test')) };
        default:
          // A phone stream is settled before OBS is looked at, or the key would ask for OBS to be
          // opened.
          if (state.stream?.isPhone) {
            return unavailable(start.icon, start.label, capitalize(t('your phone')));
          }
          if (!state.obs?.connected) return unavailable(start.icon, start.label, t('Open OBS'));
          // A failed start keeps the "Go live" label and adds a warning.
          return state.stream?.hasFailed ? { ...start, ...saying('warn', t('Check OBS')) } : start;
      }
    },
  },

  brb: {
    group: 'stream',
    name: msg('Break screen'),
    icon: 'Coffee',
    tip: msg('Shows your break screen to viewers and mutes you. Press again to come back.'),
    look({ state, t }) {
      // Must come before isLive, which also holds for breaks: the other way round, "End break"
      // would never appear.
      if (isOnBreak(state)) {
        return { icon: 'Coffee', label: t('End break'), lit: true, ...saying('warn', t('On break')) };
      }
      // isLive includes connecting, so the break key is already available while the stream starts.
      return isLive(state)
        ? { icon: 'Coffee', label: t('Break') }
        : unavailable('Coffee', t('Break'), t('When live'));
    },
  },

  clock: {
    group: 'stream',
    name: msg('Live clock'),
    icon: 'Clock',
    tip: msg("How long you've been live and how many people are watching."),
    display: true,
    look({ state, t }) {
      const { since, viewers } = state.stream ?? {};
      const value = clockSince(since);
      // A connecting stream has no case here and shows 0:00 and "Not live", although isLive counts
      // it as live.
      switch (kindOf(state)) {
        case 'onair':
          return { value, label: watching(viewers, t), tone: 'on' };
        case 'brb':
        case 'paused':
          return { value, label: watching(viewers, t), ...saying('warn', t('On break')) };
        case 'test':
          return { value, label: t('Private test') };
        default:
          return { value: '0:00', label: t('Not live') };
      }
    },
    closed: t => ({ value: '--:--', label: t('Closed [app]') }),
  },

  health: {
    group: 'stream',
    name: msg('Stream health'),
    icon: 'Gauge',
    tip: msg('Whether your stream is reaching viewers smoothly.'),
    display: true,
    look({ state, t }) {
      const label = t('Health');
      // A private test isn't live by isLive, so it is let through by its kind.
      if (!isLive(state) && kindOf(state) !== 'test') return unavailable('Gauge', label, t('When live'));
      switch (state.stream?.health) {
        case 'poor':
          return { value: t('Poor'), label, ...saying('danger', t('Lagging')) };
        case 'weak':
          return { value: t('Weak'), label, ...saying('warn', t('Some lag')) };
        // Health that hasn't been reported shows as good too.
        default:
          return { value: t('Good'), label, tone: 'on' };
      }
    },
  },
} satisfies DeckKeys;
