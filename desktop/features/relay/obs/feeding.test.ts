/*
 * Runs the feeding against an OBS that exists only in memory. `openObs` joins the two through one
 * shared `state`: the feeding's requests change it, and a test edits it directly to play the
 * streamer. Saved copies go into a `relay` object that the test can read as well. Changes to
 * `inForce`, `link` or `state` are plain assignments, so a test awaits a call such as
 * `settingsSaved` or `catchUp` before it looks at the outcome. Handing one run's folder, state and
 * relay to another `openObs` plays a new start of the app.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { RelayDestination } from '#shared/relay/destinations.ts';
import type { SettingsTree } from '#shared/settings/index.ts';
import { t } from '../../../../src/i18n/node.ts';
import { keeperIn } from '../../../../test/keeper.ts';
import { obsRequests } from '../../../../test/services/obs/requests.ts';
import { createObsState, type ObsState } from '../../../../test/services/obs/state.ts';
import { createObsFeeding } from './feeding.ts';
import { platformOfTarget } from './target.ts';

const PLAIN_SERVER = 'rtmp://127.0.0.1:14570/live';
const SERVER = `${PLAIN_SERVER}/main?key=`;
/**
 * The key is made anew in each run, so just its form can be checked: 24 lowercase hex digits.
 * Neither 'main' nor a streamer's key such as 'new-key' fits.
 */
const OUR_KEY = expect.stringMatching(/^[\da-f]{24}$/);

// Vitest runs a function returned by this hook as its clean-up, and a spy is a function, so `void`
// drops it.
beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));

interface Options {
  enabled?: boolean;
  obsMode?: 'main' | 'plugin' | 'manual';
  /** Of an earlier run of the app. */
  before?: { folder: string; state: ObsState; relay: SettingsTree['relay'] };
  /** The streamer's OBS, where another program answers in its place. */
  real?: ObsState;
}

/**
 * Without `before`, each call gets its own folder, state and relay, so no test sees another's
 * copies. With it, those three are shared and the feeding alone is new: it knows what was stored,
 * not what the earlier one held in memory.
 */
function openObs({ before, real, ...settings }: Options = {}) {
  const folder = before?.folder ?? mkdtempSync(join(tmpdir(), 'feeding-'));
  const state = before?.state ?? createObsState();
  // The handlers hold this very object. Tests may replace `state.service`, but a new `state` would
  // go unnoticed here.
  const answers = obsRequests(state, () => {});
  const relay = before?.relay ?? ({ obsBackup: null } as SettingsTree['relay']);
  // Spread last, so an option that is given wins over its default. The object is handed out and
  // read through a function, which lets a test switch the relay off later.
  const inForce = { enabled: true, ingestApp: 'obs', obsMode: 'main', ...settings };
  const link = { elsewhere: '', isConnected: true, saves: true, canRun: true };
  const feeding = createObsFeeding({
    keeper: keeperIn(folder),
    obs: {
      isConnected: () => link.isConnected,
      elsewhere: () => link.elsewhere,
      // A request type without a handler throws inside the async function, so the feeding sees a
      // rejected promise, much as with a failed request.
      request: async (type, data = {}) => answers[type]!(data as never) as never,
      isStreaming: async () => state.stream.active,
      // Asks the streamer's OBS, not the program that answers: with `real` given, the two differ.
      // The open profile's service stands in `service` and the others' in the map. A profile that
      // is in neither gives false.
      async keepsStreamKey(profile, key) {
        const { profileName, service, otherProfiles } = real ?? state;
        const kept = profile === profileName ? service : otherProfiles.get(profile)?.service;
        return kept?.streamServiceSettings.key === key;
      },
    },
    store: {
      relay,
      // Writes into the object that the feeding was given as `relay`, so a later `openObs` with
      // the same `relay` finds the copies.
      setRelayObsBackup(backup) {
        relay.obsBackup = backup;
      },
      // False plays a disk that can't be written to.
      flushNow: () => link.saves,
    },
    server: SERVER,
    plainServer: PLAIN_SERVER,
    otherServers: ['rtmp://127.0.0.1:14670/live'],
    inForce: () => inForce as never,
    canRun: () => link.canRun,
    hasPlugin: () => true,
    t,
    onSwitched() {},
  });
  // Looks up the service at each call and returns the live object, so assigning to a field of it
  // changes one setting in OBS and leaves the rest.
  const sendsTo = () => state.service.streamServiceSettings;
  // Replaces everything, so neither our server nor our key is left and `isOurs` takes the settings
  // for the streamer's own.
  const sendTo = (service: string, key: string) => {
    state.service = { streamServiceType: 'rtmp_common', streamServiceSettings: { service, key } };
  };
  // Uses the handler, so that opening a profile has its side effects too, such as reading the
  // Enhanced Broadcasting tick. Assigning `state.profileName` merely renames the open one.
  const openProfile = (profileName: string) => answers.SetCurrentProfile!({ profileName });
  /** Whether Start Streaming does anything. */
  async function starts() {
    answers.StartStream!({});
    await Promise.resolve();
    const { active } = state.stream;
    // A stream left running would keep the feeding from changing anything in the rest of the test.
    state.stream.active = false;
    return active;
  }
  return { folder, state, feeding, inForce, link, relay, sendsTo, sendTo, openProfile, starts };
}

