/** Read-aloud: which lines are spoken, in which voices, and what the page that plays them is told. */
import type { VoiceAlias } from '../settings/nativeTts.ts';
import type { ReadAloudRules } from '../settings/readAloud.ts';

/** A chat line that was chosen for reading, as it will be spoken. */
export interface TtsRequest {
  platform: string;
  /** The display name; may be empty. */
  user: string;
  text: string;
  /** Speaks the name before the text. */
  readUsername: boolean;
  /** The viewer gave enough to be read always: only a name that is never read stays silent. */
  isPaid?: true;
}

/** One clip on its way to the stream. */
export interface TtsQueueItem {
  id: string;
  text: string;
  user: string;
  /** "test" for a voice test, "wsapi" for what an outside tool asked for. */
  platform: string;
  /** The voice as the streamer named it; of an outside engine its own voice, or the engine. */
  alias: string;
  engine: string;
  /** The engine's own voice; empty where nobody knows it. */
  voice: string;
  /** The address of the sound; empty where another program plays it. */
  src: string;
  source: 'chat' | 'action' | 'redeem';
  /** The action, or the channel-point reward; empty for chat. */
  triggerLabel: string;
  queuedAt?: number;
  /** Missing while it waits. */
  startedAt?: number;
  /** Why the voice couldn't speak it, as its service said. */
  failure?: string;
}

/** The queue as pages list it, the oldest clip first. */
export interface TtsQueueEntry extends Omit<TtsQueueItem, 'source' | 'triggerLabel' | 'startedAt'> {
  startedAt: number | null;
  state: 'speaking' | 'queued';
}

/** One clip for the page that plays speech aloud. */
export interface SpeechClip {
  /** "native" is the app's own speech. */
  engine: string;
  /** Which of its engines. */
  nativeEngine?: string;
  /** Null for a clip that nobody waits for. */
  id: string | null;
  /** The address of the sound. */
  src: string;
  /** It is heard before the chat lines that wait. */
  isAhead?: boolean;
  /** 0 to 1. */
  volume?: number;
  /** The output device; without one the system's own. */
  sinkId?: string | null;
  /** Its name: every browser has ids of its own for the same device. */
  sinkLabel?: string;
  text?: string;
  user?: string;
  alias?: string;
  voice?: string;
  /** One part of a line that several voices read. */
  groupId?: string;
  segmentIndex?: number;
  segmentCount?: number;
  voiceId?: string;
  voiceName?: string;
}

export interface EngineVoice {
  /** What an alias keeps as its `voice`. */
  id: string;
  name: string;
  /** Such as "en-US". */
  culture: string;
  gender: string;
  age?: string;
  /** Azure: the styles that it can speak in. */
  styleList?: string[];
  /** ElevenLabs */
  category?: string;
  /** Google */
  sampleRateHz?: number;
  /** Amazon Polly: the modes that it works in. */
  engine?: string;
}

/** Whether the chosen engine speaks. Lines that it can't speak are dropped, and counted. */
export type SpeechEngineState =
  | { state: 'ok'; engine?: string }
  | {
      state: 'down';
      engine: string;
      /** A sentence for the streamer; may be empty. */
      reason: string;
      skipped: number;
      since: number;
      lastAt?: number;
    };

export interface SpeakerBotStatus {
  state: 'idle' | 'connecting' | 'connected' | 'disconnected' | 'error';
  error: string | null;
}

/** What would be read of a text, or why nothing is. `removed` holds the pieces that were taken out. */
export type CleanedText =
  | { text: string; removed: string[]; cut?: true }
  | { skip: 'command' | 'link' | 'empty' | 'emoteOnly'; removed: string[] }
  | { skip: 'blockedWord'; word: string; removed: string[] }
  | { skip: 'tooShort'; limit: number; removed: string[] }
  | { skip: 'tooLong'; limit: number; length: number; removed: string[] };

export interface ReadAloudState {
  platform: string;
  enabled: boolean;
  audience: string;
}

/** A voice of the streamer's TTS Monster account. */
export interface MonsterVoice {
  voice_id: string;
  name: string;
  /** The address of a sample. */
  sample: string | null;
  /** "custom" for the account's own ones. */
  type: string;
  language: string | null;
}

export interface SpeakerBotVoice {
  id: string;
  /** What a line is spoken with. */
  alias: string;
  name: string;
}

