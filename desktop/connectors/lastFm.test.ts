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
const asked = () => service.requests.splice(0).length;

test('knows the strong tags of artists, and asks once for each, also for those that nobody knows', async () => {
  const lastFm = createLastFm({ addresses: service.services });
  const artists = ['The Lanterns', 'Nobody', 'the lanterns', 'Iron Vale'];
  const tags = ['indie rock', 'folk', 'death metal', 'metal'];
  expect(await lastFm.getArtistTagsForTrack(artists, ' key ')).toEqual(tags);
  expect(await lastFm.getArtistTagsForTrack(artists, 'key')).toEqual(tags);
  expect(asked()).toBe(3);
});

test('a trouble of the moment is forgotten: the artist is asked about again', async () => {
  const lastFm = createLastFm({ addresses: service.services });
  expect(await lastFm.getArtistTags('Iron Vale', 'wrong')).toEqual([]);
  service.trouble('/2.0/', { status: 500 });
  expect(await lastFm.getArtistTags('Iron Vale', 'key')).toEqual([]);
  service.trouble('/2.0/', null);
  expect(await lastFm.getArtistTags('Iron Vale', 'key')).toEqual(['death metal', 'metal']);
});

test('one limit holds for a whole look: whoever is left when it ends is not asked about', async () => {
  const lastFm = createLastFm({ addresses: service.services });
  const limit = new AbortController();
  asked();
  service.trouble('/2.0/', { silent: true });
  const tags = lastFm.getArtistTagsForTrack(['Iron Vale', 'The Lanterns'], 'key', limit.signal);
  await expect.poll(() => service.requests.length).toBe(1);
  limit.abort();
  expect(await tags).toEqual([]);
  expect(asked()).toBe(1);
  service.trouble('/2.0/', null);
  expect(await lastFm.getArtistTags('The Lanterns', 'key')).toContain('folk');
});

test('tries a key', async () => {
  const { testApiKey } = createLastFm({ addresses: service.services });
  expect(await testApiKey(' ')).toEqual({ ok: false, reason: 'no key' });
  expect(await testApiKey('wrong')).toEqual({ ok: false, reason: 'invalid key' });
  const sampleTags = ['rock', 'alternative rock', 'British'];
  expect(await testApiKey('key')).toEqual({ ok: true, reason: 'ok', sampleTags });
});