test('every profile gets its own settings back, also those that were made meanwhile', async () => {
  const { state, feeding, inForce, relay, sendsTo, sendTo, openProfile } = openObs();
  // A second state is made for its default settings alone, so 'Second' shares no service or
  // profile object with the open profile.
  const { service, profile } = createObsState();
  state.otherProfiles.set('Second', {
    profile,
    service: { ...service, streamServiceSettings: { key: 'two' } },
  });

  // Two that come at once change it once.
  await Promise.all([feeding.settingsSaved(), feeding.catchUp()]);
  expect(sendsTo()).toMatchObject({ server: SERVER, key: OUR_KEY });
  expect(feeding.isPointed()).toBe(true);
  sendTo('YouTube', 'new-key');
  // OBS is pointed here again, and the copy with 'new-key' replaces the first one of this profile.
  // Were the first one kept, the streamer would get an outdated key back.
  await feeding.catchUp();
  openProfile('Second');
  await feeding.catchUp();
  expect(sendsTo()).toMatchObject({ server: SERVER });

  inForce.enabled = false;
  await feeding.settingsSaved();
  expect(sendsTo().key).toBe('two');
  // A profile is put back while it is open, so the copy for 'Untitled' had to wait for this.
  openProfile('Untitled');
  await feeding.catchUp();
  // The empty server comes from `NOTHING_SET`, which lies beneath the copy: `{ service: 'YouTube',
  // key: 'new-key' }` names no server, and without the empty one OBS would keep ours.
  expect(sendsTo()).toEqual({ service: 'YouTube', server: '', key: 'new-key' });
  expect([relay.obsBackup, feeding.note()]).toEqual([null, '']);
});

