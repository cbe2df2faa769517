/*
 * Holds the fixed names, texts, emotes and badges that the makers of test chat lines and events
 * choose from. The lists are built once when the module loads and then shared, so users should
 * copy an entry before they change it. The names of viewers and senders are gathered at the end
 * into SAMPLE_NAMES, which a name added to those lists joins by itself.
 */
import type { TriggerTypeId } from '#shared/actions/triggerTypes.ts';
import { emojiPicture } from '#shared/emojiPicture.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import type { ChatFragment, Role } from '#shared/records.ts';

/** What the Test menu sends: made-up viewers and lines that show every shape a chat can take. */

export interface SampleViewer {
  user: string;
  platform: PlatformId;
  /**
   * Null is a viewer without a role, for whom TWITCH_BADGES has no entry.
   */
  role: Role | null;
}

/**
 * The names are the keys of an object, so one platform can't list the same name twice. A quoted
 * key allows spaces and dots.
 */
const on = (platform: PlatformId, viewers: Record<string, Role | null>): SampleViewer[] =>
  Object.entries(viewers).map(([user, role]) => ({ user, platform, role }));

/**
 * An even pick from these 18 favours the longer lists: TikTok has 6, so a third of the lines
 * without a wished platform start with one of its viewers, and YouTube's 3 get a sixth.
 */
export const VIEWERS: SampleViewer[] = [
  ...on('twitch', {
    PixelMarmot: 'mod',
    quietlantern: 'mod',
    NovaTeapot: 'sub',
    mossy_gears: 'sub',
    CaptainBiscuit: 'broadcaster',
  }),
  ...on('youtube', { 'Velvet Comet': 'vip', 'Tariq Builds': 'member', 'June and the Synths': null }),
  ...on('kick', {
    RustyKazoo: 'sub',
    the_extremely_patient_snail_wizard: 'sub',
    driftwood88: null,
    Okapi_Jo: null,
  }),
  ...on('tiktok', {
    lumi_paints: 'sub',
    'benny.bakes': null,
    星空ねこ: null,
    tiny_thunder: null,
    'marta.moves': null,
    skateowl: null,
  }),
];

/** Viewers of TikTok's likes, joins and previews. */
export const TIKTOK_NAMES = [
  'lumi_paints',
  'benny.bakes',
  'tiny_thunder',
  'marta.moves',
  'skateowl',
  'plumjam',
];

/**
 * The lengths run from two letters to a full sentence, with emoji, Japanese and a command among
 * them. chatLine may still change the case of an entry, so a test shouldn't look for the exact
 * text.
 */
export const LINES = [
  'ok',
  'hi!',
  'lol',
  '👀',
  'WAIT WHAT',
  'LETS GOOO',
  'no way that just happened',
  'good evening everyone',
  'first time catching you live',
  'how long have you been up today?',
  'that jump was clean',
  'can we get a song request going',
  '!play midnight city',
  'what keyboard is that, it sounds lovely',
  'i just got home, what did i miss',
  'the music fits this part so well',
  'this boss took me three evenings',
  'かわいい! love the new overlay',
  '🔥🔥 that clutch 🔥🔥',
  'greetings from a very rainy Bergen',
  'my cat is watching this with me and he has opinions',
  'turn left at the bridge, there is a chest behind the waterfall',
  'been lurking for a month and finally made an account to say hi',
  'ok but hear me out, what if you did the whole level again without using the shield',
];

/**
 * Long enough to need wrapping, and without any line break of its own.
 */
export const LONG_LINE =
  'three hours into this stream and the overlay is still keeping up with everything chat throws at it, even with lines as long as this one that just keep going until they have to wrap';

const text = (words: string): ChatFragment => ({ type: 'text', text: words });
/**
 * The emoji stays as the text of the fragment beside the picture's address, so a plain-text
 * reading of the line still has something to show for it.
 */
const emote = (emoji: string): ChatFragment => ({ type: 'emote', text: emoji, url: emojiPicture(emoji) });

/**
 * These objects are reused in several of the lists below, so a change to one would show up in all
 * of them.
 */
const FIRE = emote('🔥');
const JOY = emote('😂');
const HEART = emote('💜');
const PARTY = emote('🎉');
const CLAP = emote('👏');
const SKULL = emote('💀');
const WOW = emote('😮');

/**
 * The spaces belong to the text fragments, as in "hello " before the emote and " chat" after it;
 * an emote brings none.
 */
export const MIXED_MESSAGES = [
  [text('that play was '), FIRE, text(' actually')],
  [text('hello '), PARTY, text(' chat')],
  [text("i'm "), SKULL, text(' rn')],
];

/**
 * chatLine joins these with the mixed messages for Twitch viewers. With three entries in each
 * list, that pick is half emotes alone and half emotes between words.
 */
export const EMOTE_MESSAGES = [
  [FIRE, JOY, HEART],
  // More than a style shows at once.
  [FIRE, JOY, HEART, PARTY, CLAP, WOW],
  [FIRE],
];

/**
 * Single fragments, not lists: chatLine wraps the chosen one in a list and marks the line as
 * gigantify.
 */
export const HUGE_EMOTES = [FIRE, JOY, HEART, PARTY];

/**
 * Plain strings without fragments, which is why they also suit platforms other than Twitch.
 */
export const EMOJI_LINES = ['🔥🔥🔥', '💜', '👀👀👀', '😂😂😂😂😂', '🌸'];

