/*
 * Checks how settings saved in the cloud are shown at once, then confirmed or taken back. Each
 * test builds its own relay, gives it a status by hand and replaces `fetch`.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createRelay } from './relay.ts';

afterEach(() => vi.unstubAllGlobals());

test('of two quick changes in the cloud, the answer to the first turns nothing of the second back', async () => {
  // Holds the way to answer each request, so the test decides when each one ends.
  const answers: ((settings: object) => void)[] = [];
  const request = () =>
    new Promise(resolve =>
      answers.push(settings => resolve(Response.json({ ok: true, status: { settings } }))),
    );
  vi.stubGlobal('fetch', request);
  const relay = createRelay({ isCloud: true, onSignedOut() {} });
  const settings = () => relay.status.now().value?.settings;
  relay.status.set({ settings: { youtubePrivacy: 'public' } } as never);

  const first = relay.saveInCloud({ youtubePrivacy: 'unlisted' });
  const second = relay.saveInCloud({ youtubePrivacy: 'private' });
  // One save is still open, so this answer's status is not taken over.
  answers[0]?.({ youtubePrivacy: 'unlisted' });
  expect(await first).toBe(true);
  expect(settings()).toEqual({ youtubePrivacy: 'private' });
  // Nothing is open after this one, so its whole answer counts, including a field that no patch
  // had.
  answers[1]?.({ youtubePrivacy: 'private', protectionHoldMin: 9 });
  await second;
  expect(settings()).toEqual({ youtubePrivacy: 'private', protectionHoldMin: 9 });
});

test('a change that never reached the cloud is shown by nobody, and the one before it stays', async () => {
  const relay = createRelay({ isCloud: true, onSignedOut() {} });
  relay.status.set({ settings: { enabled: false } } as never);
  vi.stubGlobal('fetch', async () => Response.json({ ok: true, status: { settings: { enabled: true } } }));
  const first = relay.saveInCloud({ enabled: true });
  vi.stubGlobal('fetch', async () => Response.json({ error: 'offline' }, { status: 502 }));
  // The array waits for the first save before it starts the second, so the refusal goes back to
  // `enabled: true`.
  expect([await first, await relay.saveInCloud({ enabled: false })]).toEqual([true, false]);
  expect(relay.status.now().value?.settings).toEqual({ enabled: true });
});
