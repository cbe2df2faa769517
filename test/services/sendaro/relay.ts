/*
 * Holds the cloud relay's status as one object that the routes and the returned helpers change in
 * place. Requests alter settings, keys, destinations and the OBS check, while phone, phoneLost and
 * stream play the incoming video. Whether a destination is live follows from the main feed, the
 * enabled switch and the test hold, and sendOn works it out again after changes to them. A check
 * runs from waiting through checking to done, moved on by stream and found.
 */
import type { ObsCheckItem, ObsCheckRun } from '#shared/contract/obsCheck.ts';
import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import { relayPlatformLabel } from '#shared/relay/presets.ts';
import { checkItem } from '#shared/relay/rules/index.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { membersOf } from '#shared/settings/rules.ts';
import type { Account, SignIns } from './signIns.ts';

const WAIT_MS = 5 * 60_000;
/**
 * Spread into a new object wherever a feed is reset, so that the main and vertical feeds do not
 * share one and a change to the first leaves the second alone.
 */
const quiet = { ready: false, online: false, since: 0, kbps: 0, tracks: [], format: null, holdingSince: 0 };
const HD = {
  video: 'H264',
  width: 1920,
  height: 1080,
  fps: 60,
  audio: 'AAC',
  sampleRate: 48_000,
  channelCount: 2,
};

type CloudStatus = Omit<
  FullRelayStatus,
  'obsPlugin' | 'keySources' | 'keyAccounts' | 'obsFix' | 'obsVertical'
>;

