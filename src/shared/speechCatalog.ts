/** What the speech pages offer: engines, voices and who is read. */
import { msg } from './msg.ts';
import { platformIds } from './platforms/list.ts';
import type { Settings } from './settings/index.ts';
import type { ReadAloudRules } from './settings/readAloud.ts';
import { toText } from './settings/rules.ts';

export interface SpeechEngine {
  id: string;
  name: string;
  hint: string;
  /** Speaks without the internet. */
  offline?: true;
  /** Speaks for everybody, without any key. */
  free?: true;
  /** Needs a key of the streamer's own. */
  needsCreds?: true;
  /** How far its voices can be changed from 0, their own. The others only speak as they do. */
  rate?: Range;
  pitch?: Range;
}
type Range = readonly [min: number, max: number];
const FULL: Range = [-100, 100];
const SYSTEM_RATE: Range = [-10, 10];

const MAC_VOICES: SpeechEngine = {
  id: 'sapi',
  name: msg('Mac voices'),
  hint: msg(
    "Your Mac's built-in voices: no API key, no internet. Samantha, Daniel and the rest, plus any you add in System Settings > Accessibility > Spoken Content > System voice > Manage Voices.",
  ),
  offline: true,
  rate: SYSTEM_RATE,
};
const WINDOWS_VOICES: SpeechEngine = {
  id: 'sapi',
  name: 'Windows SAPI',
  hint: msg(
    'Local Windows voices: no API key, no internet. Microsoft David/Zira plus anything installed in Windows Settings > Time & Language > Speech.',
  ),
  offline: true,
  rate: SYSTEM_RATE,
};

/** The app's own speech engines, in the order in which pages list them. The system brings voices of its own. */
export const ttsEngines = (isMac: boolean): readonly SpeechEngine[] => [
  {
    id: 'edge',
    name: msg('Microsoft neural voices (free)'),
    hint: msg(
      "300+ natural-sounding Microsoft voices (Aria, Jenny, Guy, Andrew, Ava...), the same ones Windows 11 and Edge Read Aloud use. Free, no API key, nothing to install. Uses Microsoft's unofficial Read Aloud service, so it could change without notice.",
    ),
    free: true,
    rate: FULL,
    pitch: FULL,
  },
  isMac ? MAC_VOICES : WINDOWS_VOICES,
  {
    id: 'streamelements',
    name: 'StreamElements',
    hint: msg('Polly and Google voices. StreamElements wants a key for them now, so it may refuse to speak.'),
  },
  {
    id: 'elevenlabs',
    name: 'ElevenLabs',
    hint: msg('Premium AI voices. Requires an API key from elevenlabs.io.'),
    needsCreds: true,
  },
  {
    id: 'azure',
    name: 'Azure Cognitive Services',
    hint: msg("Microsoft's cloud TTS. Requires an Azure subscription key and region."),
    needsCreds: true,
    rate: FULL,
    pitch: FULL,
  },
  {
    id: 'polly',
    name: 'Amazon Polly',
    hint: msg('AWS Polly. Requires an access key, a secret and a region.'),
    needsCreds: true,
  },
  {
    id: 'google',
    name: 'Google Cloud TTS',
    hint: msg(
      'WaveNet and Studio voices. Requires a Google Cloud API key restricted to the Text-to-Speech API (texttospeech.googleapis.com).',
    ),
    needsCreds: true,
    rate: [-7, 10],
    pitch: [-20, 20],
  },
];

/** The models of ElevenLabs (December 2026); the first is the usual one. */
export const ELEVEN_MODELS: readonly [id: string, hint: string][] = [
  ['eleven_flash_v2_5', msg('Fast + cheap')],
  ['eleven_multilingual_v2', msg('Steady, in 29 languages')],
  ['eleven_v3', msg('The most expressive, and slower')],
];
const OLD_ELEVEN_MODELS = ['eleven_turbo_v2_5', 'eleven_monolingual_v1'];
/** Older settings name models that are gone. */
export const elevenModelOf = (saved: unknown): string => {
  const model = toText(saved);
  return !model || OLD_ELEVEN_MODELS.includes(model) ? ELEVEN_MODELS[0]![0] : model;
};

/** Google's newest voices speak at one pitch only, and refuse to be asked for any. */
export const hasPitch = ({ engine, voice = '' }: { engine: string; voice?: string }) =>
  !(engine === 'google' && /chirp/i.test(voice));

/** The voice that the read-aloud setup begins with, and what it says. */
export const DEFAULT_SETUP_VOICE = 'en-US-AndrewNeural';
export const VOICE_SAMPLE = msg('Hi chat, this is how I sound.');

/** "en-US-AriaNeural" reads "Aria (en-US)"; the system's own voices have names already. */
export const prettyVoiceName = (id: string) =>
  id.replace(/^([a-z]{2,3}-[a-z]{2,4})-(\w+?)(?:Multilingual)?Neural$/i, '$2 ($1)');

/** "Aria (Natural)" is Aria. */
export const stripVoiceNote = (name: string) => name.replace(/\s*\([^()]*\)\s*$/, '');

export const newAliasId = () =>
  `a_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`;

export interface Voice {
  id: string;
  name: string;
  /** Such as "de-AT". */
  culture?: string;
}

