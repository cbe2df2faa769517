/*
 * Tests how the guide remembers what the streamer streams with, and what it then makes of earlier
 * checks, reports and the plugin's state. The tests pass made-up statuses to the functions, over a
 * localStorage that lives in a fresh Map for each test. Within a test the order of calls counts,
 * because rememberSource leaves its note for the next one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { isAppConnected, isFed, keptCheck, rememberSource } from './knownSource.ts';

const OFF = { online: false };
/**
 * A cloud relay with OBS that has received nothing, until the given fields override that. The cast
 * to never lets this partial object pass for whichever status type a function asks for.
 */
const status = (fields: object) =>
  ({
    where: 'cloud',
    ingestSource: 'obs',
    ingestApp: 'obs',
    obsCheck: null,
    lastObsCheck: null,
    lastReport: null,
    feeds: { main: OFF, vertical: OFF },
    ...fields,
  }) as never;

beforeEach(() => {
  const kept = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (name: string) => kept.get(name) ?? null,
    setItem: (name: string, text: string) => kept.set(name, text),
  });
  return () => vi.unstubAllGlobals();
});

test('what one program sent says nothing of the next, and a video says nothing at all', () => {
  const tested = { lastObsCheck: { at: Date.now() - 1000 } };
  const connected = (fields: object) => {
    const told = status(fields);
    const before = isAppConnected(told);
    rememberSource(told);
    return [before, isAppConnected(told)];
  };
  expect(connected({})).toEqual([false, false]);
  expect(connected(tested)).toEqual([true, true]);
  expect(connected({ ...tested, ingestSource: 'video' })).toEqual([true, true]);
  // The phone is new here. Before it is remembered no time is late enough, and afterwards its
  // start is the present, so a check from a second ago fails both times.
  expect(connected({ ...tested, ingestSource: 'phone' })).toEqual([false, false]);
  expect(connected({ ingestSource: 'phone', lastObsCheck: { at: Date.now() + 1000 } })).toEqual([true, true]);
  const video = { ingestSource: 'video', feeds: { main: { online: true }, vertical: OFF } };
  expect(connected({ ...video, lastReport: { source: 'video', startedAt: Date.now() } })).toEqual([
    ...[false, false],
  ]);
  // The phone still counts as known after the video, which neither took its place nor moved its
  // start.
  expect(connected({ ingestSource: 'phone', lastObsCheck: { at: Date.now() + 1000 } })).toEqual([true, true]);
});

test('a test counts until something else streams', () => {
  const lastObsCheck = { at: Date.now() - 1000 };
  const kept = (fields: object) => {
    const told = status({ lastObsCheck, ...fields });
    rememberSource(told);
    return keptCheck(told);
  };
  // OBS is the first source and is kept with 0 as its start, so the check counts. Then meld is
  // kept with the present time, and a check from 1000 ms earlier is too old for it.
  expect([kept({}), kept({ ingestApp: 'meld' })]).toEqual([lastObsCheck, null]);
});

test('a plugin in OBS sends the stream of its own account, and no other program’s', () => {
  const plugin = { installed: true, signedIn: true, sameAccount: true };
  // For a relay in the cloud the sign-in decides and obsMode is not looked at, so "manual" doesn't
  // hinder the first case.
  const fed = (fields: object, obsPlugin: object = {}) =>
    isFed(status({ obsPlugin: { ...plugin, ...obsPlugin }, obsMode: 'manual', ...fields }));
  expect([fed({}), fed({}, { signedIn: false }), fed({}, { sameAccount: false })]).toEqual([
    true,
    false,
    false,
  ]);
  const phone = { ingestSource: 'phone' };
  expect([
    fed({ ingestApp: 'meld' }),
    fed(phone),
    fed({ ...phone, moblinRemote: { connected: true } }),
  ]).toEqual([false, false, true]);
});
