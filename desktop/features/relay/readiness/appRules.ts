/*
 * Looks through the stream title and the chat bot's texts for words that send viewers to the same
 * stream on another platform, and turns finds into warnings. crossPromo does the matching for
 * both. botPlaces names the commands and timer messages it hits, and appRuleItems makes at most
 * one item for the title and one for the bot. No state is kept between calls.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { checkItem, type RelayCheckItem } from '#shared/relay/rules/index.ts';
import { inARow } from '#shared/written.ts';
import type { Settings } from '../../../store/index.ts';

const SITES =
  'youtube\\.com|youtu\\.be|kick\\.com|tiktok\\.com|instagram\\.com|facebook\\.com|fb\\.gg|rumble\\.com';
const PLACES = 'youtube|kick|tiktok|instagram|facebook|rumble';
/**
 * Tried in this order, so a site's address wins over a phrase that stands earlier in the text:
 * "Also live on kick.com" gives "kick.com", while "Also live on YouTube" gives "Also live".
 * Without the g flag these shared patterns keep no position from one call to the next.
 */
const PROMOTIONS = [
  `\\b(?:${SITES})\\b`,
  [
    '\\b(?:also|simultaneously)\\s+(?:live|streaming)\\b',
    `\\b(?:live|streaming)\\s+on\\s+(?:${PLACES})\\b`,
    '\\bsendaro(?:ing)?\\b',
    '\\bmulti-?stream(?:ing)?\\b',
    '\\bsimulcast(?:ing)?\\b',
  ].join('|'),
].map(pattern => new RegExp(pattern, 'i'));

/** The words that point viewers to the same stream elsewhere, or "". */
export const crossPromo = (text: string) =>
  PROMOTIONS.map(pattern => pattern.exec(text)?.[0]).find(Boolean) ?? '';

const PLACES_NAMED = 4;

/** Where the bot would say something of that kind on Twitch. */
function botPlaces({ enabled, platforms, customCommands, timers }: Settings['sendaroBot'], t: Translate) {
  // Compared with false, so a switch that was never set counts as on.
  if (enabled === false || platforms.twitch === false) return [];
  const commands = customCommands
    .filter(command => command.enabled !== false && command.platforms?.twitch !== false)
    .filter(({ response }) => crossPromo(response ?? ''))
    .map(({ name }) => name || t('a command'));
  // Gives one entry per matching message, so a timer with two of them is named twice and counts as
  // two.
  const posts = timers
    .filter(timer => timer.enabled !== false)
    .flatMap(({ name, messages }) =>
      messages.filter(crossPromo).map(() => t('timer {name}', { name: name ?? '' }).trim()),
    );
  return [...commands, ...posts];
}

/** Twitch allows no title and no bot that sends its viewers to the same stream elsewhere. */
export function appRuleItems(title: string, bot: Settings['sendaroBot'], t: Translate): RelayCheckItem[] {
  const items: RelayCheckItem[] = [];
  const match = crossPromo(title);
  if (match) {
    items.push(
      checkItem(
        'warn',
        'twitch-title',
        t('Twitch: your stream title points to another platform.'),
        t(
          'It says "{match}". Twitch\'s rules don\'t allow sending Twitch viewers to the same stream elsewhere from the title. Give Twitch its own title in Stream Info (Per platform → Own title).',
          { match },
        ),
      ),
    );
  }
  const places = botPlaces(bot, t);
  if (places.length > 0) {
    const named = places.slice(0, PLACES_NAMED);
    // The last name shown carries the mark: of six places the first four are named, and the fourth
    // ends in "…".
    if (places.length > PLACES_NAMED) named.push(`${named.pop()}…`);
    items.push(
      checkItem(
        'warn',
        'twitch-bot',
        places.length === 1
          ? t('Twitch: a bot message points to another platform.')
          : t('Twitch: {n} bot messages point to another platform.', { n: places.length }),
        t(
          "{places}. Twitch's rules name chat commands and timed messages that send viewers to the same stream elsewhere. Turn them off for Twitch while you stream to several platforms.",
          { places: inARow(named) },
        ),
      ),
    );
  }
  return items;
}