/** The voices of a language as it is spoken in that country, else of the language at all, else English ones. */
export function voicesForLanguage(voices: readonly Voice[], language: string): Voice[] {
  const wanted = (language || 'en').toLowerCase();
  const spoken = ({ culture = '' }: Voice) => culture.toLowerCase();
  const baseOf = (code: string) => code.split('-')[0];
  const choices = [
    voices.filter(voice => spoken(voice) === wanted),
    voices.filter(voice => baseOf(spoken(voice)) === baseOf(wanted)),
    voices.filter(voice => spoken(voice) === 'en-us'),
  ];
  return (choices.find(found => found.length > 0) ?? []).sort((a, b) => a.name.localeCompare(b.name));
}

/** Engines that speak through a service or program of their own, which the streamer has set up there. */
const OTHER_ENGINES = ['talkmodachi', 'ttsmonster', 'speakerbot'] as const;
export type OutsideEngineId = (typeof OTHER_ENGINES)[number];

/** "native" is the app's own speech. Older settings spell the others in any case. */
export const ttsEngineOf = ({ ttsEngine }: Pick<Settings, 'ttsEngine'>): OutsideEngineId | 'native' =>
  OTHER_ENGINES.find(id => id === ttsEngine.toLowerCase()) ?? 'native';

/** Who reads a text for which one may be chosen by name; anything else is read by whoever reads chat. */
export function engineFor(choice: string, settings: Pick<Settings, 'ttsEngine'>) {
  const named = ttsEngineOf({ ttsEngine: choice });
  return named !== 'native' || choice.toLowerCase() === named ? named : ttsEngineOf(settings);
}

/** Who speaks: the app itself, or a service or program beside it. */
export const SPEECH_SERVICES: Record<ReturnType<typeof ttsEngineOf>, string> = {
  native: msg('Built-in TTS'),
  ttsmonster: 'TTS Monster',
  talkmodachi: 'Talkmodachi',
  speakerbot: 'Speaker.bot',
};

/** Chat is read aloud, on one platform at least. */
export const ttsEnabledAny = (tts: Settings['tts']) => Object.values(tts).some(({ enabled }) => enabled);

/** One switch for all chats: "on" brings back those that "off" silenced, or all where it never silenced any. */
export function turnAllTts(tts: Settings['tts'], isOn: boolean): Settings['tts'] {
  // Silenced again, they would forget who was read.
  if (!isOn && !ttsEnabledAny(tts)) return tts;
  const chats = Object.entries(tts);
  const wasSilenced = chats.some(([, { silenced }]) => silenced);
  const turned = (rules: ReadAloudRules) =>
    isOn
      ? { ...rules, enabled: rules.enabled || !wasSilenced || rules.silenced === true }
      : { ...rules, enabled: false, silenced: rules.enabled };
  return Object.fromEntries(chats.map(([platform, rules]) => [platform, turned(rules)]));
}

/** The languages of Talkmodachi's voices, as the service names them. */
export const TALKMODACHI_LANGUAGES = [
  ['useng', msg('English (US)')],
  ['eueng', msg('English (EU)')],
  ['es', msg('Spanish')],
  ['de', msg('German')],
  ['fr', msg('French')],
  ['it', msg('Italian')],
  ['jp', msg('Japanese')],
  ['kr', msg('Korean')],
] as const;

/** The platforms whose chat can be read aloud. */
export const READ_ALOUD_PLATFORMS = platformIds({ kind: 'streaming', feature: 'ttsAudience', order: 'chat' });

/** The audiences that every platform knows, in one way or another. */
export const COMMON_AUDIENCES = ['everyone', 'followers', 'subscribers'] as const;
export type CommonAudience = (typeof COMMON_AUDIENCES)[number];
export const isCommon = (audience: string): audience is CommonAudience =>
  COMMON_AUDIENCES.some(common => common === audience);

const AUDIENCES = new Map<string, readonly string[]>([
  ['twitch', [...COMMON_AUDIENCES, 'vip']],
  ['tiktok', [...COMMON_AUDIENCES, 'fansClub', 'topGifter']],
  // It can't tell who follows.
  ['youtube', ['everyone', 'subscribers']],
  // It tells names alone.
  ['instagram', ['everyone']],
]);
/** Those of a platform, in the order in which a key steps through them. With another one nobody would be read. */
export const audiencesOf = (platform: string) => AUDIENCES.get(platform) ?? COMMON_AUDIENCES;

/** As older versions stored them. */
const SUBSCRIBERS_ONCE = ['subs_mods', 'mods_only', 'fans', 'superFans'];

export function storedAudience(chats: Settings['tts'], platform: string): string {
  const audience = chats[platform]?.audience || 'followers';
  return SUBSCRIBERS_ONCE.includes(audience) ? 'subscribers' : audience;
}

/** The nearest one that the platform has. */
export function effectiveAudience(chats: Settings['tts'], platform: string): string {
  const audience = storedAudience(chats, platform);
  if (audiencesOf(platform).includes(audience)) return audience;
  return audience === 'followers' ? 'everyone' : 'subscribers';
}

/** Audiences as they stand inside a sentence. */
const AUDIENCE_WORDS = new Map([
  ['everyone', msg('everyone')],
  ['followers', msg('followers')],
  ['subscribers', msg('subscribers')],
  ['vip', msg('VIPs')],
  ['fansClub', msg('the Fans Club')],
  ['topGifter', msg('top gifters')],
]);
export const audienceWord = (audience: string) => AUDIENCE_WORDS.get(audience) ?? audience;

export const anyTtsAudienceEnabled = ({ tts }: Pick<Settings, 'tts'>) =>
  READ_ALOUD_PLATFORMS.some(platform => tts[platform]?.enabled);
