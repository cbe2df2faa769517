import { type Call, type ChatCommand, callsIn, typedIn } from '#shared/chatCommands/calls.ts';
import type { HelloFeatures, ShownMessage } from '#shared/contract/hub.ts';
import type { TtsQueueItem } from '#shared/contract/speech.ts';
import { writtenWith } from '#shared/eventWords.ts';
import type { ChatMessage, EngineEvent, PlatformEvent } from '#shared/records.ts';
import { toText } from '#shared/settings/rules.ts';
import type { NoticeRequest } from '../notices/notifications.ts';
import type { ExtraAccountRow, PersonOf } from '../platforms/index.ts';
import type { Said, Step } from './chat/road.ts';
import type { Quietly } from './quietly.ts';
import type { Stream } from './stream/index.ts';

/** A clip begins to play, or has ended. */
export type SpeechMoment = 'tts_speech_start' | 'tts_speech_end';

/** What became of a line that was to be read aloud. */
export interface SpeechDispatch {
  engine: string;
  platform: string;
  user: string;
  startedAt?: number;
  completedAt?: number;
  ok: boolean;
  /** Empty when it was spoken. */
  error: string;
  textLen: number;
}

/** What became of a streamer's click on a message or viewer. */
export interface ModAttempt {
  action: string;
  platform: string;
  user: string;
  userId: string;
  messageId: string;
  durationSec: number;
  reason: string;
  ok: boolean;
  /** Empty when it was done. */
  error: string;
}

/** What happens beside chat's road. Whoever joined with a function of that name is told. */
export interface Moments {
  /** In one of the app's own engines: the streamer's actions can answer. */
  happened(event: EngineEvent): void;
  /** One of the streamer's actions is to run at once, as a reached goal asks for. */
  actionWanted(id: string, event: EngineEvent): void;
  /** A connection found its platform live, maybe once more after a drop: for automations alone. */
  wentLive(event: PlatformEvent): void;
  /** What is counted for one stream begins anew, with its session or ahead of it. `since`: what came later is its own. */
  streamOnline(since: number): void;
  /** The stream's session begins with the signal that the streamer chose, and ends with the stream. */
  streamStarted(): void;
  streamEnded(): void;
  /** What the app keeps of a stream is complete. */
  streamFiled(): void;
  /** All pages were sent this line or event, or the removal of one. */
  shown(message: ChatMessage): void;
  /** Known only from a follower count going up: it counts, and nobody is shown without a name. */
  namelessFollow(event: PlatformEvent): void;
  /** How many watch a live stream, in steps fit for a record. */
  viewersCounted(platform: string, count: number): void;
  /** The same at once, and 0 where the streamer wants none to count. */
  viewersChanged(platform: string, count: number): void;
  /** Twitch's own polls and predictions, by their subscription type. */
  twitchVote(type: string, event: unknown): void;
  /** Platforms say themselves how their streams stand: ask this one at once instead of at the next tick. */
  streamDoubted(platform: string): void;
  /** The stream began, changed, ended, or went on after all. */
  streamMoved(stream: Readonly<Stream>): void;
  /** Title and category, as the streamer set them here. */
  streamInfoSet(info: { title: string; category: string }): void;
  connectionChanged(platform: string, state: string, details: { error: string | null }): void;
  /** A clip begins to play, or has ended. */
  clipPlayed(moment: SpeechMoment, item: TtsQueueItem): void;
  readAloud(dispatch: SpeechDispatch): void;
  moderated(attempt: ModAttempt): void;
  pageOpened(kind: string): void;
  /** The last one of this kind. */
  pageClosed(kind: string): void;
  obsConnected(): void;
  obsStreamEnded(): void;
  /** The streamer closes it, and has been asked about the stream that ends so. */
  obsCloses(): void;
  /** Its line broke, and it tries again. */
  obsStreamDropped(): void;
  /** Every setting of OBS may be another one now. */
  obsProfileChanged(): void;
  /** Something in OBS is another one now: its own word for it, and what it tells of that. */
  obsChanged(type: string, data: Record<string, unknown>): void;
  /** Overlay texts name values that have changed. */
  valuesChanged(): void;
  /** The streamer should know, until it is settled. */
  notice(notice: NoticeRequest): void;
  noticeSettled(key: string): void;
}

/** The streamer's further accounts. */
export interface ExtraAccounts {
  account(channelId: string): ExtraAccountRow | null;
  connector(channelId: string): unknown;
  rows(platform?: string): readonly ExtraAccountRow[];
  /** By the streamer: one that only lacks a key isn't. */
  isSwitchedOff(id: string): boolean;
  /** Renewed when it is about to run out. */
  token(id: string): Promise<string | null>;
}

