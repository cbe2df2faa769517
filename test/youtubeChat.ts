/*
 * Builds the app's YouTube connection from its real parts, with every request and stream answered
 * by a world held in memory. `followYoutube` connects at once and returns that world together with
 * switches for the login, the collected messages and statuses, and a way to restart. What the
 * connection reports lands in two arrays that live as long as the test, so they span restarts.
 * Call `end` last, as it removes the data folder.
 */
import type { ChatMessage, ConnectionStatus } from '#shared/records.ts';
import {
  createStickers,
  createYoutubeChat,
  createYoutubeHeard,
} from '../desktop/connectors/youtube/index.ts';
import { createYoutubeAuth } from '../desktop/connectors/youtubeAuth/index.ts';
import { createYoutubeFree } from '../desktop/connectors/youtubeFree/index.ts';
import { createYoutubeUsage } from '../desktop/connectors/youtubeUsage/index.ts';
import { createKeeper } from '../desktop/lib/keeper.ts';
import { askWorld, CHANNEL, createYoutubeWorld, type YoutubeWorld } from './services/youtube.ts';
import { newUserData } from './store.ts';

/**
 * The .test ending is reserved and belongs to no real site, so a request that slipped past `ask`
 * would find no host.
 */
const addresses = {
  youtubeStream: 'https://stream.test',
  youtubeSite: 'https://site.test',
  youtubeApi: 'https://api.test/youtube/v3',
  googleToken: 'https://token.test',
  googleConsent: 'https://consent.test',
};

interface Options {
  freeFirst?: boolean;
  /** What was there before the app. */
  before?(world: YoutubeWorld): void;
}

/** The app's own connection to a YouTube channel that exists in memory only, for a test with a clock of its own. */
export function followYoutube({ freeFirst = true, before }: Options = {}) {
  const world = createYoutubeWorld();
  // Runs before anything connects, so the first look at the channel already finds what it set up.
  before?.(world);
  const { ask, now } = askWorld(world);
  const home = newUserData();
  // Every keeper opens the same folder, which is how a restart finds what the previous one saved.
  const openKeeper = (isAfterOlder = false) =>
    createKeeper({ folder: () => home.userData, isAfterOlder: () => isAfterOlder });
  let keeper = openKeeper();
  const usage = createYoutubeUsage({
    keeper,
    version: '1.2.3',
    ownProject: () => false,
    service: { send: async () => ({ ok: true, status: 200, json: {} }) },
    mayReport: false,
  });
  // Read at each token request, so a test can change them while connected.
  const login = { works: true, renews: true };
  /** Another platform of the streamer's. */
  const elsewhere = { isLive: false };
  const messages: ChatMessage[] = [];
  const statuses: ConnectionStatus[] = [];
  let wakeUp = () => {};
  // Texts come back untranslated, so tests compare with what the code passed in.
  const auth = createYoutubeAuth({ addresses, usage, ask, t: text => text });
  const open = () =>
    createYoutubeChat({
      auth,
      free: createYoutubeFree({ addresses, ask }),
      openStream: world.openStream,
      stickers: createStickers({ addresses, ask }),
      usage,
      isLiveElsewhere: () => elsewhere.isLive,
      t: text => text,
      onWake(reconnect) {
        // Keeps the callback the connection registers, so a test can play the PC waking from
        // sleep.
        wakeUp = reconnect;
        return () => {};
      },
      heard: createYoutubeHeard(keeper),
    });
  let youtube = open();
  // Uses whichever connection is current when called, so after a restart it connects the new one.
  const reconnect = () =>
    youtube.connect({
      getAccessToken: async renew => {
        // A plain request gets access-0 and a renewal access-1. With `renews` off, access-1 is
        // still handed out but not added to the tokens the world knows.
        if (renew && login.renews) world.state.tokens.add('access-1');
        return login.works ? `access-${renew ? 1 : 0}` : null;
      },
      getChannelId: () => CHANNEL.id,
      freeFirst,
      // Chat and events share one array, which keeps the order in which they arrived.
      onChat: message => messages.push(message),
      onEvent: message => messages.push(message),
      onStatus: status => statuses.push(status),
    });
  reconnect();
  return {
    /** The app is closed meanwhile, or an older version of it is open. */
    async restart(meanwhile: () => Promise<unknown>, { isOlder = false } = {}) {
      youtube.disconnect();
      // What is still unsaved must reach the disk before `meanwhile` runs, since the next keeper
      // is a new one.
      keeper.saveAtOnce();
      await meanwhile();
      keeper = openKeeper(isOlder);
      youtube = open();
      reconnect();
    },
    ...world,
    now,
    login,
    elsewhere,
    auth,
    youtube,
    reconnect,
    messages,
    statuses,
    // Wrapped because the variable is replaced whenever a connection registers; passing it
    // directly would freeze the present callback.
    wakeUp: () => wakeUp(),
    /** A stream starts on this PC. */
    beginSending() {
      youtube.lookNow();
      youtube.setSending(true);
    },
    // The usage count is created once, so it goes on across restarts.
    units: () => usage.view().units,
    lines: () => messages.map(({ text }) => text),
    last: () => statuses.at(-1),
    async end() {
      youtube.disconnect();
      await usage.stop();
      home.remove();
    },
  };
}
export type Followed = ReturnType<typeof followYoutube>;
