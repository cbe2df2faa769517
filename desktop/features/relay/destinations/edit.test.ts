/*
 * Checks how one patch changes a list of saved destinations: when it edits, when it adds, and when
 * it is refused. Lists are built through sanitize and handed to editDestinations with a fixed
 * time. The tests then look at the size of the list and at the one entry that the returned id
 * points to.
 */
import { expect, test } from 'vitest';
import { publicView, type RelayDestination, sanitize } from '#shared/relay/destinations.ts';
import { editDestinations } from './edit.ts';

const saved = (...list: (Partial<RelayDestination> & { id: string })[]) => sanitize(list);
/**
 * A fixed time tells a key that was just set (5000) from one that kept its earlier time.
 */
const NOW = 5000;
/**
 * The size shows whether the patch was merged into an entry or appended as a new one.
 */
const edited = (list: RelayDestination[], patch: object) => {
  const after = editDestinations(list, patch, NOW);
  return { size: after.list.length, one: after.list.find(({ id }) => id === after.id)! };
};

test('the same account added twice stays one, whatever blanks were pasted with its key', () => {
  const list = saved({ id: 'a', platform: 'twitch', key: 'k', enabled: false });
  const { size, one } = edited(list, { platform: 'twitch', key: ' k\n' });
  // Adding an account again without a word about enabled switches it back on, though it was saved
  // as off.
  expect([size, one.id, one.enabled]).toEqual([1, 'a', true]);
  expect(edited(list, { platform: 'twitch', key: 'k', enabled: false }).one.enabled).toBe(false);
  // Another feed makes it another destination, even with the same platform and key.
  expect(edited(list, { platform: 'twitch', key: 'k', feed: 'vertical' }).size).toBe(2);
});

test('two servers of one’s own may have the same key', () => {
  const list = saved({ id: 'a', platform: 'custom', server: 'rtmp://a.example/app', key: 'live' });
  expect(edited(list, { platform: 'custom', server: 'rtmp://b.example/app', key: 'live' }).size).toBe(2);
  // Servers are compared as serverFor gives them, so the slash at the end makes no second entry.
  expect(edited(list, { platform: 'custom', server: 'rtmp://a.example/app/', key: 'live' }).size).toBe(1);
});

test('a key that is left out stays, and an empty one clears it', () => {
  const list = saved({ id: 'a', platform: 'twitch', key: 'k', keySetAt: 7 });
  expect(edited(list, { id: 'a', name: 'new' }).one).toMatchObject({ name: 'new', key: 'k', keySetAt: 7 });
  // Trimmed, this is the stored key, so the time stays 7 and doesn't become 5000.
  expect(edited(list, { id: 'a', key: 'k ' }).one.keySetAt).toBe(7);
  expect(edited(list, { id: 'a', key: '' }).one).toMatchObject({ key: '', keySetAt: NOW });
});

test('an address that still shows the mask keeps its passphrase', () => {
  const server = 'srt://a.example:9000?passphrase=hush-hush-hush&latency=200';
  const list = saved({ id: 'a', platform: 'srt', server });
  const [shown] = publicView(list);
  expect(JSON.stringify(shown)).not.toContain('hush');
  // Here the whole masked view comes back as the patch, as from a form that was saved untouched.
  expect(edited(list, { ...shown }).one.server).toBe(server);
  const moved = shown!.server.replace('200', '400');
  expect(edited(list, { id: 'a', server: moved }).one.server).toBe(server.replace('200', '400'));
});

test('the feed follows the platform unless it was chosen', () => {
  expect(edited([], { platform: 'tiktok' }).one.feed).toBe('vertical');
  expect(edited([], { platform: 'tiktok', feed: 'main' }).one.feed).toBe('main');
  const list = saved({ id: 'a', platform: 'twitch', key: 'k' });
  expect(edited(list, { id: 'a', platform: 'instagram' }).one.feed).toBe('vertical');
});

test('a refusal says why', () => {
  // Twenty is the limit, so the patch below would be the twenty-first.
  const full = saved(...Array.from({ length: 20 }, (_, index) => ({ id: `d${index}` })));
  expect(() => editDestinations(full, { platform: 'x', key: 'k' })).toThrow("That's the most platforms");
  expect(() => editDestinations([], { id: 'gone' })).toThrow("isn't there any more");
  // A patch that is no object and one that names neither an entry nor a platform end in the same
  // sentence.
  for (const patch of [null, {}, [], ['twitch'], { key: 'k' }]) {
    expect(() => editDestinations([], patch)).toThrow('Nothing to save.');
  }
  const withPassphrase = (length: number) =>
    editDestinations([], { platform: 'srt', server: `srt://a:9?passphrase=${'x'.repeat(length)}&latency=9` });
  for (const length of [1, 9, 80]) expect(() => withPassphrase(length)).toThrow('10 to 79 characters');
  // Length 0 is let through: an empty passphrase counts as none.
  for (const length of [0, 10, 79]) expect(withPassphrase(length).list).toHaveLength(1);
  // An older one can still be switched off.
  const old = saved({ id: 'a', platform: 'srt', server: 'srt://a:9?passphrase=short' });
  // The patch has no server, so the short passphrase that is already saved isn't looked at.
  expect(edited(old, { id: 'a', enabled: false }).one.enabled).toBe(false);
});
