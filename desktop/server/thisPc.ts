/*
 * Gathers facts about the app and the computer it runs on into two reports. status is the short
 * one and names the accounts that are signed in; diagnostics is the longer one, with counts and
 * sizes in place of names. Both read the store and the hub afresh at each call, so nothing here
 * has to be told of a change. Only diagnostics touches the disk, which is why it alone is async.
 */
import { readdir, stat } from 'node:fs/promises';
import { arch, release, type } from 'node:os';
import { join } from 'node:path';
import type { BuildInfo } from '../buildInfo.ts';
import type { Hub } from '../hub/index.ts';
import type { LogRetention } from '../logs/logRetention.ts';
import { twitchChannelName } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';

interface Deps {
  store: Pick<Store, 'settings' | 'twitchAuth' | 'youtubeAuth' | 'kickAuth' | 'connections'>;
  build: Pick<BuildInfo, 'version' | 'appInfo'>;
  /**
   * Only the parts that are read are asked for, so a test or another caller can pass something
   * smaller than the whole hub.
   */
  hub: Pick<Hub, 'obs' | 'platforms' | 'connections' | 'liveState'>;
  logs: Pick<LogRetention, 'state'>;
  /** Why the speech engine is down, if it is. */
  speechEngine: () => object | null;
  userDataDir: string;
}

/**
 * Settings may lack a list or hold something else in its place; both count as zero.
 */
const lengthOf = (list: unknown) => (Array.isArray(list) ? list.length : 0);

/** A folder that can't be read counts as empty. */
async function measure(folder: string, ending: string) {
  const names = (await readdir(folder).catch(() => [])).filter(name => name.endsWith(ending));
  // A file that vanishes between the listing and this look adds 0 bytes but still counts as a
  // file: of two files with 5 bytes each, one gone gives 2 files and 5 bytes.
  const sizes = await Promise.all(
    names.map(name =>
      stat(join(folder, name)).then(
        ({ size }) => size,
        () => 0,
      ),
    ),
  );
  return { files: names.length, bytes: sizes.reduce((sum, size) => sum + size, 0) };
}

/** What others are told about this PC: never a token, a password or a chat message. */
export function createThisPc({ store, build, hub, logs, speechEngine, userDataDir }: Deps) {
  const { obs, platforms, connections } = hub;
  // A platform that has never reported a status is idle.
  const stateOf = (platform: string) => (connections.status(platform)?.state || 'idle').toLowerCase();

  return {
    /** For the service's website, while this PC is linked to the streamer's account. */
    status() {
      // A user can still be stored when the tokens are gone, so each name below is told only where
      // tokens exist. Web edits count as allowed unless the setting is exactly false, so a missing
      // setting means yes.
      const { twitchAuth, youtubeAuth, kickAuth, settings } = store;
      // One entry for each platform, any of which may be null. A single one that is switched on is
      // enough.
      const speech = Object.values<{ enabled?: unknown } | null>(settings.tts ?? {});
      return {
        version: build.version(),
        os: `${type()} ${release()}`,
        obs: obs(),
        tts: { on: speech.some(platform => platform?.enabled === true) },
        signIns: {
          twitch: twitchAuth.tokens ? twitchChannelName(store) : '',
          youtube: youtubeAuth.tokens ? String(youtubeAuth.user?.title ?? '') : '',
          kick: kickAuth.tokens ? String(kickAuth.user?.name ?? '') : '',
        },
        webEdits: settings.cloudRemote?.allowEdits !== false,
        platforms: platforms
          .list({ kind: 'streaming' })
          .filter(({ id }) => connections.status(id))
          .map(({ id }) => ({ id, state: stateOf(id) })),
      };
    },

    /** For the About page and support requests. Holds no channel name either. */
    async diagnostics() {
      const { actions, goals, timers, chatProfiles } = store.settings;
      // Plain Node has no Electron or Chrome version, so these fall back to empty text.
      const { electron = '', chrome = '', node = '' } = process.versions;
      // Unlike status, this lists streaming platforms that have no connection status too. The
      // state is written after the runtime facts, so it wins over one of the same name in them.
      return {
        app: build.appInfo(),
        runtime: {
          electron,
          chrome,
          node,
          os: `${type()} ${release()} ${arch()}`,
          uptimeMin: Math.round(process.uptime() / 60),
          memoryMB: Math.round(process.memoryUsage.rss() / 1024 / 1024),
        },
        platforms: platforms
          .list({ kind: 'streaming' })
          .map(({ id }) => ({ id, ...platforms.runtime(id), state: stateOf(id) })),
        obs: obs(),
        ttsEngine: speechEngine(),
        session: hub.liveState().session,
        counts: {
          actions: lengthOf(actions?.items),
          goals: lengthOf(goals?.items),
          timers: lengthOf(timers?.items),
          chatProfiles: lengthOf(chatProfiles),
        },
        logs: await measure(join(userDataDir, 'logs'), '.jsonl'),
        backups: await measure(join(userDataDir, 'backups'), '.json'),
        logRetention: await logs.state(),
      };
    },
  };
}
export type ThisPc = ReturnType<typeof createThisPc>;
