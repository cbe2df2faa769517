import type { Call } from '#shared/chatCommands/calls.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { ChatMessage } from '#shared/records.ts';
import { removalOf } from '#shared/removal.ts';
import { cut, isObject, isText, itemsOf, toText } from '#shared/settings/rules.ts';
import { withoutUnseen } from '#shared/unseenSigns.ts';
import { normalize } from '../../platforms/index.ts';
import type { Audience } from '../audience/index.ts';
import type { ChatBuffers } from '../chatBuffers.ts';
import type { Joined, Tell } from '../joining.ts';
import { chatsOf } from '../outbound/chatsOf.ts';
import type { Outbound } from '../outbound/index.ts';
import type { OwnAccounts } from '../ownAccounts.ts';
import type { Quietly } from '../quietly.ts';
import { END, isEvent, type Step } from './road.ts';

const COMMAND = /^\s*!\S/;
/** No platform allows a longer one. A tip may come with any, and would push the chat off the screen. */
const LONGEST_NAME = 100;
/** Where a record holds names and words that viewers chose, and the letters it may have. */
const VIEWERS_WORDS = {
  user: LONGEST_NAME,
  userName: LONGEST_NAME,
  fromUser: LONGEST_NAME,
  text: Number.POSITIVE_INFINITY,
  userInput: Number.POSITIVE_INFINITY,
};

interface Deps {
  own: OwnAccounts;
  read: Joined['read'];
  maySay: Joined['maySay'];
  tell: Tell;
  broadcast: Broadcast;
  buffers: ChatBuffers;
  audience: Pick<Audience, 'count'>;
  echoes: Outbound['echoes'];
  quietly: Quietly;
  /** One console line per message, for looking into speech. */
  verbose: boolean;
}

/** The steps that the hub takes itself. */
export const createOwnSteps = (deps: Deps) => {
  const { own, read, maySay, tell, broadcast, buffers, audience, echoes, quietly, verbose } = deps;

  function show(message: ShownMessage) {
    buffers.remember(message);
    broadcast('chat', { message });
    tell('shown', message);
  }

  /** Of a line for several chats, the copy calls a command that comes first of those from where it works. */
  function mayCall(message: ShownMessage, feature: string, { command }: Call) {
    const { isOn, worksOn } = command;
    const works = (chat: string) => isOn?.(chat) !== false && worksOn?.(chat) !== false;
    if (!works(message.platform) && chatsOf(message).some(works)) return false;
    const isFirst = echoes.isFirst(message, `${feature} ${command.id}`);
    // What is answered isn't read aloud, and neither are its copies.
    if (isFirst) echoes.isFirst(message, 'speech');
    return isFirst;
  }

  return {
    unseen(message) {
      for (const [field, longest] of Object.entries(VIEWERS_WORDS)) {
        const words = message[field];
        // A name of nothing else stays a name.
        if (isText(words)) message[field] = cut(withoutUnseen(words) || words, longest);
      }
      for (const fragment of itemsOf(message.fragments)) {
        if (isObject(fragment) && isText(fragment.text)) fragment.text = withoutUnseen(fragment.text);
      }
    },
    normalize(message) {
      normalize(message);
      // Pages say how long ago it was, and most events come without.
      if (isEvent(message)) message.timestamp ||= Date.now();
    },
    channel(message) {
      own.stampChannel(message);
      if (own.isStreamer(message)) message.role = 'broadcaster';
    },

    /** A deleted message, a banned viewer or a cleared chat: pages drop it, and nobody else sees it. */
    removal(message: ChatMessage) {
      if (message.kind !== 'moderation') return;
      const removal = removalOf(message);
      broadcast('chatRemove', removal);
      quietly('chat.removal', () => buffers.remove(removal));
      tell('shown', message);
      return END;
    },

    /** For diagnosis, before anything can drop or change the message. */
    ring: buffers.pushRing,

    /**
     * A timeout, a vote or an answer would reach people in a chat that isn't the streamer's. Only what is shown is the
     * streamer's to decide.
     */
    foreign(message) {
      if (!message.sourceChannelId) return;
      if (maySay(message.platform, toText(message.text), message)) show(message);
      return END;
    },

    /** Known only from a follower count going up: it counts, and nobody is shown without a name. */
    follow(message) {
      if (!isEvent(message) || !message.anonymous) return;
      tell('namelessFollow', message);
      return END;
    },

    /** So that a streamer can see that a command reached the app. */
    'chat-in'(message) {
      const { platform, user, kind = 'chat', type = '-' } = message;
      const text = typeof message.text === 'string' ? message.text : '';
      if (verbose) console.log('[chat-in]', platform, user ?? '?', kind, type, text.length);
      if (!isEvent(message) && COMMAND.test(text)) console.log('[chat-in]', platform, user, text);
    },

    audience: audience.count,
    commands: (message, said) => void Object.assign(said, read(message)),
    /**
     * What the app says comes back as the streamer's own words, and it never answers itself. What the streamer typed for
     * several chats is answered once.
     */
    echo(message, said) {
      const { calls } = said;
      if (echoes.tag(message)) said.calls = () => [];
      else if (message.sentTo) {
        said.calls = feature =>
          feature === undefined ? calls() : calls(feature).filter(call => mayCall(message, feature, call));
      }
    },
    show,
  } satisfies Record<string, Step>;
};
export type OwnStep = keyof ReturnType<typeof createOwnSteps>;