// Columns: service type, the streamer's settings, what is expected besides our server and key, and
// the output whose VOD track is ticked. Rows with `use_auth` expect a custom server, where nothing
// of the own settings remains. In the others those stay, with server and key replaced.
test.each<[string, object, object, string?]>([
  ['rtmp_common', { service: 'Twitch', server: 'auto', key: 'k' }, { service: 'Twitch' }],
  [
    'rtmp_common',
    { service: 'YouTube - RTMPS', server: 'rtmps://a.test/live2', bwtest: false },
    { bwtest: false },
  ],
  ['rtmp_common', {}, { service: 'Twitch' }],
  // Nothing of these can be had here.
  ['rtmp_common', { service: 'YouTube - HLS', server: 'https://a.test/http_upload' }, { use_auth: false }],
  ['rtmp_common', { service: 'SHOWROOM', server: 'https://a.test/api?obs_key=' }, { use_auth: false }],
  ['rtmp_common', { service: 'Twitch', server: 'auto' }, { use_auth: false }, 'SimpleOutput'],
  ['rtmp_common', { service: 'Twitch', server: 'auto' }, { service: 'Twitch' }, 'AdvOut'],
  ['rtmp_custom', { server: 'rtmp://a.test/live', key: 'k' }, { use_auth: false }],
])(
  '%s with %o is sent here, whoever is signed in, and gets all back',
  async (type, own, expected, vodTrack) => {
    const { state, feeding, inForce, sendsTo, starts } = openObs();
    state.service = { streamServiceType: type, streamServiceSettings: { ...own } };
    state.accountKey = 'key of the account';
    if (vodTrack) state.profile.set(`${vodTrack}/VodTrackEnabled`, 'true');
    await feeding.settingsSaved();
    expect(sendsTo()).toEqual({
      ...('use_auth' in expected ? {} : own),
      ...expected,
      server: SERVER,
      key: OUR_KEY,
    });
    // Starting the stream puts the account's key in place of ours, as for a streamer who is signed
    // in.
    expect([await starts(), sendsTo().key]).toEqual([true, 'key of the account']);
    await feeding.catchUp();
    // The address still leads here, and `toRelay` compares server and type, not the key, so there
    // is nothing to set again.
    expect([feeding.isPointed(), feeding.direct()]).toEqual([true, []]);

    inForce.enabled = false;
    await feeding.settingsSaved();
    // OBS's key matches no copy by now. Our server still marks the settings as lent, and the copy
    // is found by its profile's name.
    expect(state.service).toMatchObject({
      streamServiceType: type,
      streamServiceSettings: { service: '', key: '', ...own },
    });
  },
);

test('an OBS that was pointed here in the older way moves on once it isn’t live', async () => {
  const { state, feeding, inForce, relay, sendsTo } = openObs();
  // Such a copy has no `ourKey`, so the address and the key 'main' have to tell that OBS was
  // pointed here.
  relay.obsBackup = { profiles: [{ profile: 'Untitled', ...state.service }] };
  const streamServiceSettings = { server: PLAIN_SERVER, key: 'main', use_auth: false };
  state.service = { streamServiceType: 'rtmp_custom', streamServiceSettings };
  state.stream.active = true;
  await feeding.settingsSaved();
  // The note stays empty although OBS is live: its stream reaches the relay by the plain address
  // already, so the streamer needn't know of the pending move.
  expect([sendsTo().server, feeding.isPointed(), feeding.note()]).toEqual([PLAIN_SERVER, true, '']);
  state.stream.active = false;
  await feeding.catchUp();
  // The service comes from the copy, not from the custom one in OBS, and the key 'main' is carried
  // over. No new copy is made, or 'main' would pass for the streamer's own key.
  expect(sendsTo()).toEqual({ service: 'Twitch', server: SERVER, key: 'main' });
  inForce.enabled = false;
  await feeding.settingsSaved();
  expect(sendsTo().key).toBe('SECRET-stream-key');
});

test.each([
  [{ server: SERVER, key: 'main', use_auth: false }],
  [{ server: 'rtmp://a.test/live', key: 'another' }],
])('a program that only answers in OBS’s place gets no key, and takes none away: %o', async told => {
  const { folder, relay, state, feeding, inForce, sendsTo, sendTo } = openObs();
  sendTo('YouTube', 'own-key');
  await feeding.settingsSaved();

  // The kept copies are those of the real OBS, but the state that answers is another one.
  const before = { folder, relay, state: createObsState() };
  const fake = openObs({ before, real: state, enabled: false });
  fake.state.service = { streamServiceType: 'rtmp_custom', streamServiceSettings: told };
  fake.feeding.noteOpened();
  await fake.feeding.restoreNow();
  // The whole service is searched, as the key could also turn up within another field.
  expect(JSON.stringify(fake.state.service)).not.toContain('own-key');
  expect(fake.sendsTo().key).toBe(told.key);

  // Both feedings share `relay`. Had the other program's answers used up the copy, nothing would
  // be left to put back here.
  inForce.enabled = false;
  await feeding.settingsSaved();
  expect([sendsTo().key, relay.obsBackup]).toEqual(['own-key', null]);
});

