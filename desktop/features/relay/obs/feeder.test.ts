/*
 * Runs the OBS feeder against a simulated OBS and checks two things above all: that OBS sends to
 * the relay while that is wished, and that the streamer's own stream settings come back
 * afterwards. `openObs` ties a feeder to a changeable OBS state, a settings store and a
 * connection, which its callbacks read anew at the time of the call. A test therefore changes a
 * field first and then calls `settingsSaved`, `catchUp`, `pointNow` or `restoreNow` to let the
 * feeder act on it. Passing an earlier result as `before` plays a restart of the app. The last
 * test strings such steps together at random.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import fc from 'fast-check';
import { beforeEach, expect, test, vi } from 'vitest';
import type { RelayDestination } from '#shared/relay/destinations.ts';
import type { SettingsTree } from '#shared/settings/index.ts';
import { t } from '../../../../src/i18n/node.ts';
import { keeperIn } from '../../../../test/keeper.ts';
import { obsRequests } from '../../../../test/services/obs/requests.ts';
import { createObsState, type ObsState } from '../../../../test/services/obs/state.ts';
import { createObsFeeder } from './feeder.ts';
import { platformOfTarget } from './target.ts';

/**
 * The older way of pointing used this address with the key `main`. Now the path and the start of a
 * query stand in the address, and the key is a random one.
 */
const PLAIN_SERVER = 'rtmp://127.0.0.1:14570/live';
const SERVER = `${PLAIN_SERVER}/main?key=`;
/**
 * A matcher, not a value: 24 hex digits in lower case. It can't mistake one of the readable keys
 * in these tests for ours.
 */
const OUR_KEY = expect.stringMatching(/^[\da-f]{24}$/);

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
 * `before` hands over the same objects, not copies, so two feeders opened this way work on one
 * backup and, where the state is shared too, on one OBS. What else is passed overrides `enabled`
 * and `obsMode`.
 */