type HelloOfFeatures = Partial<{ [Member in keyof HelloFeatures]: () => HelloFeatures[Member] }>;

/** What a feature does in the hub. */
export interface Joining {
  /** Steps of chat's road by their names there. */
  chatSteps?: { [name: string]: Step };
  /** What it answers in chat, as the settings stand. */
  commands?(): readonly ChatCommand[];
  /** Some of them may be called without a "!", so that every line must be looked through. */
  takesPlainWords?: true;
  on?: Partial<Moments>;
  /** Members of the first frame that every page gets. */
  hello?: HelloOfFeatures;
  /** What an outside tool hears when it writes to the app over the pages' socket. */
  answerTool?(socket: object, text: string): Promise<object | null> | undefined;
  /** Sends to this platform right now, which counts as being live there. */
  sendsTo?(platform: string): boolean;
  /** The platform rests until the app is updated. */
  pauses?(platform: string): boolean;
  /**
   * Whether the streamer's filters would leave these words in the chat of a platform. "stream": they belong to no chat.
   * `by`: the viewer who wrote them, whose role or permit may count there.
   */
  maySay?(place: string, words: string, by?: Readonly<Record<string, unknown>>): boolean;
  /** How OBS stands, which may say whether a stream runs. */
  obsState?(): { connected: boolean; streaming: boolean };
  accounts?: ExtraAccounts;
  personOf?: PersonOf;
}

/** The features as the hub knows them: by what they joined with, never by name. */
export function createJoined(quietly: Quietly) {
  const parts = new Map<string, Joining>();
  const steps = new Map<string, Step>();

  const first = <Member extends keyof Joining>(member: Member) =>
    [...parts.values()].find(part => part[member])?.[member];

  return {
    steps,
    join(name: string, part: Joining) {
      parts.set(name, part);
      for (const [step, run] of Object.entries(part.chatSteps ?? {})) {
        if (steps.has(step)) throw new Error(`two features take the step "${step}"`);
        steps.set(step, run);
      }
    },
    /** Before it ends: nothing more reaches it. */
    leave(name: string) {
      for (const step of Object.keys(parts.get(name)?.chatSteps ?? {})) steps.delete(step);
      parts.delete(name);
    },
    /** What a message says to the app. */
    read(message: ShownMessage): Said {
      const { text, platform } = message;
      const calls = new Map<string, readonly Call[]>();
      const written = { platform, text: writtenWith(message), replyTo: message.replyTo };
      const hasSign = /[!！]/.test(written.text);
      for (const [name, { commands, takesPlainWords }] of parts) {
        if (commands && (hasSign || takesPlainWords))
          quietly(`${name} commands`, () => calls.set(name, callsIn(written, commands())));
      }
      return {
        typed: (toText(message.userInput) || typedIn(message)).trim(),
        calls(feature) {
          // Moderation has taken an event's words off since: nobody answers to them.
          if (message.text !== text) return [];
          return feature === undefined ? [...calls.values()].flat() : (calls.get(feature) ?? []);
        },
      };
    },
    /** Nobody feels what goes wrong with another one. */
    tell<Moment extends keyof Moments>(moment: Moment, ...news: Parameters<Moments[Moment]>) {
      for (const [name, { on }] of parts) {
        const hear = on?.[moment] as ((...news: unknown[]) => unknown) | undefined;
        if (hear) quietly(`${name} ${moment}`, () => hear(...news));
      }
    },
    async answerTool(socket: object, text: string) {
      for (const { answerTool } of parts.values()) {
        const answer = await answerTool?.(socket, text);
        if (answer) return answer;
      }
      return null;
    },
    /** One that can't say says no. */
    anySays: (question: 'sendsTo' | 'pauses', platform: string) =>
      [...parts].some(
        ([name, part]) => quietly(`${name} ${question}`, () => part[question]?.(platform)) === true,
      ),
    maySay: (...asked: Parameters<NonNullable<Joining['maySay']>>) =>
      [...parts].every(([name, part]) => quietly(`${name} maySay`, () => part.maySay?.(...asked)) !== false),
    obs: () => first('obsState')?.() ?? { connected: false, streaming: false },
    accounts: () => first('accounts'),
    personOf: (viewer => first('personOf')?.(viewer) ?? viewer) satisfies PersonOf,
    hello: () => Object.assign({}, ...[...parts.values()].map(({ hello }) => hello)) as HelloOfFeatures,
  };
}
export type Joined = ReturnType<typeof createJoined>;
export type Tell = Joined['tell'];