type Obs = ReturnType<typeof openObs>;
// The last column names the profiles to look at once the relay is off, beginning with the one that
// is open after the change.
test.each<[string, (obs: Obs) => void, string[]]>([
  ['typed another key', ({ sendsTo }) => void Object.assign(sendsTo(), { key: 'main' }), ['Untitled']],
  ['renamed the profile', ({ state }) => void Object.assign(state, { profileName: 'Mine' }), ['Mine']],
  [
    'copied the profile',
    ({ state: { service, profile, otherProfiles }, openProfile }) => {
      // The copied profile holds our key, but no copy bears its name, so `ownCopy` finds the one
      // of 'Untitled' by that key. Cloning keeps an edit of one profile from showing in the other.
      otherProfiles.set('Copy', structuredClone({ service, profile }));
      openProfile('Copy');
    },
    ['Copy', 'Untitled'],
  ],
])('whoever has %s in OBS since gets the own key back', async (_, change, profiles) => {
  const obs = openObs();
  const { feeding, inForce, relay, state, sendsTo, openProfile } = obs;
  await feeding.settingsSaved();
  change(obs);
  feeding.noteOpened();
  await feeding.catchUp();
  inForce.enabled = false;
  await feeding.settingsSaved();
  for (const name of profiles) {
    if (name !== state.profileName) openProfile(name);
    feeding.noteOpened();
    await feeding.catchUp();
    expect(sendsTo()).toEqual({ service: 'Twitch', server: 'auto', key: 'SECRET-stream-key' });
  }
  // The copy of 'Untitled' is kept as long as that is among the other profiles, so it goes once
  // every profile has been served.
  expect(relay.obsBackup).toBe(null);
});

test('the streamer’s own key outlives a look at OBS’s settings', async () => {
  const { feeding, inForce, sendsTo } = openObs();
  await feeding.settingsSaved();
  // Another server was picked there, and our key stayed beside it.
  sendsTo().server = 'auto';
  // With the server 'auto', `isOnThisPc` is false, and our key alone tells that the settings are
  // lent. Otherwise a new copy would be made, with our key in place of the streamer's.
  await feeding.catchUp();
  expect(sendsTo().server).toBe(SERVER);
  sendsTo().server = 'auto';
  inForce.enabled = false;
  await feeding.settingsSaved();
  expect(sendsTo().key).toBe('SECRET-stream-key');
});

test('OBS can start the stream although Enhanced Broadcasting was ticked, and gets it back', async () => {
  const { folder, relay, link, state, feeding, inForce, openProfile, starts } = openObs();
  // The tick in the profile and `state.isEnhanced`, which OBS goes by, are separate: taking the
  // tick away doesn't change the latter.
  const ticked = () => state.profile.get('Stream1/EnableMultitrackVideo');
  state.profile.set('Stream1/EnableMultitrackVideo', 'true');
  state.isEnhanced = true;
  // With a single profile, only a new start makes OBS read it.
  await feeding.settingsSaved();
  expect([feeding.isPointed(), await starts()]).toEqual([true, false]);
  expect([feeding.note(), feeding.isStuck()]).toEqual([expect.stringMatching(/^Close OBS/), true]);
  await feeding.catchUp();
  expect(feeding.note()).not.toBe('');
  // With a service of Twitch's, it would stream past the relay.
  const again = openObs({ before: { folder, state, relay } }).feeding;
  again.noteOpened();
  await again.catchUp();
  expect(state.service.streamServiceType).toBe('rtmp_custom');

  // Plays OBS being closed and opened again. The feeding has to see it gone first, and the new OBS
  // reads the profile without the tick.
  link.isConnected = false;
  await feeding.catchUp();
  link.isConnected = true;
  state.isEnhanced = false;
  feeding.noteOpened();
  await feeding.catchUp();
  expect([feeding.note(), await starts()]).toEqual(['', true]);
  // The server was right already. The type alone differs now that Enhanced Broadcasting is out of
  // the way, and that is reason enough for `toRelay` to set the service again.
  expect(state.service.streamServiceType).toBe('rtmp_common');

  inForce.enabled = false;
  await feeding.settingsSaved();
  expect([ticked(), state.isEnhanced, await starts()]).toEqual(['true', false, true]);
  // Another note than above, though it begins alike: the tick is back but OBS doesn't go by it
  // yet. Streams do start, so it isn't stuck.
  expect([feeding.note(), feeding.isStuck()]).toEqual([expect.stringMatching(/^Close OBS/), false]);
  // What OBS doesn't heed keeps no stream from starting.
  inForce.enabled = true;
  await feeding.settingsSaved();
  expect([feeding.note(), await starts()]).toEqual(['', true]);
  inForce.enabled = false;
  await feeding.settingsSaved();
  expect([ticked(), feeding.lacksEnhanced()]).toEqual(['true', true]);
  const { service, profile } = createObsState();
  state.otherProfiles.set('Second', { profile, service });
  openProfile('Second');
  // Going to another profile and back makes OBS read the tick, so the relay meets an OBS that
  // heeds it once more.
  openProfile('Untitled');
  expect(state.isEnhanced).toBe(true);
  inForce.enabled = true;
  await feeding.settingsSaved();
  // With a second profile there, no note may ask for a restart, and the streamer's profile must be
  // the open one in the end.
  expect([feeding.note(), state.profileName, await starts()]).toEqual(['', 'Untitled', true]);
  inForce.enabled = false;
  await feeding.settingsSaved();
  expect([ticked(), state.isEnhanced]).toEqual(['true', true]);
});

