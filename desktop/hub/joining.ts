import type { HelloFeatures } from '#shared/contract/hub.ts';
import type { ChatMessage, EngineEvent, PlatformEvent } from '#shared/records.ts';
import type { Step } from './chat/road.ts';
import type { Quietly } from './quietly.ts';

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
  /** What is counted for one stream begins anew. `synthetic`: no platform said so, and nothing comes along chat's road. */
  streamOnline(event: PlatformEvent | (EngineEvent & { synthetic: true })): void;
  /** The stream session, after the signal that the streamer chose. */
  streamStarted(): void;
  streamEnded(): void;
  /** All pages were sent this line or event, or the removal of one. */
  shown(message: ChatMessage): void;
  viewersCounted(platform: string, count: number): void;
  connectionChanged(platform: string, state: string, details: { error: string | null }): void;
  readAloud(dispatch: SpeechDispatch): void;
  moderated(attempt: ModAttempt): void;
  pageOpened(kind: string): void;
  obsConnected(): void;
  obsStreamEnded(): void;
}

/** What a feature does in the hub. */
export interface Joining {
  /** Steps of chat's road by their names there. */
  chatSteps?: { [name: string]: Step };
  on?: Partial<Moments>;
  /** Members of the first frame that every page gets. */
  hello?: Partial<{ [Member in keyof HelloFeatures]: () => HelloFeatures[Member] }>;
  /** Sends to this platform right now, which counts as being live there. */
  sendsTo?(platform: string): boolean;
}

/** The features as the hub knows them: by what they joined with, never by name. */
export function createJoined(quietly: Quietly) {
  const parts = new Map<string, Joining>();
  const steps = new Map<string, Step>();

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
    /** Nobody feels what goes wrong with another one. */
    tell<Moment extends keyof Moments>(moment: Moment, ...news: Parameters<Moments[Moment]>) {
      for (const [name, { on }] of parts) {
        const hear = on?.[moment] as ((...news: unknown[]) => unknown) | undefined;
        if (hear) quietly(`${name} ${moment}`, () => hear(...news));
      }
    },
    sendsTo: (platform: string) =>
      [...parts].some(
        ([name, { sendsTo }]) => quietly(`${name} sendsTo`, () => sendsTo?.(platform)) === true,
      ),
  };
}
export type Joined = ReturnType<typeof createJoined>;
export type Tell = Joined['tell'];