function openObs({ before, real, ...settings }: Options = {}) {
  const folder = before?.folder ?? mkdtempSync(join(tmpdir(), 'feeding-'));
  const state = before?.state ?? createObsState();
  const answers = obsRequests(state, () => {});
  const relay = before?.relay ?? ({ obsBackup: null } as SettingsTree['relay']);
  const inForce = { enabled: true, ingestApp: 'obs', obsMode: 'main', ...settings };
  // Switches for the surroundings: an address in `elsewhere` means that OBS runs on another PC,
  // `saves` is what writing the settings answers, and `canRun` whether the relay can work.
  const link = { elsewhere: '', isConnected: true, saves: true, canRun: true };
  const feeder = createObsFeeder({
    keeper: keeperIn(folder),
    obs: {
      isConnected: () => link.isConnected,
      elsewhere: () => link.elsewhere,
      // Being async, it turns whatever an answer throws into a rejected promise, which callers can
      // catch like a refusal of OBS.
      request: async (type, data = {}) => answers[type]!(data as never) as never,
      isStreaming: async () => state.stream.active,
      // Looks into the streamer's OBS where `real` is given, whatever the connected program says
      // of itself. The open profile isn't among `otherProfiles`, so the two are looked up
      // separately, and an unknown profile has no key that could match.
      async keepsStreamKey(profile, key) {
        const { profileName, service, otherProfiles } = real ?? state;
        const kept = profile === profileName ? service : otherProfiles.get(profile)?.service;
        return kept?.streamServiceSettings.key === key;
      },
    },
    store: {
      relay,
      setRelayObsBackup(backup) {
        relay.obsBackup = backup;
      },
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
  // Hands out the live object, so assigning to a field of it changes OBS. It has to be called anew
  // after each step, as the whole service may have been replaced.
  const sendsTo = () => state.service.streamServiceSettings;
  // Replaces everything that was set, as picking another service in OBS would. No server is left
  // over from before.
  const sendTo = (service: string, key: string) => {
    state.service = { streamServiceType: 'rtmp_common', streamServiceSettings: { service, key } };
  };
  const openProfile = (profileName: string) => answers.SetCurrentProfile!({ profileName });
  /** Whether Start Streaming does anything. */
  async function starts() {
    answers.StartStream!({});
    // Gives the simulated OBS one turn to refuse or begin. The stream is then ended again, as a
    // live OBS would hold up the steps that follow.
    await Promise.resolve();
    const { active } = state.stream;
    state.stream.active = false;
    return active;
  }
  return { folder, state, feeder, inForce, link, relay, sendsTo, sendTo, openProfile, starts };
}

test('every profile gets its own settings back, also those that were made meanwhile', async () => {
  const { state, feeder, inForce, relay, sendsTo, sendTo, openProfile } = openObs();
  const { service, profile } = createObsState();
  state.otherProfiles.set('Second', {
    profile,
    service: { ...service, streamServiceSettings: { key: 'two' } },
  });

  // Two that come at once change it once.
  await Promise.all([feeder.settingsSaved(), feeder.catchUp()]);
  expect(sendsTo()).toMatchObject({ server: SERVER, key: OUR_KEY });
  expect(feeder.isPointed()).toBe(true);
  // Picked while the relay is on. The next `catchUp` takes it as the profile's new own setting and
  // points OBS here again, so this key has to come back later, not the first one.
  sendTo('YouTube', 'new-key');
  await feeder.catchUp();
  openProfile('Second');
  await feeder.catchUp();
  expect(sendsTo()).toMatchObject({ server: SERVER });

  // Switching off reaches just the profile that is open. The other one gets its settings back when
  // it is opened and the feeder looks again.
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect(sendsTo().key).toBe('two');
  openProfile('Untitled');
  await feeder.catchUp();
  expect(sendsTo()).toEqual({ service: 'YouTube', server: '', key: 'new-key' });
  // The backup may go only now that both profiles have their own settings back.
  expect([relay.obsBackup, feeder.note()]).toEqual([null, '']);
});

/** One that asks for a keyframe every two seconds. */
const LENT = { service: 'Bitmovin', protocol: 'RTMP' };
// A row holds the type of service, the streamer's own settings, what of the service shall be seen
// while OBS points here, and parameters of the profile. Twitch and YouTube over RTMPS keep their
// name, and the others borrow one. Of the two rows about the VOD track, just the one for simple
// output takes Twitch's name away.
test.each<[string, object, object, Record<string, string>?]>([
  ['rtmp_common', { service: 'Twitch', server: 'auto', key: 'k' }, { service: 'Twitch' }],
  [
    'rtmp_common',
    { service: 'YouTube - RTMPS', server: 'rtmps://a.test/live2', bwtest: false },
    { service: 'YouTube - RTMPS', bwtest: false },
  ],
  ['rtmp_common', {}, LENT],
  // Nothing of these can be had here.
  ['rtmp_common', { service: 'YouTube - HLS', server: 'https://a.test/http_upload' }, LENT],
  [
    'rtmp_common',
    { service: 'Facebook Live', server: 'rtmps://rtmp-api.facebook.com:443/rtmp/', key: 'FB-1' },
    LENT,
  ],
  ['rtmp_common', { service: 'SHOWROOM', server: 'https://a.test/api?obs_key=' }, LENT],
  ['rtmp_common', { service: 'Twitch', server: 'auto' }, LENT, { 'SimpleOutput/VodTrackEnabled': 'true' }],
  [
    'rtmp_common',
    { service: 'Twitch', server: 'auto' },
    { service: 'Twitch' },
    { 'AdvOut/VodTrackEnabled': 'true' },
  ],
  ['rtmp_custom', { server: 'rtmp://a.test/live', key: 'k' }, LENT],
  // OBS would start no such stream with that one.
  [
    'rtmp_custom',
    { server: 'rtmp://a.test/live', key: 'k' },
    { service: 'YouTube - RTMPS', protocol: 'RTMP' },
    { 'SimpleOutput/StreamEncoder': 'nvenc_hevc' },
  ],
])(
  '%s with %o is sent here, whoever is signed in, and gets all back',
  async (type, own, expected, profile = {}) => {
    const { state, feeder, inForce, sendsTo, starts } = openObs();
    state.service = { streamServiceType: type, streamServiceSettings: { ...own } };
    // The simulated OBS puts this key in place of the one that is set when a stream starts, as it
    // does for a signed-in account.
    state.accountKey = 'key of the account';
    for (const [name, value] of Object.entries(profile)) state.profile.set(name, value);
    await feeder.settingsSaved();
    expect(sendsTo()).toEqual({ ...expected, server: SERVER, key: OUR_KEY });
    // The order counts: the start has to be over before the key is read, since it is what swaps
    // the key.
    expect([await starts(), sendsTo().key]).toEqual([true, 'key of the account']);
    await feeder.catchUp();
    // OBS still counts as sending here although our key is gone from its settings, and no platform
    // is listed as reached past the relay.
    expect([feeder.isPointed(), feeder.direct()]).toEqual([true, []]);

    inForce.enabled = false;
    await feeder.settingsSaved();
    // What the streamer never set has to come back empty, or the borrowed name and our key would
    // stay behind. Settings of `{}` thus return with an empty service and key, while a row that
    // has its own values keeps them.
    expect(state.service).toMatchObject({
      streamServiceType: type,
      streamServiceSettings: { service: '', key: '', ...own },
    });
  },
);

test('an OBS that was pointed here in the older way moves on once it isn’t live', async () => {
  const { state, feeder, inForce, relay, sendsTo } = openObs();
  // The backup holds the real settings while OBS already shows the older address, as after an
  // update of the app.
  relay.obsBackup = { profiles: [{ profile: 'Untitled', ...state.service }] };
  const streamServiceSettings = { server: PLAIN_SERVER, key: 'main', use_auth: false };
  state.service = { streamServiceType: 'rtmp_custom', streamServiceSettings };
  state.stream.active = true;
  await feeder.settingsSaved();
  // A live OBS isn't touched. The older address counts as pointed, so there is nothing to tell the
  // streamer either.
  expect([sendsTo().server, feeder.isPointed(), feeder.note()]).toEqual([PLAIN_SERVER, true, '']);
  state.stream.active = false;
  await feeder.catchUp();
  // Address and service are the new ones, yet the key `main` stays as it was.
  expect(sendsTo()).toEqual({ service: 'Twitch', server: SERVER, key: 'main' });
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect(sendsTo().key).toBe('SECRET-stream-key');
});

// The program claims in one row to point at the relay with a key that isn't the one we gave, and
// in the other to send elsewhere.
test.each([
  [{ server: SERVER, key: 'main', use_auth: false }],
  [{ server: 'rtmp://a.test/live', key: 'another' }],
])('a program that only answers in OBS’s place gets no key, and takes none away: %o', async told => {
  const { folder, relay, state, feeder, inForce, sendsTo, sendTo } = openObs();
  sendTo('YouTube', 'own-key');
  const { service } = state;
  await feeder.settingsSaved();
  const ours = { service: state.service, obsBackup: relay.obsBackup };
  // An older version gave every OBS the same key.
  const older = {
    service: {
      streamServiceType: 'rtmp_custom',
      streamServiceSettings: { server: PLAIN_SERVER, key: 'main' },
    },
    obsBackup: service as never,
  };

  // Runs once with today's backup and key and once with the older form. Each round puts the OBS
  // and the backup back into the pointed state first, as the round before has emptied the backup.
  for (const { service: pointed, obsBackup } of [ours, older]) {
    Object.assign(state, { service: pointed });
    Object.assign(relay, { obsBackup });
    const before = { folder, relay, state: createObsState() };
    // Folder and backup are shared with the real OBS, but the answers come from a state of its
    // own. `real` lets the look at the stored key still go to the streamer's OBS.
    const fake = openObs({ before, real: state, enabled: false });
    fake.state.service = { streamServiceType: 'rtmp_custom', streamServiceSettings: told };
    fake.feeder.noteOpened();
    await fake.feeder.restoreNow();
    expect(JSON.stringify(fake.state.service)).not.toContain('own-key');
    expect(fake.sendsTo().key).toBe(told.key);

    // The attempt must not have used up the backup: the real OBS gets its key afterwards, and only
    // then is the backup gone.
    inForce.enabled = false;
    feeder.noteOpened();
    await feeder.catchUp();
    await feeder.settingsSaved();
    expect([sendsTo().key, relay.obsBackup]).toEqual(['own-key', null]);
  }
});

test('a program in OBS’s place gets no key that stands in an address', async () => {
  const { folder, relay, state, feeder, inForce, sendsTo } = openObs();
  // The key field is empty here and the secret stands in the query, so holding back the key alone
  // would give it away.
  const own = { server: 'srt://a.test:9000?latency=200&streamid=own-key', key: '' };
  state.service = { streamServiceType: 'rtmp_custom', streamServiceSettings: own };
  await feeder.settingsSaved();
  const fake = openObs({ before: { folder, relay, state: createObsState() }, real: state, enabled: false });
  fake.state.service = {
    streamServiceType: 'rtmp_custom',
    streamServiceSettings: { server: SERVER, key: 'x' },
  };
  await fake.feeder.restoreNow();
  // The program gets the address with an empty `streamid`, and the key it had itself stays.
  expect(fake.sendsTo()).toMatchObject({ server: 'srt://a.test:9000?latency=200&streamid=', key: 'x' });

  inForce.enabled = false;
  feeder.noteOpened();
  await feeder.settingsSaved();
  expect(sendsTo()).toMatchObject(own);
});

test('a program in OBS’s place gets no key by what it was told about another profile, or by changing its word', async () => {
  const { folder, relay, state, feeder, sendTo } = openObs();
  sendTo('YouTube', 'own-key');
  await feeder.settingsSaved();
  // Looks pointed by its address, but `x` isn't the key that was given out.
  const pointed = structuredClone({ ...state.service, streamServiceSettings: { server: SERVER, key: 'x' } });

  const fake = openObs({ before: { folder, relay, state: createObsState() }, real: state });
  // Pointing `Another` gives this program a key of ours, fairly. It then claims to have `Untitled`
  // open, and what it learned for one profile must not open the backup of the other.
  fake.state.profileName = 'Another';
  await fake.feeder.pointNow();
  expect(fake.feeder.isPointed()).toBe(true);
  Object.assign(fake.state, { profileName: 'Untitled', service: pointed });
  await fake.feeder.restoreNow();
  expect(JSON.stringify(fake.state.service)).not.toContain('own-key');

  // OBS has put its account's key in place of ours. That takes nothing back, and proves nobody.
  const real = {
    ...state,
    // Runs in the middle of the check, when the streamer's OBS is asked for its key. At that
    // moment the program changes its own answer, so a decision based on what it said before would
    // be out of date. `liar` is declared further down, which works because nothing reads this
    // getter earlier.
    get service() {
      liar.state.service = pointed;
      return { ...state.service, streamServiceSettings: { key: 'key of the account' } };
    },
  };
  const liar = openObs({ before: { folder, relay, state: createObsState() }, real });
  await liar.feeder.restoreNow();
  expect(JSON.stringify(liar.state.service)).not.toContain('own-key');
  // Holding the key back isn't enough. It has to stay in the backup for the OBS it belongs to.
  expect(JSON.stringify(relay.obsBackup)).toContain('own-key');
});

test('each OBS gets its own settings back where another one, or a program in its place, has a profile of that name', async () => {
  const { folder, relay, state, feeder, inForce, sendsTo, sendTo } = openObs();
  sendTo('YouTube', 'own-key');
  await feeder.settingsSaved();

  // Both have a profile called `Untitled`, and both use one backup, so the name alone can't tell
  // whose settings are whose.
  const portable = openObs({ before: { folder, relay, state: createObsState() }, real: state });
  portable.feeder.noteOpened();
  // Changing the key three times must replace this OBS's own entry each time and leave the entry
  // of the first OBS alone. Hence `third` comes back here, and `own-key` below.
  for (const key of ['first', 'second', 'third']) {
    portable.sendTo('Kick', key);
    await portable.feeder.catchUp();
    expect(portable.feeder.isPointed()).toBe(true);
  }
  portable.inForce.enabled = false;
  await portable.feeder.settingsSaved();
  expect(portable.sendsTo().key).toBe('third');

  feeder.noteOpened();
  await feeder.catchUp();
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect([sendsTo().key, relay.obsBackup]).toEqual(['own-key', null]);
});

test('a relay that is switched off while OBS is still being pointed there lets go of it', async () => {
  const { feeder, inForce, sendsTo } = openObs();
  await feeder.settingsSaved();
  // Not awaited on purpose: the wish changes while this one is under way. Whichever of the two
  // finishes last, OBS has to end up with its own settings.
  const pointing = feeder.catchUp();
  inForce.enabled = false;
  await Promise.all([pointing, feeder.settingsSaved()]);
  expect(sendsTo()).toEqual({ service: 'Twitch', server: 'auto', key: 'SECRET-stream-key' });
});

type Obs = ReturnType<typeof openObs>;
// The list names the profiles to look at afterwards, in that order. A copied profile carries our
// address and key along, so the copy and its origin both need the own key back.
test.each<[string, (obs: Obs) => void, string[]]>([
  ['typed another key', ({ sendsTo }) => void Object.assign(sendsTo(), { key: 'main' }), ['Untitled']],
  ['renamed the profile', ({ state }) => void Object.assign(state, { profileName: 'Mine' }), ['Mine']],
  [
    'copied the profile',
    ({ state: { service, profile, otherProfiles }, openProfile }) => {
      // Cloned, as two profiles that share one object would change together and prove nothing.
      otherProfiles.set('Copy', structuredClone({ service, profile }));
      openProfile('Copy');
    },
    ['Copy', 'Untitled'],
  ],
])('whoever has %s in OBS since gets the own key back', async (_, change, profiles) => {
  const obs = openObs();
  const { feeder, inForce, relay, state, sendsTo, openProfile } = obs;
  await feeder.settingsSaved();
  change(obs);
  feeder.noteOpened();
  await feeder.catchUp();
  inForce.enabled = false;
  await feeder.settingsSaved();
  for (const name of profiles) {
    if (name !== state.profileName) openProfile(name);
    // Tells the feeder that OBS or the profile was opened anew before it looks again, so that it
    // doesn't go by what it knew before.
    feeder.noteOpened();
    await feeder.catchUp();
    expect(sendsTo()).toEqual({ service: 'Twitch', server: 'auto', key: 'SECRET-stream-key' });
  }
  expect(relay.obsBackup).toBe(null);
});

test('the streamer’s own key outlives a look at OBS’s settings', async () => {
  const { feeder, inForce, sendsTo } = openObs();
  await feeder.settingsSaved();
  // Another server was picked there, and our key stayed beside it.
  sendsTo().server = 'auto';
  await feeder.catchUp();
  // Our key beside a foreign server must not be taken for the streamer's own. If it were saved as
  // such, the real key would be lost in the backup.
  expect(sendsTo().server).toBe(SERVER);
  sendsTo().server = 'auto';
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect(sendsTo().key).toBe('SECRET-stream-key');
});

test('OBS can start the stream although Enhanced Broadcasting was ticked, and gets it back', async () => {
  const { folder, relay, link, state, feeder, inForce, openProfile, starts } = openObs();
  const ticked = () => state.profile.get('Stream1/EnableMultitrackVideo');
  // Two things are kept apart here: the tick in the profile, and `isEnhanced`, which is what the
  // running OBS goes by. Writing the tick doesn't change the latter until a profile is opened or
  // OBS starts anew.
  state.profile.set('Stream1/EnableMultitrackVideo', 'true');
  state.isEnhanced = true;
  // With a single profile, only a new start makes OBS read it.
  await feeder.settingsSaved();
  // There is no second profile to switch to and back, so the tick is cleared on paper only. OBS
  // points here, yet its start does nothing.
  expect([feeder.isPointed(), await starts()]).toEqual([true, false]);
  expect([feeder.note(), feeder.isStuck()]).toEqual([expect.stringMatching(/^Close OBS/), true]);
  await feeder.catchUp();
  expect(feeder.note()).not.toBe('');
  // With a service of Twitch's, it would stream past the relay.
  const again = openObs({ before: { folder, state, relay } }).feeder;
  // A new feeder on the same OBS has to find out by itself that OBS still goes by the old tick,
  // and keep to a custom server until then.
  again.noteOpened();
  await again.catchUp();
  expect(state.service.streamServiceType).toBe('rtmp_custom');

  // Losing the connection and getting it back with `isEnhanced` off plays an OBS that was closed
  // and opened again. Now it can have a service's name once more.
  link.isConnected = false;
  await feeder.catchUp();
  link.isConnected = true;
  state.isEnhanced = false;
  feeder.noteOpened();
  await feeder.catchUp();
  expect([feeder.note(), await starts()]).toEqual(['', true]);
  expect(state.service.streamServiceType).toBe('rtmp_common');

  inForce.enabled = false;
  await feeder.settingsSaved();
  // The streamer's tick is back in the profile, but the running OBS hasn't read it.
  expect([ticked(), state.isEnhanced, await starts()]).toEqual(['true', false, true]);
  // The same advice as before, but nothing is stuck this time: streams start, and just the extra
  // feature is missing until OBS is closed.
  expect([feeder.note(), feeder.isStuck()]).toEqual([expect.stringMatching(/^Close OBS/), false]);
  // What OBS doesn't heed keeps no stream from starting.
  inForce.enabled = true;
  await feeder.settingsSaved();
  expect([feeder.note(), await starts()]).toEqual(['', true]);
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect([ticked(), feeder.lacksEnhanced()]).toEqual(['true', true]);
  const { service, profile } = createObsState();
  state.otherProfiles.set('Second', { profile, service });
  openProfile('Second');
  // Leaving the profile and coming back makes OBS read the tick, so it is in force again, and
  // there is now a second profile to switch to.
  openProfile('Untitled');
  expect(state.isEnhanced).toBe(true);
  inForce.enabled = true;
  await feeder.settingsSaved();
  // This time the feeder makes OBS read the change itself by going to `Second` and back. The
  // streamer must end up in the profile that was open, without a note.
  expect([feeder.note(), state.profileName, await starts()]).toEqual(['', 'Untitled', true]);
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect([ticked(), state.isEnhanced]).toEqual(['true', true]);
});

test('an OBS that was never set up lets go of the relay as well', async () => {
  const { state, feeder, inForce, sendsTo } = openObs();
  // There are no settings to keep here. That must still count as something to go back to, or OBS
  // would be left with our address.
  state.service = { streamServiceType: 'rtmp_common', streamServiceSettings: {} };
  await feeder.settingsSaved();
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect([sendsTo().server, feeder.isPointed(), feeder.note()]).toEqual(['', false, '']);
});

test('only the open profile counts when Twitch would be missed', async () => {
  const { state, feeder, openProfile } = openObs();
  const { service, profile } = createObsState();
  const youtube = { ...service, streamServiceSettings: { service: 'YouTube', key: 'two' } };
  state.otherProfiles.set('Second', { profile, service: youtube });
  await feeder.catchUp();
  expect(feeder.usedTwitch()).toBe(true);
  openProfile('Second');
  await feeder.catchUp();
  // `Untitled` still sends to Twitch, but it isn't the open one.
  expect(feeder.usedTwitch()).toBe(false);
});

test('nothing changes while OBS is live, or while its settings can’t be kept', async () => {
  const { state, feeder, link, sendsTo } = openObs();
  state.stream.active = true;
  await feeder.settingsSaved();
  expect(feeder.note()).toMatch(/^OBS is live. It will be switched/);
  // A save merely leaves a note and waits for the end of the stream. Asking for the switch
  // directly fails with the reason instead.
  await expect(feeder.pointNow()).rejects.toThrow('OBS is live');
  state.stream.active = false;
  // The settings can't be written, so OBS must not be changed: after a crash, nothing would know
  // the streamer's key.
  link.saves = false;
  await feeder.catchUp();
  expect(feeder.note()).toContain('OBS stays as it is');
  expect(sendsTo().key).toBe('SECRET-stream-key');
  link.saves = true;
  await feeder.catchUp();
  expect([feeder.isPointed(), feeder.note()]).toEqual([true, '']);

  link.isConnected = false;
  await expect(feeder.restoreNow()).rejects.toThrow('Connect OBS');
});

test('what the streamer has set in OBS since then stays', async () => {
  const { feeder, inForce, sendsTo, sendTo, relay } = openObs();
  await feeder.settingsSaved();
  // No `catchUp` comes between this and switching off, so the feeder meets the new settings just
  // when it wants to restore. They win, and the old backup is dropped.
  sendTo('Kick', 'mine');
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect([sendsTo().key, relay.obsBackup]).toEqual(['mine', null]);
});

test('a server of the streamer’s own on this PC is kept, that of a practice copy isn’t', async () => {
  const { feeder, inForce, sendsTo, state } = openObs();
  const sendAt = (port: number) => {
    const streamServiceSettings = { server: `rtmp://127.0.0.1:${port}/live`, key: 'k' };
    state.service = { streamServiceType: 'rtmp_custom', streamServiceSettings };
  };
  // Port 1935 belongs to a server of the streamer and is worth keeping. Port 14670 stands in
  // `otherServers`, so pointing away from it must not replace what was kept for 1935.
  sendAt(1935);
  await feeder.settingsSaved();
  sendAt(14_670);
  await feeder.catchUp();
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect(sendsTo()).toMatchObject({ server: 'rtmp://127.0.0.1:1935/live', key: 'k' });
});

test('a copy from before there was one for each profile goes back too', async () => {
  const { feeder, relay, sendsTo, inForce } = openObs();
  await feeder.settingsSaved();
  const settings = { streamServiceType: 'rtmp_common', streamServiceSettings: { key: 'old' }, savedAt: 1 };
  // The older form is a single service without a list of profiles, so it has to be recognised by
  // its shape.
  relay.obsBackup = settings;
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect(sendsTo().key).toBe('old');
});

test('the plugin sends a copy beside a stream to Twitch alone', async () => {
  const { feeder, sendTo } = openObs({ obsMode: 'plugin' });
  await feeder.catchUp();
  expect(feeder.mode()).toBe('plugin');
  sendTo('YouTube - RTMPS', 'k');
  await feeder.catchUp();
  // The wish is still `plugin`, but without a stream to Twitch the mode in effect falls back to
  // `manual`.
  expect(feeder.mode()).toBe('manual');
});

test('the platforms that OBS streams to past the relay are told', async () => {
  const { feeder, sendTo, inForce } = openObs({ obsMode: 'plugin' });
  // The wish for the plugin leaves OBS sending to the platform itself, so that platform is listed.
  // In `main` mode nothing goes past the relay, and the list is empty.
  expect(feeder.direct()).toEqual(['twitch']);
  sendTo('YouTube - RTMPS', 'k');
  await feeder.catchUp();
  expect(feeder.direct()).toEqual(['youtube']);
  inForce.obsMode = 'main';
  await feeder.settingsSaved();
  expect(feeder.direct()).toEqual([]);
});

// A known service name decides before the address does. Otherwise the host has to fit:
// `nottwitch.tv` merely ends like Twitch's, an address without a scheme isn't read as one, and two
// hosts of one domain can belong to different platforms. Nothing set at all gives `null`, not
// `custom`.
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
  // Kick's host is known from the streamer's own destination. That one has no path, while the
  // address in OBS ends in `/app`, so the two can't be compared as whole strings.
  const kick = { platform: 'kick', server: 'rtmps://fa723fc1b171.global-contribute.live-video.net' };
  expect(platformOfTarget({ service, server }, [kick as RelayDestination])).toBe(expected);
});

test('what a relay that is off no longer waits for isn’t shown any more', async () => {
  const { state, feeder, inForce } = openObs();
  state.stream.active = true;
  await feeder.settingsSaved();
  expect(feeder.note()).toContain('It will be switched to the relay');
  inForce.enabled = false;
  await feeder.settingsSaved();
  expect(feeder.note()).toBe('');
});

test('OBS follows what was asked for last, and no other save touches it', async () => {
  const { feeder, inForce, sendsTo, sendTo, state } = openObs();
  const change = (obsMode: string) => {
    inForce.obsMode = obsMode;
    return feeder.settingsSaved();
  };
  await feeder.settingsSaved();
  // Putting OBS back by hand counts as the latest wish. The save and the look that follow bring no
  // new one, so they must not point OBS here again, although the relay is still on.
  await feeder.restoreNow();
  await feeder.settingsSaved();
  await feeder.catchUp();
  expect(sendsTo().service).toBe('Twitch');

  await feeder.pointNow();
  // The plugin needs an OBS that sends to Twitch itself.
  state.stream.active = true;
  await change('plugin');
  // The mode is the new one already, while OBS is still pointed here because it is live. The note
  // announces the way back for when the stream ends.
  expect([feeder.mode(), feeder.isPointed()]).toEqual(['plugin', true]);
  expect([feeder.note(), feeder.isStuck()]).toEqual([
    expect.stringMatching(/^OBS is live. Its stream settings go back/),
    false,
  ]);
  state.stream.active = false;
  await feeder.catchUp();
  expect(sendsTo().service).toBe('Twitch');

  await change('main');
  await change('manual');
  await feeder.catchUp();
  // Manual mode leaves OBS as it is, also where it points at the relay.
  expect(feeder.isPointed()).toBe(true);
  await change('main');
  sendTo('Kick', 'mine');
  // Nothing about the relay has changed with this save, so the streamer's pick stays. A `catchUp`
  // would have pointed OBS here again.
  await feeder.settingsSaved();
  expect(sendsTo().key).toBe('mine');
});

test('OBS that was put back stays so when the app is opened anew', async () => {
  const before = openObs();
  await before.feeder.settingsSaved();
  await before.feeder.restoreNow();
  // A feeder without any memory of the last run, on the same folder and settings. The wish to
  // leave OBS alone must have been stored, or the next start would undo it.
  const { feeder, sendsTo } = openObs({ before });
  await feeder.settingsSaved();
  await feeder.catchUp();
  expect(sendsTo().service).toBe('Twitch');
});

test('OBS keeps its settings until the relay can take its stream', async () => {
  const { feeder, link, sendsTo } = openObs();
  link.canRun = false;
  await feeder.catchUp();
  // Pointing OBS at a relay that can't run would leave the streamer without a stream, so it waits
  // and says why.
  expect([sendsTo().service, feeder.note()]).toEqual([
    'Twitch',
    expect.stringMatching(/^Sendaro can't take/),
  ]);
  link.canRun = true;
  await feeder.settingsSaved();
  expect(feeder.isPointed()).toBe(true);
});

test('an OBS on another PC stays as it is, and what was kept waits for the one here', async () => {
  const { state, feeder, inForce, link, sendsTo, sendTo, relay } = openObs();
  await feeder.settingsSaved();
  // The pointed settings, kept to be shown by the OBS on the other PC further down.
  const here = state.service;

  link.elsewhere = '192.168.1.20:4455';
  sendTo('Twitch', 'theirs');
  await expect(feeder.pointNow()).rejects.toThrow('Your OBS is on another PC');
  inForce.enabled = false;
  await feeder.settingsSaved();
  // That PC's key stays untouched. The backup has to outlast this, as it belongs to the OBS on
  // this one.
  expect([sendsTo().key, relay.obsBackup]).toEqual(['theirs', expect.anything()]);
  // This address leads to a program of that PC.
  state.service = here;
  await feeder.catchUp();
  expect([state.service, feeder.isPointed()]).toEqual([here, false]);

  link.elsewhere = '';
  await feeder.catchUp();
  expect([sendsTo().key, relay.obsBackup]).toEqual(['SECRET-stream-key', null]);
});

const MOVES = ['on', 'off', 'live', 'end', 'other profile', 'OBS anew', 'app anew', 'own key'] as const;

test('whatever happens in whatever order, OBS sends where it shall, and no stream key is lost', async () => {
  // Up to twelve moves in a row, checked after each one. When a row fails, fast-check looks for a
  // shorter one that fails as well.
  const evenings = fc.asyncProperty(fc.array(fc.constantFrom(...MOVES), { maxLength: 12 }), async moves => {
    let obs = openObs({ enabled: false });
    const { state } = obs;
    // What the streamer would expect to find in each profile. It is updated with each own key
    // below and is the measure for both checks at the end of a round.
    const keys = new Map([
      ['Untitled', 'SECRET-stream-key'],
      ['Second', 'second-key'],
    ]);
    const { profile } = createObsState();
    const service = {
      streamServiceType: 'rtmp_custom',
      streamServiceSettings: { server: 'rtmp://a.test/live', key: 'second-key' },
    };
    state.otherProfiles.set('Second', { profile, service });

    for (const [at, move] of moves.entries()) {
      const { active } = state.stream;
      // It may be in the middle of what was wished before.
      const underWay = obs.feeder.catchUp();
      // The wish changes while `underWay` is still at work, so old and new overlap in each round.
      if (move === 'on' || move === 'off') obs.inForce.enabled = move === 'on';
      if (move === 'live' || move === 'end') state.stream.active = move === 'live';
      // Profiles and keys are changed only where OBS wasn't live before this move. With two
      // profiles, the first of the others is the one that isn't open, so this goes back and forth.
      if (move === 'other profile' && !active) obs.openProfile([...state.otherProfiles.keys()][0]!);
      if (move === 'app anew') {
        const { folder, relay, inForce } = obs;
        // OBS and the backup live on, and the wish is carried over. The earlier feeder may still
        // be busy with its `catchUp` on the same state.
        obs = openObs({ before: { folder, relay, state }, enabled: inForce.enabled });
      }
      if (move === 'own key' && !active) {
        // The position in the row makes the key unique, so an old key that comes back can't pass
        // for the new one.
        keys.set(state.profileName, `key-${at}`);
        obs.sendTo('Kick', `key-${at}`);
      }
      if (move.endsWith('anew') || move === 'other profile') obs.feeder.noteOpened();
      await Promise.all([underWay, obs.feeder.settingsSaved()]);
      // After `on` and `off` the save alone has to do the work. The other moves happen in OBS or
      // to the app, and get one more look.
      if (move !== 'on' && move !== 'off') await obs.feeder.catchUp();

      // A key may lie in OBS, in another profile or in the backup, but it has to be somewhere
      // after each single move, also in mid-stream.
      const kept = JSON.stringify([state.service, [...state.otherProfiles.values()], obs.relay.obsBackup]);
      for (const key of keys.values()) expect(kept).toContain(key);
      // While OBS is live the switch may be pending, so where it points is checked only once the
      // stream has ended.
      if (state.stream.active) continue;
      expect(obs.feeder.isPointed()).toBe(obs.inForce.enabled);
      if (!obs.inForce.enabled) expect(obs.sendsTo().key).toBe(keys.get(state.profileName));
    }
  });
  await fc.assert(evenings, { numRuns: 200 });
});