test('an OBS that was never set up lets go of the relay as well', async () => {
  const { state, feeding, inForce, sendsTo } = openObs();
  state.service = { streamServiceType: 'rtmp_common', streamServiceSettings: {} };
  await feeding.settingsSaved();
  inForce.enabled = false;
  await feeding.settingsSaved();
  // The copy is empty, so it is the blanks of `NOTHING_SET` that remove our server.
  expect([sendsTo().server, feeding.isPointed(), feeding.note()]).toEqual(['', false, '']);
});

test('only the open profile counts when Twitch would be missed', async () => {
  const { state, feeding, openProfile } = openObs();
  const { service, profile } = createObsState();
  const youtube = { ...service, streamServiceSettings: { service: 'YouTube', key: 'two' } };
  state.otherProfiles.set('Second', { profile, service: youtube });
  await feeding.catchUp();
  expect(feeding.usedTwitch()).toBe(true);
  openProfile('Second');
  await feeding.catchUp();
  // The copy of 'Untitled' still names Twitch at this point, so a look at all copies would give
  // true.
  expect(feeding.usedTwitch()).toBe(false);
});

test('nothing changes while OBS is live, or while its settings can’t be kept', async () => {
  const { state, feeding, link, sendsTo } = openObs();
  state.stream.active = true;
  await feeding.settingsSaved();
  expect(feeding.note()).toMatch(/^OBS is live. It will be switched/);
  // The same obstacle gives a note after a save, but an error to whoever asks for the switch
  // directly.
  await expect(feeding.pointNow()).rejects.toThrow('OBS is live');
  state.stream.active = false;
  link.saves = false;
  await feeding.catchUp();
  expect(feeding.note()).toContain('OBS stays as it is');
  // OBS must not be told before its copy is stored: the streamer's key might then stand nowhere.
  expect(sendsTo().key).toBe('SECRET-stream-key');
  link.saves = true;
  await feeding.catchUp();
  expect([feeding.isPointed(), feeding.note()]).toEqual([true, '']);

  link.isConnected = false;
  // This comes after OBS was pointed here, since without a copy there would be nothing to put back
  // and no reason to ask for OBS.
  await expect(feeding.restoreNow()).rejects.toThrow('Connect OBS');
});

