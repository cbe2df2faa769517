/*
 * Sets up the record of streams and the answers about viewers, and puts both behind their routes.
 * Real chat messages are paired with the viewer's row and filed by streams, which also listens to
 * the hub's events. The viewer metrics come from the viewers part and are shared by streams,
 * answers and routes, as is one ask function. The numbers from Twitch, YouTube and Kick are
 * fetched with the sign-ins of those parts, which therefore have to be wired first.
 */
import { createAsk } from '../../features/analytics/ask.ts';
import { createPlatformNumbers } from '../../features/analytics/platformNumbers/index.ts';
import { createStreamAnalytics } from '../../features/analytics/streams/index.ts';
import { createTwitchVideos } from '../../features/analytics/twitchVideos.ts';
import { createViewerAnswers } from '../../features/analytics/viewers/answers.ts';
import type { ChatLog } from '../../features/chatLog/index.ts';
import { isReal } from '../../hub/index.ts';
import { mountPlatformNumberRoutes } from '../routes/platformNumbers.ts';
import { mountStreamAnalyticsRoutes } from '../routes/streamAnalytics.ts';
import { mountStreamWindowRoutes } from '../routes/streamWindows.ts';
import { mountViewerMetricRoutes } from '../routes/viewerMetrics.ts';
import type { Ground, Platforms, Wired } from './ground.ts';
import type { wireModeration } from './moderation.ts';
import type { wireViewers } from './viewers.ts';

interface Others extends Platforms {
  viewers: ReturnType<typeof wireViewers>;
  chatLog: ChatLog;
  moderation: ReturnType<typeof wireModeration>;
}

/** What the app remembers of its streams, and makes of what it knows of viewers. */
export function wireAnalytics(ground: Ground, others: Others) {
  const { keeper, build, services, store, hub, notifications, t, tp } = ground;
  const { twitch, kick, youtube, moderation, chatLog } = others;
  const { metrics, rowOf } = others.viewers;
  const { ask, stop: stopAsking } = createAsk(metrics);

  // Without a token no request is made: the caller gets the 401 that a refused token would bring,
  // and so has one case to handle instead of two. The token is asked for at each call, so a
  // renewed one is picked up.
  async function askTwitch(path: string) {
    const token = await twitch.twitch.twitchToken();
    return token ? twitch.auth.helix(twitch.twitch.clientId(), token, path) : { status: 401, body: null };
  }
  // Empty unless there is both a token and a user id. A user who is still stored after signing out
  // doesn't count.
  const twitchUserId = () => (store.twitchAuth.tokens?.access_token && store.twitchAuth.user?.user_id) || '';
  const streams = createStreamAnalytics({
    keeper,
    store,
    viewers: metrics,
    ask,
    stream: hub.live.stream,
    onCounted: chatLog.record,
    askTwitch,
    twitchUserId,
    notifications,
    createMessage: moderation.createMessage,
    packaged: build.isPackaged(),
    onFiled: () => hub.tell('streamFiled'),
    t,
    tp,
  });

  const answers = createViewerAnswers({ metrics, streams, ask, t });

  const videos = createTwitchVideos(keeper, services);
  // Ids and the Kick name are passed as functions, so a change of account or channel is seen at
  // the next call. The name is trimmed and put in small letters: " MyChannel " becomes
  // "mychannel".
  const numbers = createPlatformNumbers({
    twitch: { askTwitch, userId: twitchUserId, videos },
    youtube: {
      auth: youtube.auth,
      free: youtube.free,
      usage: youtube.usage,
      getAccessToken: youtube.signIn.getAccessToken,
      channelId: () => (store.youtubeAuth.tokens?.access_token && store.youtubeAuth.user?.channelId) || '',
    },
    kick: { site: kick.site, slug: () => store.connections.kick.channel.trim().toLowerCase() },
  });

  const wired: Wired = {
    chatSteps: {
      'stream-analytics'(message) {
        // Messages that isReal turns down are kept out of the record, so they don't raise a
        // stream's figures.
        if (isReal(message)) streams.record(rowOf(message), message);
      },
    },
    on: streams.on,
    routes({ route }) {
      mountViewerMetricRoutes(route, { metrics, answers, t });
      mountStreamAnalyticsRoutes(route, { streams, metrics, store, t });
      mountStreamWindowRoutes(route, { streams, metrics, ask });
      mountPlatformNumberRoutes(route, numbers, videos);
    },
    start: streams.start,
    async stop() {
      // Recording ends before the asking is waited for, so no stream is still being counted during
      // that wait.
      streams.stop();
      await stopAsking();
    },
  };
  return { ...wired, streams, videos, ask };
}
