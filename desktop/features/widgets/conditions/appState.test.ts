/*
 * Refreshes the app state by hand, with made-up conditions, and checks which states are broadcast.
 * The test changes `flags` between refreshes, and `frames` collects what pages would get.
 */
import { expect, it } from 'vitest';
import { createAppState } from './appState.ts';

it('tells pages about changed conditions only, and keeps the last answer when judging fails', async () => {
  let flags: Record<string, boolean> = { always: true };
  const frames: unknown[] = [];
  const { refresh, forHello } = createAppState({
    conditions: {
      evaluateAll: async ({ connStatus }) => {
        // Emptying `flags` stands for judging that fails.
        if (!flags.always) throw new Error('no process list');
        return { ...flags, obs: connStatus.obs?.state === 'connected' };
      },
      nameSong: () => false,
      deriveAppVars: ({ nowPlaying }) => ({ nowPlaying }) as never,
      manifest: [] as never,
    },
    broadcast: (_, state) => void frames.push(state),
    judged: () => ({ liveStates: {}, connStatus: { obs: { state: 'idle' } } }),
    named: async () => ({ stream: null, channel: '', viewerCount: 0, nowPlaying: null }),
  });
  await refresh();
  await refresh();
  flags = { ...flags, 'tts-on': true };
  await refresh();
  flags = {};
  await refresh();
  const last = { flags: { always: true, 'tts-on': true, obs: false }, vars: { nowPlaying: null } };
  // Four refreshes give two frames: the second state equals the first, and the fourth refresh
  // fails. The last good state is still what a new page gets.
  expect(frames).toEqual([{ flags: { always: true, obs: false }, vars: { nowPlaying: null } }, last]);
  expect(forHello()).toEqual({ ...last, manifest: [] });
});
