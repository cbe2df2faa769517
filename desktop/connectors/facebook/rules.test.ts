/*
 * Checks the rules that need neither window nor clock: what a pasted target means, which rated
 * video is the live, what a row of the page holds, and when the same words count again. Plain
 * values go in and results are compared directly. Times are passed as numbers, so no timers are
 * faked.
 */
import { expect, test } from 'vitest';
import { siteAt } from '../signedInPage/index.ts';
import type { FacebookRow } from './pageScripts.ts';
import { createRepeats, rowToItem } from './rows.ts';
import { pickLiveVideo } from './search.ts';
import { isLoginUrl, parseTarget } from './target.ts';

const site = siteAt('https://www.facebook.com');

test('understands what streamers paste', () => {
  const page = { kind: 'page', base: 'https://www.facebook.com/Luma.Streams' };
  const error = (words: string) => ({ kind: 'error', error: expect.stringContaining(words) });
  const pasted: [typed: string, target: object][] = [
    ['  ', { kind: 'self' }],
    ['@Luma.Streams', page],
    ['facebook.com/Luma.Streams/about?x=1', page],
    ['https://web.facebook.com/Luma.Streams', page],
    ['a', error("Paste your Page's link")],
    ['luma streams', error("Paste your Page's link")],
    ['m.facebook.com/profile.php?id=123&x=1', { kind: 'profile', id: '123' }],
    ['https://facebook.com/profile.php?id=luma', error('missing its number')],
    ['https://facebook.com/watch?x=1&v=99#t', { kind: 'video', url: 'https://www.facebook.com/watch?v=99' }],
    [
      'https://m.facebook.com/l/videos/great-show/42?x',
      { kind: 'video', url: 'https://www.facebook.com/l/videos/great-show/42' },
    ],
    ['fb.watch/abc/', { kind: 'video', url: 'https://fb.watch/abc/' }],
    ['https://facebook.com/watch/', error('your own Page')],
    ['https://www.facebook.com/share/1AbC/?mibextid=x', error('your own Page')],
    ['https://facebook.com.evil.test/videos/1', error("isn't a Facebook link")],
    ['https://', error("isn't a link")],
  ];
  // The typed text is also the message of the assertion, so a failure names its row.
  for (const [typed, target] of pasted) expect(parseTarget(typed, site), typed).toEqual(target);

  expect(isLoginUrl('https://m.facebook.com/LOGIN.php', site)).toBe(true);
  expect(isLoginUrl('https://facebook.com/luma/login', site)).toBe(false);
  const rated = [
    { address: 'https://evil.test/a/videos/1', score: 140 },
    { address: '/a/videos/2', score: 99 },
    { address: '/a/videos/3', score: 100 },
    { address: '/a/videos/4', score: 100 },
  ];
  // The first address has the best score but another host, so it normalizes to nothing and doesn't
  // raise the bar. The bar starts at 99 and must be exceeded: 99 fails, the first 100 wins, and
  // the second only equals it.
  expect(pickLiveVideo(rated, site)).toBe('https://www.facebook.com/a/videos/3');
});

test('tells comments, Stars and noise apart', () => {
  const read = (fields: Partial<FacebookRow>) =>
    rowToItem({ name: 'Ann', label: '', texts: [], own: '', avatar: '', ...fields });
  // The search starts at the name: "Ann" and "3 m" say nothing, "Ann hello there" does, and loses
  // the name in front.
  expect(read({ texts: ['Top fan', 'Ann', '3 m', 'Ann hello there', 'Like'] })).toEqual({
    kind: 'chat',
    user: 'Ann',
    text: 'hello there',
    stars: 0,
    avatarUrl: null,
  });
  for (const label of ['Comment by Ann Lee 2 minutes ago', 'Reply by Ann Lee just now'])
    expect(read({ name: '', label, texts: ['hi'] })).toMatchObject({ user: 'Ann Lee' });
  expect(read({ texts: ['Ann', '1 d', 'View 3 replies', 'See translation', '·'] })).toBeNull();
  expect(read({ texts: ['x'.repeat(600)] })?.text).toHaveLength(500);

  expect(read({ own: 'sent 250 Stars Like' })).toMatchObject({ kind: 'stars', stars: 250, text: '' });
  // A text that is nothing but an amount counts as Stars. The comma is dropped to give 1000, and
  // the amount is kept out of the message.
  expect(read({ texts: ['Ann', '1,000 stars', 'go on'] })).toMatchObject({ stars: 1000, text: 'go on' });
  expect(read({ texts: ['Ann', 'I give 1,000 stars'] })).toMatchObject({ kind: 'chat', stars: 0 });
});

test('the same words count again after a minute of silence', () => {
  const isRepeat = createRepeats();
  const item = rowToItem({ name: 'Ann', label: '', texts: ['hi'], own: '', avatar: '' })!;
  // A repeat renews the time too: 119,998 is 59,999 after the second sighting, hence still a
  // repeat, while 180,000 comes 60,002 after the third. The infinite load time leaves the page's
  // age out of it.
  expect([0, 59_999, 119_998, 180_000].map(at => isRepeat(item, at, Number.NEGATIVE_INFINITY))).toEqual([
    false,
    true,
    true,
    false,
  ]);
});
