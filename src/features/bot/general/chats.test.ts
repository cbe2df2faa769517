/*
 * Checks how chatsOf turns settings, platform views and the moderator answer into chat states. The
 * cases build their views from the built-in ones and vary who is signed in and which platforms are
 * in use.
 */
import { expect, test } from 'vitest';
import type { TwitchBotModStatus } from '#shared/contract/bot.ts';
import { builtInViews, type PlatformView } from '#shared/platforms/platformViews.ts';
import { t } from '../../../i18n/index.ts';
import { chatsOf } from './chats.ts';

const runtime = { enabled: true, connected: true, authed: true };
/**
 * Gives every platform a runtime, which is what separates a known state from "unchecked".
 */
const answered = (authed: readonly string[]): PlatformView[] =>
  builtInViews(t).map(view => {
    // A sign-in alone is not enough: a platform that doesn't support sending stays unavailable
    // even when listed.
    const available = authed.includes(view.id) && view.capabilities.canSend.supported;
    const canSend = { ...view.capabilities.canSend, available, reason: available ? '' : 'Sign in' };
    return { ...view, runtime, capabilities: { ...view.capabilities, canSend } };
  });
/**
 * Only an isMod of exactly false leads to "mod". The row that overrides it with null stands for an
 * unknown answer and expects "ok".
 */
const noMod: TwitchBotModStatus = { signedIn: true, needed: true, isMod: false };

test.each<[string, readonly PlatformView[], TwitchBotModStatus | null, string]>([
  ['nothing is known yet', builtInViews(t), null, 'unchecked'],
  ['nobody is signed in', answered([]), null, 'signin'],
  ['the streamer is signed in', answered(['twitch']), { ...noMod, isMod: null }, 'ok'],
  ['the shared bot is no moderator', answered(['twitch']), noMod, 'mod'],
])('while %s', (_, views, mod, state) => {
  const chats = chatsOf({ twitch: true, kick: false }, views, mod);
  // The order is part of the check, and the lines below rely on it to find Twitch first and TikTok
  // second.
  expect(chats.map(({ id }) => id)).toEqual(['twitch', 'tiktok', 'kick', 'youtube', 'rumble']);
  expect(chats[0]).toMatchObject({ on: true, state });
  expect(chats[1]).toMatchObject({ on: false, state: 'readonly' });
  expect(chats[1]?.reason).toBeTruthy();
});

test('a platform that the streamer does not use is missed only where the bot has no other', () => {
  // Twitch and YouTube are in use, but only Twitch is signed in.
  const views = answered(['twitch']).map(view => ({
    ...view,
    runtime: { ...runtime, enabled: view.id === 'twitch' || view.id === 'youtube' },
  }));
  const statesOf = (platforms: Record<string, boolean>) =>
    chatsOf(platforms, views, null)
      .filter(({ state }) => state !== 'readonly')
      .map(({ id, state }) => `${id} ${state}`);
  // Twitch is used and switched on, so the bot has a place to answer and the unused Kick is not
  // missed. YouTube is in use, so its sign-in is still asked for.
  expect(statesOf({ twitch: true, kick: true })).toEqual(['twitch ok', 'kick unused', 'youtube signin']);
  // With Twitch off, no used chat is switched on, so Kick is missed after all.
  expect(statesOf({ twitch: false, kick: true })).toEqual(['twitch ok', 'kick signin', 'youtube signin']);
});

// A used TikTok counts as a place although the bot can't write there, so all three others are
// "unused". With an empty name no platform is in use, and each of them asks for a sign-in.
test.each([
  ['kick', ['twitch unused', 'kick signin', 'youtube unused']],
  ['tiktok', ['twitch unused', 'kick unused', 'youtube unused']],
  ['', ['twitch signin', 'kick signin', 'youtube signin']],
])('with only "%s" read, nobody is asked to sign in elsewhere', (used, states) => {
  const views = answered([]).map(view => ({ ...view, runtime: { ...runtime, enabled: view.id === used } }));
  const chats = chatsOf({ twitch: true, kick: true, youtube: true }, views, null);
  expect(chats.filter(({ state }) => state !== 'readonly').map(({ id, state }) => `${id} ${state}`)).toEqual(
    states,
  );
});
