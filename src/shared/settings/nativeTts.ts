/** The app's own speech: its voices, engines and limits. */
import {
  clamp,
  cut,
  isList,
  isNumber,
  isSwitch,
  isText,
  list,
  mapOf,
  own,
  strict,
  toNumber,
  truthy,
} from './rules.ts';
import { ARRAY_MAX_LEN, NUMBER_MAX, NUMBER_MIN, section } from './schema.ts';

export const MOST_VIEWERS = 5000;
const NATIVE_TTS_KEY_RE = /^[A-Za-z0-9_.@:-]{1,100}$/;

type FlatValue = string | number | boolean | string[];
type FlatGroup = Record<string, FlatValue>;

/** A named voice. Its engine may add settings of its own. */
export interface VoiceAlias {
  id: string;
  engine: string;
  name?: string;
  voice?: string;
  /** -100 to 100; 0 is normal. */
  rate?: number;
  pitch?: number;
  /** 0 to 100. */
  volume?: number;
  [engineField: string]: FlatValue | undefined;
}

function flatValue(value: unknown): FlatValue | undefined {
  if (isText(value)) return cut(value, 2000);
  if (isSwitch(value)) return value;
  if (isNumber(value)) return Number.isFinite(value) ? clamp(value, NUMBER_MIN, NUMBER_MAX) : undefined;
  return isList(value) ? texts(value).map(item => cut(item, 200)) : undefined;
}

const texts = (items: unknown[]) => items.filter(isText).slice(0, ARRAY_MAX_LEN);

/** Simple values only: what an engine adds to its settings can't be known here. */
const flatScalars = (value: unknown, maxMembers = 50): FlatGroup | undefined =>
  mapOf(maxMembers, (member, name) => (NATIVE_TTS_KEY_RE.test(name) ? flatValue(member) : undefined))(value);

/** A text in place of a list of viewers would keep every line from being read. */
const flat = <T extends object>(defaults: T) =>
  strict<Partial<T>, T>(value => {
    const group = flatScalars(value);
    if (!group) return undefined;
    const fits = ([name, member]: [string, FlatValue]) => !isList(own(defaults, name)) || isList(member);
    return Object.fromEntries(Object.entries(group).filter(fits)) as Partial<T>;
  }, defaults);

export const readVoiceAlias = (value: unknown) => {
  const alias = flatScalars(value, 40);
  return alias?.id && isText(alias.id) && isText(alias.engine) ? (alias as VoiceAlias) : undefined;
};

const shortText = strict(value => (isText(value) ? cut(value, 500) : undefined), '');

const command = (trigger: string, modsOnly = false) => ({ enabled: true, trigger, modsOnly });
const chatCommands = {
  skip: command('!skip'),
  /** For moderators, whatever its switch says. */
  stop: command('!stop', true),
  voices: command('!voices'),
  voice: command('!voice'),
  replyInChat: false,
};

const engines: Record<string, FlatGroup> = {
  edge: { enabled: true },
  sapi: { enabled: true },
  streamelements: { enabled: true },
  elevenlabs: { enabled: false, apiKey: '' },
  azure: { enabled: false, apiKey: '', region: 'eastus' },
  polly: { enabled: false, accessKeyId: '', secretAccessKey: '', region: 'us-east-1' },
  google: { enabled: false, apiKey: '' },
};

export const nativeTts = section({
  /** Empty: the first voice. */
  defaultAliasId: shortText,
  highlightAliasId: shortText,
  /** Empty: the system's sound device. */
  outputDeviceId: shortText,
  outputDeviceLabel: shortText,
  highlightAlways: truthy,
  masterVolume: strict(value => {
    const volume = toNumber(value);
    return Number.isFinite(volume) ? clamp(volume, 0, 100) : undefined;
  }, 100),
  aliases: list(ARRAY_MAX_LEN, readVoiceAlias),
  /** Voices that viewers can't choose. */
  ignoredAliasIds: strict(value => (isList(value) ? texts(value) : undefined), []),
  /** The voice that each viewer chose, as "kick:ann". The streamer, and older versions, name everybody called "ann". */
  userVoices: mapOf(MOST_VIEWERS, (id, name) =>
    name && name.length <= 100 && isText(id) ? cut(id, 100) : undefined,
  ),
  /** Viewers, as in any list, whose voice the streamer chose: they can't choose another. */
  lockedVoices: list(MOST_VIEWERS, value =>
    isText(value) && value ? cut(value, 100).toLowerCase() : undefined,
  ),
  engines: mapOf(30, (engine, id) => (NATIVE_TTS_KEY_RE.test(id) ? flatScalars(engine) : undefined), engines),
  saveToFile: flat({ enabled: false, folder: '', filename: '{ts}_{user}_{alias}', maxStorageMb: 500 }),
  voiceGate: flat({
    /** For this stream. */
    mutedUsers: [] as string[],
    /** While the app is closed: when that stream counts as over, as "2026-05-01T20:15:00.000Z". */
    mutedUntil: '',
    minSessionChats: 0,
    minFollowDays: 0,
    perUserCooldownSec: 0,
  }),
  speaking: flat({ maxCharsPerClip: 500, onCharLimit: 'truncate', maxQueueSize: 16, perUserMaxPending: 2 }),
  users: flat({ denyList: [] as string[], allowListMode: false, allowList: [] as string[] }),
  /** Answers tools that speak Speaker.bot's protocol. */
  wsApi: flat({ enabled: false, password: '' }),
  commands: strict<Partial<typeof chatCommands>, typeof chatCommands>(
    value =>
      mapOf(20, (entry, name) =>
        NATIVE_TTS_KEY_RE.test(name) ? (isSwitch(entry) ? entry : flatScalars(entry)) : undefined,
      )(value) as Partial<typeof chatCommands>,
    chatCommands,
  ),
});
