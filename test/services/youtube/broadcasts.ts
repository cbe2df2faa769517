/*
 * Lists, creates and switches the channel's broadcasts in the shape of YouTube's Data API. The
 * handlers work on the same objects in `state.broadcasts`, so a change made by one call shows in
 * the next answer. A broadcast is made as planned, bound to a stream key, and then goes live
 * either through a transition or, with auto-start, when it is listed.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { Responder } from '../standIn.ts';
import { type Broadcast, CHANNEL, iso, isTitle, refusal, type State } from './state.ts';

/**
 * `live` outranks `planned`; with neither set, the broadcast is over.
 */
const lifeCycle = ({ live, planned }: Broadcast) => (live ? 'live' : planned ? 'ready' : 'complete');

const view = (one: Broadcast) => ({
  id: one.id,
  snippet: {
    title: one.title,
    liveChatId: `chat-${one.id}`,
    channelId: CHANNEL.id,
    scheduledStartTime: iso(one.plannedFor),
    ...(!one.planned && { actualStartTime: iso(one.startedAt) }),
  },
  status: { lifeCycleStatus: lifeCycle(one), privacyStatus: one.privacy, selfDeclaredMadeForKids: false },
  contentDetails: {
    enableAutoStart: one.autoStart,
    enableAutoStop: one.autoStop,
    boundStreamId: one.streamId,
  },
});

const STATES: Record<string, string> = { active: 'live', upcoming: 'ready', completed: 'complete' };

/** Those that start by themselves do so once their key gets a picture. */
export function listBroadcasts({ state }: State, query: URLSearchParams) {
  // No timer starts these: the check runs at each listing, before the filter, so a broadcast that
  // has just started is already found as "live" and no longer as "ready".
  for (const one of state.broadcasts) {
    if (!one.planned || !one.autoStart || state.sleeps || !state.receiving.includes(one.streamId)) continue;
    Object.assign(one, { live: true, planned: false });
  }
  const [id, which] = [query.get('id'), STATES[query.get('broadcastStatus') ?? '']];
  // An id outranks the status. An unknown status maps to undefined, which equals no life cycle, so
  // the list is empty.
  return state.broadcasts.filter(one => (id ? one.id === id : lifeCycle(one) === which)).map(view);
}

/** What YouTube Studio does, for an app. */
export function broadcastCalls({ state, find, goLive }: State): Record<string, Responder> {
  return {
    'GET /liveStreams': () => ({
      body: { items: state.receiving.map(id => ({ id, status: { streamStatus: 'active' } })) },
    }),
    'POST /liveBroadcasts'({ body }) {
      const [snippet, status, details] = ['snippet', 'status', 'contentDetails'].map(part => own(body, part));
      const title = toText(own(snippet, 'title'));
      if (!isTitle(title)) return refusal(400, 'invalidTitle');
      // `goLive` adds the broadcast to the list; `live: false` and `planned: true` override its
      // defaults, and its `streamId` stays empty until the bind call.
      const made = goLive({
        live: false,
        planned: true,
        title,
        privacy: state.holdsApps ? 'private' : toText(own(status, 'privacyStatus')),
        autoStart: own(details, 'enableAutoStart') === true,
        autoStop: own(details, 'enableAutoStop') === true,
      });
      return { body: view(made) };
    },
    'POST /liveBroadcasts/bind'({ query }) {
      const broadcast = find(query.get('id'));
      if (!broadcast) return refusal(404, 'liveBroadcastNotFound');
      broadcast.streamId = toText(query.get('streamId'));
      return { body: view(broadcast) };
    },
    'POST /liveBroadcasts/transition'({ query }) {
      const broadcast = find(query.get('id'));
      if (!broadcast) return refusal(404, 'liveBroadcastNotFound');
      const isEnd = query.get('broadcastStatus') === 'complete';
      // Only a live one can be completed, and only one that isn't live can go live. Asking a live
      // one to go live is redundant; completing a planned one is invalid.
      if (isEnd !== broadcast.live)
        return refusal(403, broadcast.live ? 'redundantTransition' : 'invalidTransition');
      if (!isEnd) {
        if (broadcast.autoStart) return refusal(403, 'invalidTransition', 'Auto-start is on.');
        if (!state.receiving.includes(broadcast.streamId)) return refusal(403, 'errorStreamInactive');
        // Counts down only once the checks above have passed. With `notReady` at 2, two attempts
        // are refused and the third goes through; below zero it has no more effect.
        if (state.notReady-- > 0) return refusal(403, 'invalidTransition', 'Not ready.');
      }
      // `planned` is cleared at the end too, so that the life cycle becomes "complete" and not
      // "ready" again.
      Object.assign(broadcast, { live: !isEnd, planned: false });
      return { body: view(broadcast) };
    },
    'PUT /liveBroadcasts'({ body }) {
      const broadcast = find(own(body, 'id'));
      if (!broadcast) return refusal(404, 'liveBroadcastNotFound');
      broadcast.privacy = toText(own(own(body, 'status'), 'privacyStatus'));
      return { body: view(broadcast) };
    },
  };
}
