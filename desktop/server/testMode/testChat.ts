/*
 * Makes single chat lines for tests: ordinary ones, a first-time chatter's, a translated one and
 * the bot's own. An ordinary line starts with a viewer, then one random roll chooses the shape of
 * its content, and Twitch badges come last because the content can change the platform.
 */
import { PLATFORM_IDS, type PlatformId } from '#shared/platforms/ids.ts';
import type { ChatFragment, ChatLine } from '#shared/records.ts';
import { plainText } from '../../platforms/index.ts';
import { type Params, pick, text } from './testEvents.ts';
import * as samples from './testSamples.ts';

/** Sample chat lines in every shape that a chat can take. */

const randomName = (length: number) =>
  Array.from({ length }, () => Math.floor(Math.random() * 36).toString(36)).join('');

/**
 * Case and other characters don't matter: "Kick!" becomes "kick". An unknown or missing name gives
 * undefined, which callers take as no wish.
 */
const platformNamed = (value: unknown) => {
  const name = text(value, '')
    .toLowerCase()
    .replace(/[^a-z]/g, '');
  return PLATFORM_IDS.find(id => id === name);
};

/**
 * A platform without sample viewers borrows one from another and relabels it, so the wish is still
 * met.
 */
function sampleViewer(platform: PlatformId | undefined): samples.SampleViewer {
  if (!platform) return pick(samples.VIEWERS);
  const pool = samples.VIEWERS.filter(viewer => viewer.platform === platform);
  return pool.length ? pick(pool) : { ...pick(samples.VIEWERS), platform };
}

/**
 * Two rolls in a row: 10% upper case, then a tenth of the other 90%, so 9% lower case and 81% as
 * written.
 */
function sampleLine() {
  const line = pick(samples.LINES);
  if (Math.random() < 0.1) return line.toUpperCase();
  return Math.random() < 0.1 ? line.toLowerCase() : line;
}

/** One line of a random shape: mostly plain text, now and then emotes, a huge one, or a line that must wrap. */
export function chatLine(params: Params): ChatLine {
  const wanted = platformNamed(params.platform);
  const viewer = sampleViewer(wanted);

  let shape = Math.random();
  // Moves the emote ranges to plain text and emoji. Plain text then gets 55 + 27 = 82%, emoji 8 +
  // 5 = 13%, and the long line keeps its 5%.
  if (wanted && wanted !== 'twitch') {
    // Only Twitch sends emotes as fragments.
    if (shape >= 0.55 && shape < 0.82) shape = 0.1;
    else if (shape >= 0.9 && shape < 0.95) shape = 0.85;
  }

  const withFragments = (fragments: ChatFragment[]) => ({
    text: plainText(fragments),
    fragments,
    platform: 'twitch' as const,
  });
  const content = (): { text: string } & Partial<ChatLine> => {
    if (shape < 0.55) return { text: sampleLine() };
    if (shape < 0.72 && viewer.platform === 'twitch') {
      return withFragments(pick([...samples.MIXED_MESSAGES, ...samples.EMOTE_MESSAGES]));
    }
    // A roll from 0.55 to 0.72 also lands here when the viewer isn't from Twitch.
    if (shape < 0.82) return withFragments(pick(samples.EMOTE_MESSAGES));
    if (shape < 0.9) return { text: pick(samples.EMOJI_LINES) };
    if (shape < 0.95) return { ...withFragments([pick(samples.HUGE_EMOTES)]), gigantify: true };
    return { text: samples.LONG_LINE };
  };

  // Content is spread after the viewer, so fragments turn a TikTok viewer's line into a Twitch
  // one.
  const line: ChatLine = { ...viewer, ...content(), timestamp: Date.now() };
  const badges = line.platform === 'twitch' && samples.TWITCH_BADGES.get(viewer.role);
  return badges ? { ...line, badges } : line;
}

export const firstTimeLine = (platform: PlatformId): ChatLine => ({
  user: `new_viewer_${randomName(5)}`,
  platform,
  role: null,
  text: pick(samples.GREETINGS),
  firstTimeChatter: true,
  timestamp: Date.now(),
});

/**
 * A language without a sample gets a random one, and the name and sourceLang follow the sample,
 * not the wish.
 */
export function translatedLine(params: Params): ChatLine {
  const wanted = text(params.lang, '').toLowerCase();
  const sample =
    samples.TRANSLATIONS.find(({ language }) => language === wanted) ?? pick(samples.TRANSLATIONS);
  return {
    user: `viewer_${sample.language}_${randomName(4)}`,
    platform: platformNamed(params.platform) ?? 'tiktok',
    role: null,
    text: sample.text,
    translation: { translated: sample.english, sourceLang: sample.language },
    timestamp: Date.now(),
  };
}

export const BOT_ECHO = 'Welcome to the stream, @WanderingOtter! 👋';
export const BOT_ECHO_PLATFORMS: PlatformId[] = ['twitch', 'kick', 'youtube'];
export const botLine = (platform: PlatformId): ChatLine => ({
  user: 'Sendaro Bot',
  platform,
  role: 'bot',
  text: BOT_ECHO,
  badges: [],
  timestamp: Date.now(),
  id: Date.now() + Math.random(),
});