/**
 * The picture is the id in the address of Twitch's badge images, separate from the badge's own id.
 */
const badge = (set_id: string, id: string, picture: string) => ({
  set_id,
  id,
  url: `https://static-cdn.jtvnw.net/badges/v1/${picture}/2`,
});
/**
 * Shared by three roles below, so that a broadcaster or moderator shows two badges at once.
 */
const SUBSCRIBER = badge('subscriber', '0', '5d9f2208-5dd8-11e7-8513-2ff4adfae661');

/**
 * Looked up by role once the line's platform is settled as Twitch. A role without an entry, such
 * as "member" or null, leaves the line without badges.
 */
export const TWITCH_BADGES = new Map<Role | null, object[]>([
  ['broadcaster', [badge('broadcaster', '1', '5527c58c-fb7d-422d-b71b-f309dcb85cc1'), SUBSCRIBER]],
  ['mod', [badge('moderator', '1', '3267646d-33f0-4b17-b3df-f923a41db1d0'), SUBSCRIBER]],
  ['vip', [badge('vip', '1', 'b817aba4-fad8-49e2-b88a-7cc744dfa6ec')]],
  ['sub', [SUBSCRIBER]],
]);

/** Who supports the stream, and the trigger of actions that waits for it. */
export const ALERTS: { trigger: TriggerTypeId; platform: PlatformId; user: string }[] = [
  { trigger: 'twitch_follow', platform: 'twitch', user: 'WanderingOtter' },
  { trigger: 'twitch_sub', platform: 'twitch', user: 'copper_kettle' },
  { trigger: 'twitch_gift', platform: 'twitch', user: 'GenerousGoose' },
  { trigger: 'twitch_cheer', platform: 'twitch', user: 'bitsy_badger' },
  { trigger: 'twitch_raid', platform: 'twitch', user: 'StudioSundial' },
  { trigger: 'youtube_superchat', platform: 'youtube', user: 'Orla K' },
  { trigger: 'youtube_member', platform: 'youtube', user: 'Basalt Garden' },
  { trigger: 'kick_follow', platform: 'kick', user: 'MapleRocket' },
  { trigger: 'kick_sub', platform: 'kick', user: 'teacup_tom' },
  { trigger: 'tiktok_any_gift', platform: 'tiktok', user: 'plumjam' },
  { trigger: 'tiktok_follow', platform: 'tiktok', user: 'marta.moves' },
];

/**
 * The language is what translatedLine compares with the lower-cased wish: "ES" finds Spanish,
 * while "pt-BR" matches nothing and gets a random entry, so keep these codes in lower case. Arabic
 * and Hebrew run from right to left, and the Arabic line mixes in an emoji and Latin letters.
 */
export const TRANSLATIONS = [
  { language: 'es', text: '¡Hola a todos, qué buen directo!', english: 'Hi everyone, what a great stream!' },
  {
    language: 'ja',
    text: 'こんばんは、今日も楽しみです',
    english: "Good evening, I'm looking forward to today too",
  },
  { language: 'ko', text: '안녕하세요, 방송 잘 보고 있어요', english: "Hello, I'm enjoying the stream" },
  { language: 'fr', text: 'Salut le chat, ça va ce soir ?', english: 'Hi chat, how is it going tonight?' },
  {
    language: 'de',
    text: 'Grüße aus Hamburg, schöner Stream!',
    english: 'Greetings from Hamburg, lovely stream!',
  },
  {
    language: 'pt',
    text: 'Boa noite, pessoal! Cheguei agora',
    english: 'Good evening, folks! I just got here',
  },
  { language: 'ar', text: 'مرحبا بالجميع، بث رائع 🔥 GG', english: 'Hello everyone, great stream 🔥 GG' },
  {
    language: 'he',
    text: 'ערב טוב לכולם, איזה שידור יפה',
    english: 'Good evening everyone, what a lovely stream',
  },
  { language: 'hi', text: 'नमस्ते दोस्तों, मज़ा आ रहा है', english: 'Hello friends, this is fun' },
];

/**
 * Texts for firstTimeLine, which adds a made-up name and the mark of a first-time chatter.
 */
export const GREETINGS = [
  'first time here, hi everyone!',
  'hello! a friend told me to drop by',
  'just found this channel, looks cozy',
  'hi, new here, what are we playing?',
  'hey chat, first stream for me',
];

/** What comes along with a tip or a redeemed reward. */
export const SAID = 'Love the stream!';

/** Names of the event-list editor's previews; its real tests send the same ones. */
export const SUPPORTERS = {
  follow: 'FreshFollower',
  sub: 'LoyalViewer',
  gift: 'SubGifter',
  cheer: 'CheerMaker',
  raid: 'RaidLeader',
  tiktokgift: 'GiftSender',
  superchat: 'ChatPatron',
  tip: 'teacup_tom',
};

/** Who sends a test that names nobody. */
export const SENDERS = {
  tiktok: 'test_gifter',
  twitch: 'TwitchTester',
  kick: 'KickTester',
  superchat: 'BigSupport',
  member: 'NewMember',
  memberships: 'GiftSanta',
};

/** Nobody by these names is ever a viewer. "manual" starts actions by hand. */
export const SAMPLE_NAMES = [
  ...[...VIEWERS, ...ALERTS].map(({ user }) => user),
  ...TIKTOK_NAMES,
  ...Object.values({ ...SUPPORTERS, ...SENDERS }),
  'manual',
];
