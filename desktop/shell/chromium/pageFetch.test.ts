/*
 * Checks with a faked browser session that pageFetch rejects on abort although its page hasn't
 * opened yet, and still closes that page afterwards.
 */
import { expect, test } from 'vitest';
import { pageFetch } from './pageFetch.ts';

test('a request keeps its time limit while the browser is too busy to open a page, which is closed later', async () => {
  // Held open by hand, so the abort surely comes before the page exists.
  const opened = Promise.withResolvers<{ targetId: string }>();
  const asked: string[] = [];
  const session = {
    async send(method: string) {
      asked.push(method);
      return method === 'Target.createTarget' ? opened.promise : { sessionId: 'page' };
    },
    on() {},
    off() {},
  };
  const limit = new AbortController();
  const identity = { userAgent: '' };
  const answer = pageFetch({ session } as never, 'https://kick.test/', { signal: limit.signal }, identity);
  limit.abort(new Error('too late'));
  await expect(answer).rejects.toThrow('too late');
  opened.resolve({ targetId: 'page' });
  // Polled, because the closing runs after the answer has already been rejected.
  await expect.poll(() => asked.at(-1)).toBe('Target.closeTarget');
});