/** The relay of the streamer's account: takes a stream, checks it, and sends it on. */
export function createRelay(
  { answer }: SignIns,
  address: string,
  /** Of the stream, as it stands in the account. */
  titleOf: (account: Account) => object,
) {
  const host = new URL(address).hostname;
  let keys = 1;
  // Reads keys at the time of the call, so the counter has to be raised before a new set is built.
  // With keys at 2 the key is live-key-2 and the id publish:live/live-key-2; the srt addresses
  // carry that id encoded, as publish%3Alive%2Flive-key-2, and the srtla ones carry it as it is.
  const ingest = () => {
    const key = `live-key-${keys}`;
    const id = `publish:live/${key}`;
    return {
      server: `rtmp://${host}/live`,
      main: '',
      vertical: '',
      secureServer: `rtmps://${host}/live`,
      key,
      verticalKey: `${key}-v`,
      srt: {
        server: `srt://${host}:8890?streamid=${encodeURIComponent(id)}`,
        vertical: `srt://${host}:8890?streamid=${encodeURIComponent(`${id}-v`)}`,
      },
      srtla: {
        host,
        port: 5000,
        streamId: id,
        verticalStreamId: `${id}-v`,
        url: `srtla://${host}:5000?streamid=${id}`,
        verticalUrl: `srtla://${host}:5000?streamid=${id}-v`,
        remote: { url: `wss://${host}/moblin`, password: `${key}-remote` },
      },
    };
  };
  const state = {
    status: {
      kind: 'cloud',
      running: true,
      error: null,
      armed: true,
      enabled: true,
      maxDestinations: 20,
      settings: { ...DEFAULTS.settings.relay, enabled: true },
      ingest: ingest(),
      feeds: { main: { ...quiet }, vertical: { ...quiet } },
      holdMs: 300_000,
      holdMin: 5,
      protection: false,
      protectionSuspended: null,
      protectionMisfit: null,
      destinations: [],
      ingestSource: 'obs',
      ingestApp: 'obs',
      obsMode: 'manual',
      phoneApp: '',
      obsNote: '',
      obsPointed: false,
      obsConnected: false,
      obsOpen: null,
      toolsPresent: true,
      tools: null,
      obsCheck: null,
      lastObsCheck: null,
      testHold: false,
      lastReport: null,
      refused: null,
      moblinRemote: null,
      youtubeLive: null,
      youtubeLinked: false,
      brb: { ready: true, name: '', job: null, stale: false },
    } as unknown as CloudStatus,
  };
  // The same object as state.status, and the one that callers get. Change its fields and don't
  // assign a new object to state.status, or the routes and the callers would look at different
  // ones.
  const { status } = state;
  const isOnline = () => status.feeds.main.online;
  const answered = () => ({ body: { ok: true, status } });

  // Places that are turned off keep the state they have. An enabled one is live only while the
  // main feed is online, the relay is enabled and no test holds the stream back; otherwise it is
  // idle.
  function sendOn() {
    for (const place of status.destinations) {
      if (place.enabled) place.state = isOnline() && status.enabled && !status.testHold ? 'live' : 'idle';
    }
  }
  // Puts a new object in place of the old run, with the given fields on top. Spreading null adds
  // nothing, so it also works when no check has been started.
  function check(fields: Partial<ObsCheckRun>) {
    status.obsCheck = { ...status.obsCheck!, ...fields };
  }

  // The fields from titleOf are spread last, so they win over those of the same name in the
  // status, and they are read anew for each request.
  answer('GET /relay/status', ({ account }) => ({
    body: { ok: true, status: { ...status, ...titleOf(account) } },
  }));
  answer('GET /relay/preflight', () => {
    const hasPlatform = status.destinations.some(({ enabled }) => enabled);
    const items = hasPlatform ? [] : [checkItem('fix', 'none', 'No platforms turned on.')];
    return { body: { ok: true, preflight: { ok: hasPlatform, items, hidden: [] } } };
  });
  answer('GET /relay/reports', () => ({ body: { ok: true, reports: [], current: null } }));
  answer('POST /relay/settings', ({ body }) => {
    const change = membersOf(body);
    Object.assign(status.settings!, change);
    // These settings also stand at the top of the status, so they are copied there too. The test
    // is for the name and not for the value, so that false gets through: { enabled: false } sets
    // both places, and sendOn then makes the enabled destinations idle.
    for (const name of ['enabled', 'ingestSource', 'ingestApp', 'phoneApp', 'protection'] as const) {
      if (name in change) Object.assign(status, { [name]: change[name] });
    }
    if ('enabled' in change) sendOn();
    return answered();
  });
  answer('POST /relay/ingest/regenerate', () => {
    keys += 1;
    status.ingest = ingest();
    return answered();
  });
  answer('POST /relay/destinations', ({ body }) => {
    const {
      id,
      platform = 'custom',
      name = '',
      server = '',
      enabled = true,
      feed = 'main',
    } = membersOf(body);
    // A known id updates the server and the switch of that place and keeps its name and platform.
    // Without a match a new place is added, and the first one gets the id place-1.
    const old = status.destinations.find(one => one.id === id);
    if (old) Object.assign(old, { server, enabled, state: enabled ? 'idle' : 'off' });
    else {
      status.destinations.push({
        id: `place-${status.destinations.length + 1}`,
        platform,
        name,
        enabled,
        feed,
        label: relayPlatformLabel(String(platform)),
        color: '',
        state: 'idle',
        keyConfigured: true,
        server,
        problems: [],
      } as unknown as RelayDestinationStatus);
    }
    return { body: { ok: true, destination: status.destinations.at(-1), status } };
  });
  answer('POST /relay/obs-check/start', () => {
    const startedAt = Date.now();
    const isLive = status.destinations.some(one => one.state === 'live');
    // When no destination is live the check counts as a test, and the hold keeps sendOn from going
    // live once the stream arrives. A check during a live stream sets no hold, so the platforms
    // keep running.
    status.testHold = !isLive;
    status.obsCheck = {
      state: isOnline() ? 'checking' : 'waiting',
      test: !isLive,
      startedAt,
      until: startedAt + WAIT_MS,
      wrongKey: false,
      error: '',
      feeds: {},
      finishedAt: 0,
    };
    return answered();
  });
  answer('POST /relay/obs-check/stop', ({ body }) => {
    const { goLive } = membersOf(body);
    status.obsCheck = null;
    // The hold outlasts the check only if it was on, the stream is online and goLive is not true.
    // So stopping a test with goLive true releases it, and sendOn turns the enabled places live;
    // without goLive they stay idle while the stream runs on.
    status.testHold = goLive !== true && status.testHold && isOnline();
    sendOn();
    return answered();
  });

  answer('POST /relay/end', () => {
    // Read before the feed is reset, because isOnline looks at that feed. A phone that was online
    // gives ended and kicked both true and is refused for five minutes; with OBS as the source
    // ended is true and kicked is false.
    const ended = isOnline();
    const kicked = ended && status.ingestSource === 'phone';
    status.feeds.main = { ...quiet };
    if (kicked) status.refused = { why: 'ended', until: Date.now() + WAIT_MS, at: Date.now(), tries: 1 };
    sendOn();
    return { body: { ok: true, status, kicked, ended } };
  });
  answer('POST /relay/end/undo', () => {
    status.refused = null;
    return { body: { ok: true, status, allowed: true } };
  });

  return {
    state,
    status,
    check,
    /** A phone streams, or stands in a tunnel. */
    phone(kbps: number, lossPct = 0.4) {
      // A second call keeps the first start time, so a change of kbps does not restart the stream.
      // After phoneLost the time is still there, and the fresh copy of quiet sets holdingSince
      // back to 0.
      const since = status.feeds.main.since || Date.now();
      const signal = { protocol: 'srtla', links: 2, lossPct, dropped: 0, rttMs: null, bufferMs: 2000 };
      status.feeds.main = { ...quiet, ready: true, online: true, since, kbps, format: HD, signal };
      sendOn();
    },
    /** It is gone, and the platforms are held. */
    phoneLost() {
      // sendOn is not called here on purpose of the hold: the destinations stay live although the
      // feed is offline.
      status.feeds.main = { ...status.feeds.main, online: false, kbps: 0, holdingSince: Date.now() };
    },
    /** The streamer's program begins or ends its stream. */
    stream(online: boolean) {
      status.feeds.main = online
        ? { ...quiet, ready: true, online, since: Date.now(), kbps: 6012, format: HD }
        : { ...quiet };
      if (online && status.obsCheck?.state === 'waiting') check({ state: 'checking' });
      // When the stream ends, the hold stays only for a check that still waits for a stream. It is
      // set before sendOn, which reads it.
      if (!online) status.testHold = status.obsCheck?.state === 'waiting';
      sendOn();
    },
    /** The check has read the stream. */
    found(items: ObsCheckItem[]) {
      const fixes = items.filter(({ level }) => level === 'fix').length;
      check({
        state: 'done',
        finishedAt: Date.now(),
        feeds: { main: { items, summary: '1920×1080 · 60 fps' } },
      });
      // Kept apart from obsCheck, which a stop sets to null, so the last result outlives the run.
      // One item of level fix gives fixes 1 and ok false.
      status.lastObsCheck = {
        at: Date.now(),
        ok: fixes === 0,
        fixes,
        warnings: 0,
        summary: '1920×1080 · 60 fps',
        items,
      };
    },
  };
}
