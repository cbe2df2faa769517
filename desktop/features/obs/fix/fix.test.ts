/*
 * Runs createObsFix against a simulated OBS for what goes over the link, and against a real
 * temporary folder for the encoder's file. Each test opens both with open, hands in a status built
 * by found, and then reads the result back from the state or the file. The folder is made anew for
 * each test, so no file carries over.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ObsCheckItem } from '#shared/contract/obsCheck.ts';
import { t } from '../../../../src/i18n/node.ts';
import { obsRequests } from '../../../../test/services/obs/requests.ts';
import { createObsState } from '../../../../test/services/obs/state.ts';
import { createObsFix } from './index.ts';

let profilesRoot: string;
const profile = () => join(profilesRoot, 'My_Profile');
const encoderFile = () => join(profile(), 'streamEncoder.json');

beforeEach(() => {
  // apply logs its changes and failures, which would clutter the test output.
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  profilesRoot = mkdtempSync(join(tmpdir(), 'profiles-'));
  mkdirSync(profile());
  // The folder is called My_Profile, but the profile's name inside is Untitled. The byte order
  // mark, the spaces around the name and the second Name under Output are part of what a reader of
  // this file has to cope with.
  writeFileSync(
    join(profile(), 'basic.ini'),
    '\uFEFF[General]\r\nName= Untitled \r\n[Output]\r\nName=no\r\n',
  );
});
afterEach(() => rmSync(profilesRoot, { recursive: true }));

function open(mode: 'Simple' | 'Advanced', elsewhere = '') {
  const state = createObsState();
  state.profile.set('Output/Mode', mode);
  const answers = obsRequests(state, () => {});
  // Being async, it turns an answer that throws into a rejected promise, as a caller of the link
  // would see it.
  const request = async (type: string, data = {}) => answers[type]!(data as never) as never;
  const fix = createObsFix({
    obs: {
      isConnected: () => true,
      elsewhere: () => elsewhere,
      request,
      // With this answer the plugin doesn't count as sending; otherwise bitrate and keyint would
      // be refused.
      vendorRequest: async () => ({ output: { enabled: false } }),
    },
    profilesRoot,
    t,
  });
  return { state, fix };
}
/** A status whose check found this. */
const found = (id: ObsCheckItem['id'], fix?: object, more = {}) => {
  // The level has to differ from ok, or can would not offer the item. Without a fix, the empty
  // detail makes it one that can't be mended.
  const items = [{ id, level: 'warn', title: '', detail: '', fix }] as ObsCheckItem[];
  return { obsCheck: { feeds: { main: { items, summary: '' } } } as never, ...more };
};

test('the Advanced mode’s encoder gets its bitrate, and keeps the rest', async () => {
  const { fix } = open('Advanced');
  writeFileSync(encoderFile(), '{"rate_control":"CQP","preset":"p5"}');
  expect(await fix.apply('bitrate', found('bitrate', { bitrate: 6000 }))).toBe(
    'Bitrate set to 6,000 kbps. It takes effect the next time you press Start Streaming in OBS.',
  );
  // The second change builds on the file that the first one wrote, so the expected result holds
  // both.
  await fix.apply('keyint', found('keyint', { keyint: 2 }));
  expect(JSON.parse(readFileSync(encoderFile(), 'utf8'))).toEqual({
    rate_control: 'CBR',
    preset: 'p5',
    bitrate: 6000,
    keyint_sec: 2,
  });
  // The preset is in each version of the file, so this holds whichever of them was copied.
  expect(readFileSync(`${encoderFile()}.bak`, 'utf8')).toContain('p5');
});

test('an encoder file that can’t be read is left alone', async () => {
  const { fix } = open('Advanced');
  // Cut off in the middle, so it is no valid JSON. The change must fail before anything is
  // written.
  writeFileSync(encoderFile(), '{"preset":');
  await expect(fix.apply('keyint', found('keyint', { keyint: 2 }))).rejects.toThrow(
    "OBS didn't take the change",
  );
  expect(readFileSync(encoderFile(), 'utf8')).toBe('{"preset":');
});

test('the Simple mode and the sound are changed over the link', async () => {
  const { fix, state } = open('Simple');
  await fix.apply('bitrate', found('bitrate', { bitrate: 8000 }));
  expect(state.profile.get('SimpleOutput/VBitrate')).toBe('8000');
  state.profile.set('Audio/SampleRate', '44100').set('Audio/ChannelSetup', 'Mono');
  // Both values differ, so one sentence names both. The channels in the fix aren't read; it only
  // has to be there.
  expect(await fix.apply('audio', found('audio', { channels: 2 }))).toMatch(/^Sound set to stereo, 48 kHz\./);
  expect(state.profile.get('Audio/ChannelSetup')).toBe('Stereo');
  await expect(fix.apply('keyint', found('keyint', { keyint: 2 }))).rejects.toThrow(
    'has no keyframe setting',
  );
  expect(await fix.apply('fps', found('fps', { fps: 30 }))).toBe('Frame rate set to 30 fps.');
});

test('nothing changes during a stream, unless a test holds it back', async () => {
  const { fix, state } = open('Simple');
  state.stream.active = true;
  const wanted = found('bitrate', { bitrate: 6000 });
  await expect(fix.apply('bitrate', wanted)).rejects.toThrow("You're live, so nothing in OBS was changed.");
  // The same wish passes now, although OBS still streams: the hold outweighs it.
  await fix.apply('bitrate', { ...wanted, testHold: true });

  expect(fix.can(wanted)).toEqual([]);
  // apply has forgotten its look, so the first calls answer with an empty list while a new look
  // runs. Polling waits for that one.
  await expect.poll(() => fix.can({ ...wanted, testHold: true })).toEqual(['bitrate']);
  // Nothing that the app could do brings H.264 or a missing sound.
  expect(fix.can({ ...found('codec'), testHold: true })).toEqual([]);
  // No item has a fix here, so the detail decides, and an empty one names no ceiling.
  expect(fix.can({ ...found('audio'), testHold: true })).toEqual([]);
  state.stream.active = false;
  // A live destination is enough, whatever OBS says of its own stream.
  expect(fix.can({ ...wanted, destinations: [{ state: 'live' }] as never })).toEqual([]);
});

test('of an OBS on another PC, the files of this one aren’t touched', async () => {
  const { fix, state } = open('Advanced', '192.168.1.20:4455');
  writeFileSync(encoderFile(), '{"bitrate":9000}');
  await expect(fix.apply('bitrate', found('bitrate', { bitrate: 6000 }))).rejects.toThrow('Change it in OBS');
  expect(readFileSync(encoderFile(), 'utf8')).toBe('{"bitrate":9000}');
  fix.can({});
  // Without items, all that is possible is offered. In the Advanced mode, bitrate and keyint need
  // a profile folder on this PC, so they drop out.
  await expect.poll(() => fix.can({})).toEqual(['fps', 'audio']);
  // The Simple mode's bitrate goes over the link, which works for another PC too.
  state.profile.set('Output/Mode', 'Simple');
  expect(await fix.apply('bitrate', found('bitrate', { bitrate: 6000 }))).toContain('6,000');
});