test('what the streamer has set in OBS since then stays', async () => {
  const { feeding, inForce, sendsTo, sendTo, relay } = openObs();
  await feeding.settingsSaved();
  sendTo('Kick', 'mine');
  inForce.enabled = false;
  await feeding.settingsSaved();
  // The copy is dropped unused, so it can't overwrite the newer settings later.
  expect([sendsTo().key, relay.obsBackup]).toEqual(['mine', null]);
});

test('a server of the streamer’s own on this PC is kept, that of a practice copy isn’t', async () => {
  const { feeding, inForce, sendsTo, state } = openObs();
  const sendAt = (port: number) => {
    const streamServiceSettings = { server: `rtmp://127.0.0.1:${port}/live`, key: 'k' };
    state.service = { streamServiceType: 'rtmp_custom', streamServiceSettings };
  };
  sendAt(1935);
  await feeding.settingsSaved();
  // This port is among `otherServers`, so the settings count as lent and no copy is made of them.
  // Port 1935 isn't, which is why that address comes back at the end.
  sendAt(14_670);
  await feeding.catchUp();
  inForce.enabled = false;
  await feeding.settingsSaved();
  expect(sendsTo()).toMatchObject({ server: 'rtmp://127.0.0.1:1935/live', key: 'k' });
});

test('a copy from before there was one for each profile goes back too', async () => {
  const { feeding, relay, sendsTo, inForce } = openObs();
  await feeding.settingsSaved();
  const settings = { streamServiceType: 'rtmp_common', streamServiceSettings: { key: 'old' }, savedAt: 1 };
  // A single copy without a list or a profile name. `ownCopy` falls back to one whose profile is
  // "", and our server in OBS still shows that the settings are lent.
  relay.obsBackup = settings;
  inForce.enabled = false;
  await feeding.settingsSaved();
  expect(sendsTo().key).toBe('old');
});

test('the plugin sends a copy beside a stream to Twitch alone', async () => {
  const { feeding, sendTo } = openObs({ obsMode: 'plugin' });
  await feeding.catchUp();
  expect(feeding.mode()).toBe('plugin');
  sendTo('YouTube - RTMPS', 'k');
  await feeding.catchUp();
  expect(feeding.mode()).toBe('manual');
});

test('the platforms that OBS streams to past the relay are told', async () => {
  const { feeding, sendTo, inForce } = openObs({ obsMode: 'plugin' });
  // Asked before the feeding has done anything, so this is the answer from the start.
  expect(feeding.direct()).toEqual(['twitch']);
  sendTo('YouTube - RTMPS', 'k');
  await feeding.catchUp();
  expect(feeding.direct()).toEqual(['youtube']);
  inForce.obsMode = 'main';
  await feeding.settingsSaved();
  expect(feeding.direct()).toEqual([]);
});

// A service name decides before the address does, as 'Twitch' at 'anything' shows. Otherwise the
// host counts, and only behind a scheme: 'nottwitch.tv' and a bare 'live.twitch.tv' are both
// custom. With neither, there is no platform.
test.each([
  ['Twitch', 'anything', 'twitch'],
  ['', 'rtmps://ingest.global-contribute.live-video.net:443/app', 'twitch'],
  ['', 'rtmp://live.twitch.tv/app', 'twitch'],
  ['', 'rtmps://fa723fc1b171.global-contribute.live-video.net/app', 'kick'],
  ['', 'rtmps://other.global-contribute.live-video.net/app', 'custom'],
  ['', 'live.twitch.tv', 'custom'],
  ['', 'rtmp://nottwitch.tv/app', 'custom'],
  ['YouTube - RTMPS', '', 'youtube'],
  ['X (formerly Twitter)', '', 'x'],
  ['', 'rtmp://b.rtmp.youtube.com/live2', 'youtube'],
  ['', '', null],
])('service "%s" at "%s" is %s', (service, server, expected) => {
  // Has no `/app`, unlike the address in the table, so the match can't be one of whole addresses.
  // Another subdomain of the same host stays custom.
  const kick = { platform: 'kick', server: 'rtmps://fa723fc1b171.global-contribute.live-video.net' };
  expect(platformOfTarget({ service, server }, [kick as RelayDestination])).toBe(expected);
});

