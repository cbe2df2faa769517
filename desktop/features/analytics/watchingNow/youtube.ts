import type { YoutubeChat } from '../../../connectors/youtube/index.ts';
import type { YoutubeAuth } from '../../../connectors/youtubeAuth/index.ts';
import type { YoutubeFree } from '../../../connectors/youtubeFree/index.ts';
import type { YoutubeUsage } from '../../../connectors/youtubeUsage/index.ts';
import type { Hub } from '../../../hub/index.ts';
import { guard } from '../../../lib/guard.ts';

const POLL_MS = 60_000;
/** Between two questions to the Data API while the day's units are to be spared. */
const EASED_MS = 5 * 60_000;

interface Deps {
  chat: Pick<YoutubeChat, 'currentChat'>;
  /** Every connected channel, the first one included. */
  chats: Iterable<Pick<YoutubeChat, 'lookNow' | 'setSending'>>;
  hub: Pick<Hub, 'live' | 'connections' | 'isSendingTo'>;
  auth: Pick<YoutubeAuth, 'getBroadcastLive'>;
  free: Pick<YoutubeFree, 'viewers'>;
  usage: Pick<YoutubeUsage, 'easeOff'>;
  getAccessToken: () => Promise<string | null>;
}

type Found = NonNullable<Awaited<ReturnType<YoutubeAuth['getBroadcastLive']>>>;
/** A page doesn't say since when, nor always under which title: what was last known of them then stays. */
type Seen = Omit<Found, 'startedAt' | 'title'> & Partial<Found>;
const NOT_LIVE: Seen = { live: false, viewerCount: 0 };
/** Nobody follows the stream any more: switched off, or signed out. */
const LEFT = ['idle', 'needs_auth'];
/** The chat has a stream, even if it can't be read at the moment. */
const ON_STREAM = ['connected', 'reconnecting', 'error'];

/** Asks YouTube whether the streamer is live: a connected chat may belong to a broadcast that isn't on air yet. */
export function createYoutubeViewers(deps: Deps) {
  const { chat, chats, hub, auth, free, usage, getAccessToken } = deps;
  let timer: NodeJS.Timeout | undefined;
  let latest = 0;
  let wasSending = false;
  let askedAt = 0;
  /** The broadcast that the API told about, and when it began: 0 while it was still waiting. */
  let told = { id: '', startedAt: 0 };

  /** Only a stream that begins is news. A look at every poll would cost a whole stream's worth of units. */
  function tellChats() {
    const sending = hub.isSendingTo('youtube');
    for (const one of chats) {
      if (sending && !wasSending) one.lookNow();
      one.setSending(sending);
    }
    wasSending = sending;
  }

  async function askApi(id: string): Promise<Found | null> {
    if (usage.easeOff() && Date.now() - askedAt < EASED_MS) return null;
    askedAt = Date.now();
    const token = await getAccessToken();
    const found = token ? await auth.getBroadcastLive(token, id) : null;
    if (found) told = { id, startedAt: found.startedAt };
    return found;
  }

  /** Null when nobody can tell: what is known then stays. */
  async function look(id: string): Promise<Seen | null> {
    const isTold = told.id === id;
    const startedAt = isTold ? told.startedAt : 0;
    let page = isTold ? await free.viewers(id) : null;
    let found: Found | null = null;
    if (!page || (page.live && !startedAt)) {
      found = await askApi(id);
      if (found?.live) return found;
    }
    // The API takes a while to notice a stream, and may lack units or a working login.
    if (!isTold) page = await free.viewers(id);
    if (!page || (found && !page.live)) return found;
    const { live, viewers: viewerCount, title } = page;
    return { live, viewerCount, ...(title && { title }), ...(startedAt > 0 && { startedAt }) };
  }

  async function poll() {
    tellChats();
    const turn = ++latest;
    const { state = '' } = hub.connections.status('youtube') ?? {};
    // Left or connected anew in the middle of a stream: taken for its end, it would start every go-live automation
    // again.
    if (state === 'connecting') return;
    if (LEFT.includes(state)) {
      hub.live.forget('youtube');
      hub.live.feedViewerGoal('youtube', 0);
      return;
    }
    // Nor does a hiccup mean that the stream has ended.
    const id = ON_STREAM.includes(state) ? chat.currentChat().broadcastId : null;
    const found = id ? await guard('youtube', 'live poll', () => look(id)) : NOT_LIVE;
    // The chat may have ended meanwhile: an older answer never takes a newer one's place.
    if (found && turn === latest) hub.live.setStream('youtube', found);
  }

  return {
    /** Also asked for whenever the chat connects or stops being connected. */
    poll,
    start() {
      timer ??= setInterval(poll, POLL_MS).unref();
    },
    stop() {
      clearInterval(timer);
      timer = undefined;
    },
  };
}
