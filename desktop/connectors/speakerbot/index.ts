/*
 * Keeps a JSON socket to Speaker.bot and sends it texts to speak. The program link owns the
 * connection, while the request table pairs each reply with its question by id; both are tied
 * together here, and a lost link drops all open questions. On opening, the password goes first,
 * then the voice list is asked for and the link is reported ready. Speaking either goes out
 * without waiting or answers with the reply.
 */
import type { SpeakerBotStatus, SpeakerBotVoice } from '#shared/contract/speech.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import {
  type createProgramBackoff,
  createProgramLink,
  createRequests,
  type JsonSocket,
  type LinkOptions,
  openJsonSocket,
} from '../localProgram/index.ts';
import { readVoices } from './voices.ts';

/**
 * Limits the sign-in and each request for voices, which run one after the other.
 */
const QUICK_MS = 3000;
/** Each version knows some of them. */
const VOICE_REQUESTS = ['GetAliases', 'GetVoiceAliases', 'GetVoices'];
const WORDS = {
  howToSwitchOn: msg('Still not connecting? In Speaker.bot, turn its WebSocket server on.'),
  lost: msg('Speaker.bot was closed or lost the connection. Open Speaker.bot and this connects by itself.'),
};

export interface SpeakerBotOptions {
  /** As typed by the streamer. */
  host: string;
  port: number;
  /** Empty for none. */
  password: string;
  onStatus(status: SpeakerBotStatus): void;
}

interface Speaking {
  /** Without one Speaker.bot uses its own choice. */
  voice?: string;
  rate?: number;
  pitch?: number;
  volume?: number;
}

interface Deps {
  t: Translate;
  /** Logs what both say to each other. */
  verbose?: boolean;
  retries?: ReturnType<typeof createProgramBackoff>;
}

/**
 * The time alone could repeat within a millisecond, hence the random tail.
 */
const newRequestId = () => `sd-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
const quote = (text: string) => JSON.stringify(cut(text, 60));

/**
 * A missing status counts as success, like 200 or "ok". Otherwise the error is returned, not
 * thrown, and takes the first text found: a status "failed" with the message "no such voice" gives
 * "no such voice".
 */
function answerOf(reply: Members) {
  const { status, message, error } = reply;
  if ([undefined, null, 200, 'ok', 'OK'].includes(status as string)) return reply;
  return new Error(toText(message) || toText(error) || toText(status) || 'Speaker.bot error');
}

/** The link to Speaker.bot, a program that speaks by itself: no sound ever comes back. */
export function createSpeakerBot({ t, verbose = false, retries }: Deps) {
  // The last list read. Connecting and disconnecting empty it, so that voices of one program
  // aren't offered for another.
  let voices: SpeakerBotVoice[] = [];
  const look = (what: string, value: unknown, most: number) => {
    if (verbose) console.log(`[speakerbot] ${what}`, cut(JSON.stringify(value) ?? '', most));
  };

  const requests = createRequests<object, Members>({
    name: 'Speaker.bot',
    late: 'Speaker.bot timeout',
    newId: newRequestId,
    // `link` is declared further down; this is fine because it is read only when something is
    // sent. Without a connection the answer is false.
    send: (id, request): boolean => link.visit()?.send({ ...request, id }) ?? false,
  });

  async function signIn(password: string) {
    try {
      await requests.ask({ request: 'Authenticate', password }, QUICK_MS);
    } catch (error) {
      // Versions that don't know the request work without it.
      console.warn('[speakerbot] auth failed:', (error as Error).message);
    }
  }

  const link = createProgramLink<JsonSocket, LinkOptions & { password: string }>({
    name: 'Speaker.bot',
    area: 'speakerbot',
    defaultPort: 7580,
    words: WORDS,
    t,
    retries,
    onLeft: requests.dropAll,
    open(address, { password }, { onOpen, onReady, onError, onClose }) {
      const visit: JsonSocket = openJsonSocket(address, {
        async onOpen() {
          onOpen();
          if (password) await signIn(password);
          // The sign-in may have taken seconds, in which the link can have closed or moved to a
          // newer socket. An outdated one must not report itself ready.
          if (link.visit() !== visit) return;
          // Not awaited: three requests of up to 3 seconds each could hold back the ready state
          // for 9 seconds.
          void refreshVoices();
          onReady();
          console.log('[speakerbot] connected to', address);
        },
        onFrame(frame) {
          look('heard', frame, 500);
          requests.answered(toText(own(frame, 'id')), answerOf(membersOf(frame)));
        },
        onError,
        onClose,
      });
      return visit;
    },
  });

  // Asks in turn and stops at the first reply that holds voices. A request that fails leaves the
  // list as it was, while a reply without voices empties it.
  async function refreshVoices() {
    if (!link.isOpen()) return [];
    for (const request of VOICE_REQUESTS) {
      // The link can close during the wait for the previous answer.
      if (!link.isOpen()) break;
      try {
        const reply = await requests.ask({ request }, QUICK_MS);
        look(request, reply, 800);
        voices = readVoices(reply);
        if (voices.length > 0) return voices;
      } catch (error) {
        look(request, (error as Error).message, 800);
      }
    }
    console.warn(`[speakerbot] no voice list: none of ${VOICE_REQUESTS.join('/')} returned anything`);
    return voices;
  }

  const speakFrame = (message: string, { voice, ...more }: Speaking) => ({
    request: 'Speak',
    message,
    ...(voice && { voice }),
    ...more,
  });

  return {
    connect({ onStatus, ...options }: SpeakerBotOptions) {
      voices = [];
      // Passes on the state and the error only, whatever else the link's status holds.
      link.connect({ ...options, onStatus: ({ state, error }) => onStatus({ state, error }) });
    },
    disconnect() {
      voices = [];
      link.disconnect();
    },
    isConnected: link.isOpen,
    /** A sentence for the streamer; null while connected or off. */
    failureReason: () => link.failure().error,
    // A copy, so that a caller who sorts or changes it leaves the kept list alone.
    getVoices: () => [...voices],
    refreshVoices,

    /** Waits for nothing: chat goes on. False when it didn't go out. */
    speak(text: string, speaking: Speaking = {}) {
      const refuse = (why: string) => {
        console.warn(`[speakerbot] not spoken (${why}):`, quote(text));
        return false;
      };
      const message = text.trim();
      // Checked before the text, so an empty text without a connection is logged as
      // "not-connected".
      if (!link.isOpen()) return refuse('not-connected');
      if (!message) return refuse('empty-text');
      // Sent past the request table: the id serves the log, and nobody waits for a reply to it.
      const frame = { ...speakFrame(message, speaking), id: newRequestId() };
      if (!link.visit()?.send(frame)) return refuse('send-failed');
      console.log('[speakerbot] speak', frame.id, quote(message));
      look('told', frame, 500);
      return true;
    },

    /** Ends what it speaks, and drops what it has yet to speak. */
    silence() {
      // The queue is cleared first. Were the current text stopped first, the next one could begin
      // before the clearing arrives.
      for (const request of ['Clear', 'Stop']) link.visit()?.send({ request, id: newRequestId() });
    },

    /** Answers Speaker.bot's whole reply. */
    async speakAndWait(text: string, speaking: Speaking = {}) {
      const message = text.trim();
      if (!link.isOpen()) throw new Error('Speaker.bot not connected');
      if (!message) throw new Error('empty text');
      // No time limit is given, unlike for voices, so the request table's own applies.
      return requests.ask(speakFrame(message, speaking));
    },
  };
}
export type SpeakerBotConnector = ReturnType<typeof createSpeakerBot>;
