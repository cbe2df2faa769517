import type { ShownMessage } from '#shared/contract/hub.ts';
import type { CleanedText, TtsRequest } from '#shared/contract/speech.ts';
import { writtenWith } from '#shared/eventWords.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { rolesOf } from '#shared/roles.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { effectiveAudience } from '#shared/speechCatalog.ts';
import type { Hub } from '../../hub/index.ts';
import { type PersonOf, textWithoutEmotes, viewerOf } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import { blockedName, bypassOf, type Gifters, isInAudience } from './audience.ts';
import type { SpokenText } from './spokenText.ts';
import { createReadMemory } from './tooSoon.ts';
import { lower } from './typedValues.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  isFirst: Hub['isFirst'];
  /** An alert that is about to be seen says aloud what came with this event. */
  isSaidByAlert: (event: PlatformEvent) => boolean;
  gifters: Gifters;
  personOf: PersonOf;
  spokenText: SpokenText;
  /** Logs what becomes of each line. In a raid that is a quarter of the work. */
  verbose: boolean;
}

/** Paid for, and typed: a sticker's text only describes it. No chat line repeats it. */
const isPaidLine = (message: ShownMessage) =>
  ['superchat', 'tip'].includes(message.eventClass ?? '') && !message.giftName && writtenWith(message) !== '';

/** The event whose alert may say what the line says. Of a cheer, chat has a line of its own. */
function alertedWith(message: ShownMessage): PlatformEvent | null {
  if (message.kind === 'event') return isPaidLine(message) ? message : null;
  return Number(message.bits) > 0 ? { ...message, kind: 'event', type: 'cheer', eventClass: 'cheer' } : null;
}

/** What chat itself shows in other ways: joins, redemptions, and lines of the app. */
function isNoChat(message: ShownMessage, rules: ReadAloudRules) {
  const { platform, kind, user, text, isRedemptionEcho, automatedEcho } = message;
  if (kind === 'event') return !isPaidLine(message);
  if (isRedemptionEcho) return true;
  if (rules.readAutomatedMessages !== true && automatedEcho) return true;
  // TikTok tells of anonymous viewers who join in chat.
  return platform === 'tiktok' && lower(user) === 'anon' && lower(text) === 'joined';
}

/** YouTube writes them into the text, as ":kekw:". */
const YOUTUBE_EMOTE = /:[a-z_][\w-]*:/gi;
/** What browser extensions make pictures of. Platforms know none of them, and nobody says their names. */
const EXTENSION_EMOTE =
  /(?<!\S)(?:(?:(?:wide)?peepo|monka|[Pp]epe|gachi)[A-Z]\w*|Feels[A-Z]\w*Man|OMEGALUL|KEKW\w*|LULW|LuL|haHAA|SourPls|catJAM|KKona\w?)(?!\S)/g;

function withoutEmotes(message: ShownMessage) {
  const { platform, text } = message;
  const typed =
    platform === 'youtube' ? toText(text).replace(YOUTUBE_EMOTE, ' ') : textWithoutEmotes(message);
  return typed.replace(EXTENSION_EMOTE, ' ').replace(/\s+/g, ' ').trim();
}

const whyOf = ({ removed: _, skip, ...details }: Extract<CleanedText, { skip: string }>) =>
  [skip, ...Object.entries(details).map(([name, value]) => `${name}=${value}`)].join(' ');

/** Decides which lines are read aloud. Cheap refusals come first: every line of every platform passes here. */
export function createEvaluateTts({
  store,
  isFirst,
  isSaidByAlert,
  gifters,
  personOf,
  spokenText,
  verbose,
}: Deps) {
  const memory = createReadMemory();

  return function evaluateTts(message: ShownMessage): TtsRequest | null {
    const { platform } = message;
    const user = toText(message.user);
    const log = (...words: unknown[]) => {
      if (verbose) console.log(`[TTS] ${platform}/${user}`, ...words);
    };
    const refuse = (why: string) => {
      log(`skip (${why})`);
      return null;
    };

    const rules = own(store.settings.tts, platform) as ReadAloudRules | undefined;
    if (rules?.enabled !== true) return refuse(`${platform} is switched off`);
    if (isNoChat(message, rules)) return null;

    const alerted = alertedWith(message);
    if (alerted && isSaidByAlert(alerted)) return refuse('its alert says it');

    if (verbose) log('sender', rolesOf(message));
    const audience = effectiveAudience(store.settings.tts, platform);
    const bypass = bypassOf(message, rules, gifters);
    if (bypass) log(bypass);
    else if (!isInAudience(message, audience)) return refuse(`audience ${audience}`);
    if (blockedName(message, rules.blockedUsers)) return refuse('blockedUser');

    // One switch for all chats, which stands with the rules of Twitch.
    const strips = store.settings.tts.twitch?.stripTwitchEmotes !== false;
    const spoken = spokenText(rules, strips ? withoutEmotes(message) : message.text);
    if ('skip' in spoken) return refuse(whyOf(spoken));

    const { text } = spoken;
    const line = { platform, person: personOf(viewerOf(message)), text };
    const tooSoon = bypass ? null : memory.tooSoon(line, rules);
    if (tooSoon) return refuse(tooSoon);
    if (!isFirst(message, 'speech')) return refuse('heard from another chat');
    memory.note(line, rules);
    log('SPEAK', audience, text.slice(0, 80));
    return {
      platform,
      user,
      text,
      readUsername: Boolean(rules.readUsername),
      ...(bypass && { isPaid: true }),
    };
  };
}