test('what a relay that is off no longer waits for isn’t shown any more', async () => {
  const { state, feeding, inForce } = openObs();
  state.stream.active = true;
  await feeding.settingsSaved();
  expect(feeding.note()).toContain('It will be switched to the relay');
  inForce.enabled = false;
  await feeding.settingsSaved();
  // OBS is still live, but it was never switched, so there is no copy to put back and nothing to
  // wait for.
  expect(feeding.note()).toBe('');
});

test('OBS follows what was asked for last, and no other save touches it', async () => {
  const { feeding, inForce, sendsTo, sendTo, state } = openObs();
  const change = (obsMode: string) => {
    inForce.obsMode = obsMode;
    return feeding.settingsSaved();
  };
  await feeding.settingsSaved();
  await feeding.restoreNow();
  await feeding.settingsSaved();
  await feeding.catchUp();
  // `restoreNow` outweighs the mode, which still says 'main': neither a save without a change nor
  // a `catchUp` may point OBS here again.
  expect(sendsTo().service).toBe('Twitch');

  await feeding.pointNow();
  // The plugin needs an OBS that sends to Twitch itself.
  state.stream.active = true;
  await change('plugin');
  expect([feeding.mode(), feeding.isPointed()]).toEqual(['plugin', true]);
  expect([feeding.note(), feeding.isStuck()]).toEqual([
    expect.stringMatching(/^OBS is live. Its stream settings go back/),
    false,
  ]);
  state.stream.active = false;
  await feeding.catchUp();
  expect(sendsTo().service).toBe('Twitch');

  await change('main');
  await change('manual');
  await feeding.catchUp();
  // 'manual' asks for nothing, so OBS is left where it was, unlike with 'plugin'.
  expect(feeding.isPointed()).toBe(true);
  await change('main');
  sendTo('Kick', 'mine');
  await feeding.settingsSaved();
  // OBS was pointed here already, so another save with the same mode leaves the streamer's newer
  // choice alone.
  expect(sendsTo().key).toBe('mine');
});

test('OBS that was put back stays so when the app is opened anew', async () => {
  const before = openObs();
  await before.feeding.settingsSaved();
  await before.feeding.restoreNow();
  // The new feeding must learn from what was stored that OBS was put back on request, as `enabled`
  // and the mode would have it pointed here.
  const { feeding, sendsTo } = openObs({ before });
  await feeding.settingsSaved();
  await feeding.catchUp();
  expect(sendsTo().service).toBe('Twitch');
});

test('OBS keeps its settings until the relay can take its stream', async () => {
  const { feeding, link, sendsTo } = openObs();
  link.canRun = false;
  await feeding.catchUp();
  expect([sendsTo().service, feeding.note()]).toEqual([
    'Twitch',
    expect.stringMatching(/^Sendaro can't take/),
  ]);
  link.canRun = true;
  await feeding.settingsSaved();
  expect(feeding.isPointed()).toBe(true);
});

test('an OBS on another PC stays as it is, and what was kept waits for the one here', async () => {
  const { state, feeding, inForce, link, sendsTo, sendTo, relay } = openObs();
  await feeding.settingsSaved();
  // Still has our server and key, and is put back further down to show that the same address
  // doesn't count on another PC.
  const here = state.service;

  link.elsewhere = '192.168.1.20:4455';
  sendTo('Twitch', 'theirs');
  await expect(feeding.pointNow()).rejects.toThrow('Your OBS is on another PC');
  inForce.enabled = false;
  await feeding.settingsSaved();
  // The relay is off, yet the copy has to stay: it belongs to the OBS on this PC, which can't be
  // reached now.
  expect([sendsTo().key, relay.obsBackup]).toEqual(['theirs', expect.anything()]);
  // This address leads to a program of that PC.
  state.service = here;
  await feeding.catchUp();
  expect([state.service, feeding.isPointed()]).toEqual([here, false]);

  link.elsewhere = '';
  await feeding.catchUp();
  expect([sendsTo().key, relay.obsBackup]).toEqual(['SECRET-stream-key', null]);
});
