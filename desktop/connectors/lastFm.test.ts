import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type LastFmStandIn, startLastFm } from '../../test/services/lastFm.ts';
import { createLastFm } from './lastFm.ts';

let service: LastFmStandIn;
beforeAll(async () => {
  service = await startLastFm();
});
afterAll(() => service.stop());
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
/**
 * Empties the list while counting it, so each call tells how many requests came since the last.
 */
const asked = () => service.requests.splice(0).length;

test('knows the strong tags of artists, and asks once for each, also for those that nobody knows', async () => {
  const lastFm = createLastFm({ addresses: service.services });
  const artists = ['The Lanterns', 'Nobody', 'the lanterns', 'Iron Vale', 'Odd Choir'];
  const found = { tags: ['indie rock', 'folk', 'death metal', 'metal', 'polka'], isWhole: true };
  expect(await lastFm.getArtistTagsForTrack(artists, ' key ')).toEqual(found);
  expect(await lastFm.getArtistTagsForTrack(artists, 'key')).toEqual(found);
  // Five names are four artists, as case doesn't count. The second look adds no request: even the
  // empty list for Nobody is remembered.
  expect(asked()).toBe(4);
});

test('what could not be read is unknown, not "no tags": the artist is asked about again', async () => {
  const key: string[] = [];
  const lastFm = createLastFm({ addresses: service.services, onKey: refusal => key.push(refusal) });
  expect(await lastFm.getArtistTags('Iron Vale', 'wrong')).toBeNull();
  expect(await lastFm.getArtistTags('Iron Vale', 'unpaid')).toBeNull();
  service.trouble('/2.0/', { status: 500 });
  // A failure gives null inside, which adds no tags but makes isWhole false. Nothing is
  // remembered, so the next call asks again.
  expect(await lastFm.getArtistTagsForTrack(['Iron Vale'], 'key')).toEqual({ tags: [], isWhole: false });
  service.trouble('/2.0/', null);
  expect(await lastFm.getArtistTags('Iron Vale', 'key')).toEqual(['death metal', 'metal']);
  // The status 500 says nothing about the key and leaves no entry; the success adds the empty one.
  expect(key).toEqual(['invalid key', 'This API key needs Last.fm Pro', '']);
});

test('one limit holds for a whole look: whoever is left when it ends is not asked about', async () => {
  const lastFm = createLastFm({ addresses: service.services });
  const limit = new AbortController();
  // Drops what earlier tests have asked, or the count below would be wrong.
  asked();
  service.trouble('/2.0/', { silent: true });
  const tags = lastFm.getArtistTagsForTrack(['Iron Vale', 'The Lanterns'], 'key', limit.signal);
  // Aborting before the first request is out would leave none to count.
  await expect.poll(() => service.requests.length).toBe(1);
  limit.abort();
  // The first artist's wait is cut off, and the second sees the ended signal before asking.
  expect(await tags).toEqual({ tags: [], isWhole: false });
  expect(asked()).toBe(1);
  service.trouble('/2.0/', null);
  expect(await lastFm.getArtistTags('The Lanterns', 'key')).toContain('folk');
});

test('tries a key', async () => {
  const { testApiKey } = createLastFm({ addresses: service.services });
  expect(await testApiKey(' ')).toEqual({ ok: false, reason: 'no key' });
  expect(await testApiKey('wrong')).toEqual({ ok: false, reason: 'invalid key' });
  expect(await testApiKey('unpaid')).toEqual({ ok: false, reason: 'This API key needs Last.fm Pro' });
  // The sample keeps the spelling of the answer, where getArtistTags would give "british".
  const sampleTags = ['rock', 'alternative rock', 'British'];
  expect(await testApiKey('key')).toEqual({ ok: true, reason: 'ok', sampleTags });
});
