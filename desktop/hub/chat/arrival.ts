import type { ChatMessage } from '#shared/records.ts';
import { normalize } from '../../platforms/index.ts';
import { stampChannel } from '../channels.ts';
import { END, isEvent, type RoadDeps, type Step } from './road.ts';

const COMMAND = /^\s*!\S/;

/** Who sent what, from where, and whether it is a message at all. */
export function createArrival({ store, features, tell, broadcast, buffers, quietly, verbose }: RoadDeps) {
  const stamp: Step = message => stampChannel(message, store);

  const addCanonicalFields: Step = message => normalize(message);

  /** A deleted message, a banned viewer or a cleared chat: pages drop it, and nobody else sees it. */
  const passOnRemoval = (message: ChatMessage) => {
    if (message.kind !== 'moderation') return;
    const { platform, msgId = null, userId = null, all } = message;
    const removal = { platform, msgId, userId, all: Boolean(all) };
    broadcast('chatRemove', removal);
    quietly('chat.removal', () => buffers.remove(removal));
    tell('shown', message);
    return END;
  };

  /** Before anything can drop or change the message. */
  const keepForDiagnosis: Step = message => buffers.pushRing(message);

  /** Known only from a follower count going up: it counts, and nobody is shown without a name. */
  const countNamelessFollow: Step = message => {
    if (!isEvent(message) || !message.anonymous) return;
    quietly('chat.goals', () => features.goals?.processEvent(message));
    return END;
  };

  /** So that a streamer can see that a command reached the app. */
  const logCommand: Step = message => {
    const { platform, user, kind = 'chat', type = '-' } = message;
    const text = typeof message.text === 'string' ? message.text : '';
    if (verbose) console.log('[chat-in]', platform, user ?? '?', kind, type, text.length);
    if (!isEvent(message) && COMMAND.test(text)) console.log('[chat-in]', platform, user, text);
  };

  /** Judged before any history is written, which would make every line look like a repeat. */
  const tagFirstTimer: Step = message => {
    const { viewerMetrics } = features;
    const viewer = message.userId || message.user;
    if (!viewerMetrics || isEvent(message) || message.simulated || !viewer) return;
    if (!buffers.isNewHere(`${message.platform}:${viewer}`.toLowerCase())) return;
    if (viewerMetrics.isNewcomer(message.platform, String(viewer))) message.firstTimeChatter = true;
  };

  return {
    stamp,
    addCanonicalFields,
    passOnRemoval,
    keepForDiagnosis,
    countNamelessFollow,
    logCommand,
    tagFirstTimer,
  };
}
