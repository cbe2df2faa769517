import { createAsk } from '../../features/analytics/ask.ts';
import { createFirstTimers } from '../../features/analytics/firstTimers.ts';
import { createPlatformNumbers } from '../../features/analytics/platformNumbers/index.ts';
import { createStreamAnalytics } from '../../features/analytics/streams/index.ts';
import { createTwitchVideos } from '../../features/analytics/twitchVideos.ts';
import { createViewerNotes } from '../../features/analytics/viewerNotes.ts';
import { createViewerAnswers } from '../../features/analytics/viewers/answers.ts';
import { createViewerMetrics } from '../../features/analytics/viewers/index.ts';
import type { ChatLog } from '../../features/chatLog/index.ts';
import { isReal } from '../../hub/index.ts';
import { mountPlatformNumberRoutes } from '../routes/platformNumbers.ts';
import { mountStreamAnalyticsRoutes } from '../routes/streamAnalytics.ts';
import { mountStreamWindowRoutes } from '../routes/streamWindows.ts';
import { mountViewerMetricRoutes } from '../routes/viewerMetrics.ts';
import { mountViewerNoteRoutes } from '../routes/viewerNotes.ts';
import { SAMPLE_NAMES } from '../testMode/testSamples.ts';
import type { wireAccount } from './account.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireKick } from './kick.ts';
import type { wireModeration } from './moderation.ts';
import type { wireTwitch } from './twitch.ts';
import type { wireYoutube } from './youtube.ts';

interface Others {
  twitch: ReturnType<typeof wireTwitch>;
  kick: ReturnType<typeof wireKick>;
  youtube: ReturnType<typeof wireYoutube>;
  account: ReturnType<typeof wireAccount>;
  chatLog: ChatLog;
  moderation: ReturnType<typeof wireModeration>;
}

/** What the streamer and the bot are called, wherever they are signed in or typed a channel. */
function ownNames({ store }: Ground, { account }: Others): string[] {
  const { connections, settings, twitchAuth, twitchBotAuth, youtubeAuth, kickAuth, instagramAuth } = store;
  const there = {
    twitch: [twitchAuth.user?.display_name, twitchBotAuth.user?.display_name, connections.twitch.channel],
    youtube: [youtubeAuth.user?.title, youtubeAuth.user?.handle, youtubeAuth.user?.channelId],
    kick: [kickAuth.user?.name, connections.kick.channel],
    tiktok: [connections.tiktok.username],
    instagram: [instagramAuth.user?.username],
    facebook: [connections.facebook.target],
  };
  const { defaultChannel } = settings.analytics;
  return [
    ...[defaultChannel, settings.music.chatEvents.botName],
    ...[twitchAuth.user?.login, twitchBotAuth.user?.login],
    ...Object.entries(there).flatMap(([platform, names]) => names.map(name => name && `${platform}:${name}`)),
    ...account.channels
      .rows()
      .flatMap(({ platform, name, login }) => [name, login].map(one => one && `${platform}:${one}`)),
  ].filter(name => name !== undefined);
}

/** What the app remembers of its viewers and streams. */
export function wireAnalytics(ground: Ground, others: Others) {
  const { shell, build, services, store, hub, notifications, t, tp } = ground;
  const { twitch, kick, youtube, moderation, chatLog } = others;
  const userDataDir = shell.paths.userData();
  const { ask, stop: stopAsking } = createAsk();
  const notes = createViewerNotes(userDataDir);
  const metrics = createViewerMetrics({
    userDataDir,
    names: () => ({ own: ownNames(ground, others), samples: SAMPLE_NAMES }),
    channel: () => store.settings.analytics.defaultChannel.trim().toLowerCase(),
    onJoined: notes.follow,
  });
  const answers = createViewerAnswers({ metrics, ask, t });

  async function askTwitch(path: string) {
    const token = await twitch.twitch.twitchToken();
    return token ? twitch.auth.helix(twitch.twitch.clientId(), token, path) : { status: 401, body: null };
  }
  const twitchUserId = () => (store.twitchAuth.tokens?.access_token && store.twitchAuth.user?.user_id) || '';
  const streams = createStreamAnalytics({
    store,
    viewers: metrics,
    ask,
    liveStates: hub.live.platformLiveStates,
    twitchStream: hub.audience.twitch,
    askTwitch,
    twitchUserId,
    notifications,
    createMessage: moderation.createMessage,
    packaged: build.isPackaged(),
    onFiled: () => hub.tell('streamFiled'),
    t,
    tp,
  });

  const videos = createTwitchVideos(userDataDir, services);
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
      'first-timer': createFirstTimers(metrics),
      metrics(message) {
        if (isReal(message)) metrics.record(metrics.toRow(message));
      },
      'stream-analytics'(message) {
        if (isReal(message)) streams.record(metrics.toRow(message), message);
      },
      'chat-log'(message) {
        const stream = isReal(message) && streams.running();
        if (stream) chatLog.record(message, stream);
      },
    },
    on: streams.on,
    inside: { viewerMetrics: metrics },
    routes({ route }) {
      mountViewerMetricRoutes(route, { metrics, answers, t });
      mountStreamAnalyticsRoutes(route, { streams, metrics, store, t });
      mountStreamWindowRoutes(route, { streams, metrics, ask });
      mountPlatformNumberRoutes(route, numbers, videos);
      mountViewerNoteRoutes(route, notes);
    },
    start: streams.start,
    settingsSaved: metrics.settingsSaved,
    async stop() {
      await streams.stop();
      await Promise.all([metrics.stop(), videos.stop(), stopAsking()]);
    },
  };
  return { ...wired, metrics, notes, streams, videos, ask };
}
