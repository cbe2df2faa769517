/*
 * Checks the two steps behind the text under the message box: sortTargets sorts connection rows
 * into groups, and sendStatus words them for the streamer. Rows come from a helper whose defaults
 * describe an open chat without trouble, so each test names only what differs. The expected
 * sentences are compared in full, so a change of wording or of order breaks them.
 */
import { expect, test } from 'vitest';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { HomeConnectionRow } from '../connectionRows.ts';
import { sendStatus, sortTargets } from './targets.ts';

const row = (key: PlatformId, fields: Partial<HomeConnectionRow> = {}): HomeConnectionRow => ({
  key,
  label: platformLabel(key),
  ready: true,
  on: true,
  live: true,
  onAir: true,
  trails: false,
  kind: '',
  state: '',
  detail: '',
  rejected: false,
  denied: false,
  name: '',
  ...fields,
});
const [twitch, youtube, kick] = [row('twitch'), row('youtube'), row('kick')];
/**
 * No select means that the full "Sends to" sentence is built. Tests that need a typed line, chosen
 * chats or a result override these.
 */
const facts = { line: '', chosen: [], sent: null, hasSelect: false, hasChat: true };

test('a line goes where an app may post, and the rest is named', () => {
  // One row for each group: Twitch is open, YouTube is set up but not live yet and so comes later,
  // TikTok is open but takes no lines, and Kick lacks its sign-in.
  const rows = [twitch, row('youtube', { live: false }), row('tiktok'), kick];
  const targets = sortTargets(rows, { isKickSignedIn: false });
  expect(targets).toMatchObject({ sendTargets: [twitch], readOnly: [kick], isTiktokLive: true });
  expect(targets.later).toHaveLength(1);
  expect(sendStatus({ ...facts, targets }).text).toBe(
    'Sends to Twitch. To post in Kick chat from here, sign in to Kick under Platforms at the top.',
  );
});

test('a sign-in that lacks something still writes, and one that has run out is skipped', () => {
  // Both rows are live. Only expired and writing take a chat out of the open ones, so permission
  // leaves Twitch sendable while Kick moves to skipped.
  const rows = [row('twitch', { kind: 'permission' }), row('kick', { kind: 'writing' })];
  const targets = sortTargets(rows, { isKickSignedIn: true });
  expect(sendStatus({ ...facts, targets }).text).toBe('Sends to Twitch. Kick is skipped until reconnected.');
});

test('what one chat refused is told beside what the others took', () => {
  const targets = sortTargets([twitch, kick], { isKickSignedIn: true });
  const sent = { to: [twitch], failed: [{ row: kick, error: 'slow mode' }], cut: [] };
  expect(sendStatus({ ...facts, targets, sent })).toEqual({
    text: 'Sent to Twitch. Kick did not send (slow mode).',
    isWarning: true,
  });
});

test('what a chat has no room for, and what does nothing there, is told before it is sent', () => {
  const targets = sortTargets([twitch, youtube], { isKickSignedIn: true });
  // With hasSelect the "Sends to" sentence is left out, so a line that holds no surprise gives an
  // empty text.
  const status = (line: string, chosen = [twitch, youtube]) =>
    sendStatus({ ...facts, targets, line, chosen, hasSelect: true });
  const isCut = 'YouTube shows only the first 200 letters.';
  expect(status('x'.repeat(201))).toEqual({ text: isCut, isWarning: true });
  // The limit itself still fits, since cutIn asks for more than longestLine: 200 letters pass and
  // 201 do not.
  expect(status('x'.repeat(200)).text).toBe('');
  expect(status('x'.repeat(201), [twitch]).text).toBe('');
  // YouTube stands in both to and cut. sentText takes it out of the "Sent to" names and gives it a
  // sentence of its own.
  const sent = { to: [twitch, youtube], failed: [], cut: [youtube] };
  expect(sendStatus({ ...facts, targets, sent }).text).toBe(`Sent to Twitch. ${isCut}`);

  const isCommand = (line: string) => status(line).text.includes('does nothing from here');
  expect(['/raid LunaPlays', '/Timeout troll 60', '/clear'].map(isCommand)).toEqual([true, true, true]);
  // The command has to open the line and match as a whole word, so /raids and a /raid in
  // mid-sentence stay plain chat. /me is no such command either.
  expect(['/r/gaming', '/raids', '/me waves', 'we /raid now', '/'].map(isCommand)).toEqual(
    Array(5).fill(false),
  );
});

test('who can write nowhere reads of their own platforms only', () => {
  const text = (...rows: HomeConnectionRow[]) =>
    sendStatus({ ...facts, targets: sortTargets(rows, { isKickSignedIn: true }) }).text;
  const isMute = "TikTok doesn't let apps post in chat.";
  // A live TikTok lands in mute and one that isn't live in later. nowhereText reads both groups,
  // so the answer is the same.
  expect([true, false].map(live => text(row('tiktok', { live })))).toEqual([isMute, isMute]);
  expect(text(row('tiktok'), row('instagram', { live: false }))).toBe(
    "TikTok and Instagram don't let apps post in chat.",
  );
  // A sendable chat that opens later wins over naming those that take no lines. With no rows at
  // all, the sendable platforms are listed instead.
  expect(text(row('tiktok'), row('youtube', { live: false }))).toBe('Sending from here works on YouTube.');
  expect(text()).toBe('Sending from here works on Twitch, YouTube and Kick.');
});
