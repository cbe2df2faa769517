/*
 * Keeps metrics of viewers and the streamer's notes about them, two parts that call each other:
 * notes identify a viewer through the metrics, and the metrics tell the notes of a join. Chat
 * messages become metric rows through `rowOf`, which is also returned so that other counters share
 * the row. The streamer's own names and the sample names are supplied to the metrics by a
 * function.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { createViewerNotes } from '../../features/analytics/viewerNotes.ts';
import { createViewerMetrics } from '../../features/analytics/viewers/index.ts';
import { ownChannel } from '../../features/analytics/viewers/ownChannel.ts';
import { unlessTest } from '../../hub/index.ts';
import { mountViewerNoteRoutes } from '../routes/viewerNotes.ts';
import { SAMPLE_NAMES } from '../testMode/testSamples.ts';
import type { wireAccount } from './account.ts';
import type { Ground, Wired } from './ground.ts';

interface Others {
  account: ReturnType<typeof wireAccount>;
}

/** What the streamer and the bot are called, wherever they are signed in or typed a channel. */
function ownNames({ store, hub }: Ground, { account }: Others): string[] {
  const { settings, twitchAuth, twitchBotAuth } = store;
  const there = [
    ...hub.platforms.adapterIds().map(platform => {
      // An adapter may have no `account`, or one that gives nothing. Both end as an empty object,
      // whose undefined name is filtered out below.
      const { name, otherNames = [] } = hub.platforms.adapter(platform)?.account?.() ?? {};
      return { platform, names: [name, ...otherNames] };
    }),
    ...account.channels.rows().map(({ platform, name, login }) => ({ platform, names: [name, login] })),
  ];
  // Names from settings and the Twitch sign-ins stand bare; those from adapters and channels carry
  // their platform. The name 'anna' on 'twitch' becomes 'twitch:anna'.
  return [
    ...[settings.analytics.defaultChannel, settings.music.chatEvents.botName],
    ...[twitchAuth.user?.login, twitchBotAuth.user?.login],
    ...there.flatMap(({ platform, names }) => names.map(name => name && `${platform}:${name}`)),
  ].filter(name => name !== undefined);
}

/** Whom the app has seen, and what the streamer wrote down about them. */
export function wireViewers(ground: Ground, others: Others) {
  const { keeper, store } = ground;
  // `metrics` is declared on the next statement and needs `notes.follow`, so this side of the pair
  // has to reach it through a function.
  const notes = createViewerNotes(keeper, (...viewer) => metrics.identify(...viewer));
  const metrics = createViewerMetrics({
    keeper,
    // Built anew at each call, so a channel or sign-in added later is included.
    names: () => ({ own: ownNames(ground, others), samples: SAMPLE_NAMES }),
    channel() {
      const { tiktok, instagram } = { ...store.connections, instagram: store.instagramAuth.user };
      return ownChannel(store.settings.analytics.defaultChannel, [tiktok.username, instagram?.username]);
    },
    onJoined: notes.follow,
  });

  // Keyed by the message object itself: a copy of a message would get a row of its own. Weak keys
  // let a row go together with its message.
  const rows = new WeakMap<ShownMessage, MetricsEventRow>();
  /** Whoever counts a message counts the same row. */
  function rowOf(message: ShownMessage) {
    // `toRow` runs only for a message that has no row yet. Callers receive the same object, so a
    // change made to it by one is seen by the others.
    const row = rows.get(message) ?? metrics.toRow(message);
    rows.set(message, row);
    return row;
  }

  const wired: Wired = {
    chatSteps: { metrics: unlessTest(message => metrics.record(rowOf(message))) },
    inside: { viewerMetrics: metrics },
    routes: ({ route }) => mountViewerNoteRoutes(route, notes),
    settingsSaved: metrics.settingsSaved,
    stop: metrics.stop,
  };
  return { ...wired, metrics, rowOf, notes };
}