/** The app's own speech. */
interface NativeSpeechRoutes {
  'GET /api/native-tts/engines': { answer: { engines: { id: string; name: string; available: boolean }[] } };
  /** `refresh` asks the engine anew. A failure that a key would mend answers 400, any other 502. */
  'GET /api/native-tts/voices/:engine': {
    query: { refresh?: '1' | 'true' };
    answer: { voices: EngineVoice[] };
  };
  /** Of the streamer's own voices, those that their service no longer has. */
  'GET /api/native-tts/lost-voices': { answer: { aliasIds: string[] } };
  /** `local`: nothing reaches the stream, and whoever asked plays `src`, once. */
  'POST /api/native-tts/test': {
    body: {
      aliasId?: string;
      aliasName?: string;
      text?: string;
      /** Laid over the alias. With an engine and a voice it also speaks while there is no alias at all. */
      overrides?: Partial<VoiceAlias>;
      local?: boolean;
    };
    answer: { ok: true; id: string; src: string; alias: string };
  };
  /** What the rules make of a line. `cfg`: the rules as the page shows them, saved or not. */
  'POST /api/tts/try': {
    body: { platform?: string; text: string; cfg?: Partial<ReadAloudRules> };
    answer: CleanedText & { readUsername: boolean };
  };
  /** The sound of a clip, once it is made, for every page that plays it. */
  'GET /api/native-tts/audio': { query: { id: string }; answer: never };
  'GET /api/native-tts/queue': { answer: { queue: TtsQueueEntry[] } };
  /** Ends the clip that plays; "stop" also drops all that wait, "clear" only those. */
  'POST /api/native-tts/skip': { answer: { ok: true } };
  'POST /api/native-tts/stop': { answer: { ok: true } };
  'POST /api/native-tts/clear': { answer: { ok: true } };
  /** False when the queue doesn't hold it. */
  'POST /api/native-tts/remove/:id': { answer: { ok: boolean } };
  'GET /api/native-tts/save-default-folder': { answer: { folder: string } };
  'POST /api/native-tts/pick-folder': {
    body: { startIn?: string };
    answer: { folder: string } | { canceled: true };
  };
  /** Every viewer starts again at no chat line and no cooldown. */
  'POST /api/native-tts/reset-gate': { answer: { ok: true } };
  /** The page that plays speech tells how far it is. `reason` says why a clip ended. */
  'POST /api/native-tts/event': {
    body: { type: 'started' | 'ended'; id: string; reason?: string };
    answer: { ok: true };
  };
}

/** For Stream Deck keys, hotkeys and links: any method will do, and a browser tab is answered with a sentence. */
interface ReadAloudControls {
  'POST /api/tts/:platform/state': { answer: ReadAloudState };
  'POST /api/tts/:platform/toggle': { answer: ReadAloudState };
  'POST /api/tts/:platform/enable': { answer: ReadAloudState };
  'POST /api/tts/:platform/disable': { answer: ReadAloudState };
  'POST /api/tts/:platform/cycle': { answer: ReadAloudState };
  'POST /api/tts/:platform/audience/:value': { answer: ReadAloudState };
}

/** Speech services and programs beside the app's own speech. */
interface OutsideSpeechRoutes {
  'GET /api/ttsmonster/status': {
    answer: { enabled: boolean; hasApiKey: boolean; voiceId: string; voiceName: string; host: string };
  };
  'GET /api/ttsmonster/voices': { answer: { voices: MonsterVoice[] } };
  'POST /api/ttsmonster/test': {
    body: { text?: string; overrides?: { voiceId?: string; voiceName?: string; filterUsernames?: boolean } };
    answer: { ok: true };
  };
  'GET /api/tts/ttsmonster': { query: { id: string }; answer: never };

  'GET /api/speakerbot/status': {
    answer: { enabled: boolean; connected: boolean; error: string | null; voiceCount: number };
  };
  'GET /api/speakerbot/voices': { answer: { voices: SpeakerBotVoice[]; connected: boolean } };
  'POST /api/speakerbot/test': {
    body: { text?: string; voice?: string };
    /** `reply` is Speaker.bot's own. */
    answer: { ok: true; reply: unknown };
  };

  'GET /api/tts/talkmodachi': {
    query: { text: string } & { [Field in keyof TalkmodachiVoice]?: string };
    answer: never;
  };
  'POST /api/talkmodachi/test': {
    body: { text?: string; overrides?: Partial<TalkmodachiVoice> };
    /** `src` plays the line through the app, `upstreamSrc` is the service's own address. */
    answer: { ok: true; src: string; upstreamSrc: string };
  };
}
/** A clip as tools that know Speaker.bot hear of it. `speechId` is what their own request was answered with. */
interface ToolSpeech {
  speechId: string;
  message: string;
  user: string;
  /** The voice as the streamer named it. */
  voice: string;
}
interface TalkmodachiVoice {
  pitch: number;
  speed: number;
  quality: number;
  tone: number;
  accent: number;
  intonation: number;
  lang: string;
}

export interface SpeechRoutes extends NativeSpeechRoutes, ReadAloudControls, OutsideSpeechRoutes {}

export interface SpeechFrames {
  tts: { tts: TtsRequest };
  ttsAudio: SpeechClip;
  /** "stop" ends the clip that plays and forgets those that wait, the others do one of the two. */
  'tts:control': { action: 'skip' | 'stop' | 'clearPending' };
  'tts:speechQueued': { item: TtsQueueItem };
  'tts:speechStart': { item: TtsQueueItem };
  /** `reason`: "ended", "removed", or what went wrong. */
  'tts:speechEnd': { item: TtsQueueItem; reason: string };
  'Speaker.Started': ToolSpeech;
  'Speaker.Completed': ToolSpeech;
  'tts:queueSnapshot': { queue: TtsQueueEntry[] };
  /** What a viewer's speech command was answered with. */
  'tts:commandReply': { text: string; platform: string; user: string };
  /** A viewer chose a voice; `user` in lower case, `alias` its id. */
  'tts:userVoiceSet': { user: string; alias: string; aliasName: string };
  ttsEngineDown: SpeechEngineState;
  lostVoices: { aliasIds: string[] };
  speakerBotStatus: { status: SpeakerBotStatus };
}
