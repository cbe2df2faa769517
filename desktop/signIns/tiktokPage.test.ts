/*
 * Takes one streamer through the page sign-in's reports, with settings held in memory and a set of
 * the notice keys that are open. Each step changes either the recorded sign-in or the page's
 * state, and the set shows which notices were raised or withdrawn.
 */
import { expect, it } from 'vitest';
import type { TikTokPageReport } from '#shared/contract/tiktok.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import type { NoticeRequest } from '../notices/index.ts';
import { createTiktokPageSignIn } from './tiktokPage.ts';

it('follows TikTok’s signed-in page, for those who ever signed in', () => {
  // Cloned because updateConnections writes into it, which would otherwise change the shared
  // defaults.
  const connections = structuredClone(DEFAULTS.connections);
  const open = new Set<string | undefined>();
  const page = {
    state: 'signed_out',
    signedIn: false,
    running: false,
    reloads: 0,
    frames: 0,
  } as TikTokPageReport;
  const { notePrimary, onState } = createTiktokPageSignIn({
    store: {
      connections,
      updateConnections: ({ tiktok }) => void Object.assign(connections.tiktok, tiktok),
    },
    page: { notePrimary() {}, getStatus: () => page },
    notifications: {
      add({ dedupKey }: NoticeRequest) {
        open.add(dedupKey);
        return null;
      },
      resolveByKey(key) {
        open.delete(key);
        return null;
      },
    },
    broadcast() {},
    t: text => text,
  });
  notePrimary({ platform: 'tiktok', state: 'connected' });
  expect(open.size).toBe(0);
  onState({ ...page, state: 'waiting', signedIn: true });
  expect(connections.tiktok.pageSignedInOnce).toBe(true);
  // getStatus still answers signed_out, whatever onState was given, so the recorded sign-in now
  // makes this raise the first notice.
  notePrimary({ platform: 'tiktok', state: 'connected' });
  // Two reloads without a frame are just enough for the stalled notice.
  onState({ ...page, state: 'loading', running: true, reloads: 2 });
  expect([...open]).toEqual(['auth_fail:tiktok_page', 'tiktok_page_stalled']);
  onState({ ...page, state: 'capturing', signedIn: true, running: true, frames: 5 });
  expect(open.size).toBe(0);
});
