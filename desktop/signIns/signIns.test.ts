/*
 * Drives the one-time sign-in states with a clock that the test moves by hand, and the token
 * watcher with a record that is edited between the question and the late answer.
 */
import { expect, test } from 'vitest';
import { createPendingSignIns, PENDING_TTL_MS, watchTokens } from './index.ts';

test('a browser that comes back counts once, in time, and only with the newest state of its flow', () => {
  let now = 0;
  const pending = createPendingSignIns(() => now);
  const first = pending.issue('user');
  const second = pending.issue('user');
  const bot = pending.issue('bot', { verifier: 'v' });

  expect(pending.consume('user', first)).toBeNull();
  expect(pending.consume('user', undefined)).toBeNull();
  expect(pending.consume('user', second)).toMatchObject({ state: second });
  expect(pending.consume('user', second)).toBeNull();

  // An age of exactly PENDING_TTL_MS still counts, since only a greater one is old; the extra
  // millisecond further down tips it over.
  now = PENDING_TTL_MS;
  expect(pending.consume('bot', bot)).toMatchObject({ verifier: 'v' });
  const late = pending.issue('bot');
  now += PENDING_TTL_MS + 1;
  expect(pending.consume('bot', late)).toBeNull();
  pending.stop();
});

test('a late answer learns that the sign-in is no longer the one it was asked for', () => {
  const record = { tokens: { access_token: 'a', refresh_token: 'r' } as { access_token: string } | null };
  const same = watchTokens(() => record);
  // A copy with equal values passes as the same sign-in: the contents are compared, not the
  // object.
  record.tokens = { ...record.tokens! };
  expect(same()).toBe(true);
  record.tokens = null;
  expect(same()).toBe(false);
});
