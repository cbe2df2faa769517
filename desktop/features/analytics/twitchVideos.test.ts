/*
 * Checks what is remembered of past Twitch videos: that a picture's address can't lead to a device
 * in the home network, and when a video counts as deleted. Both tests work in the same folder, and
 * the answers of Twitch are given by hand.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { keeperIn } from '../../../test/keeper.ts';
import { startStandIn } from '../../../test/services/standIn.ts';
import { newUserData } from '../../../test/store.ts';
import { createTwitchVideos } from './twitchVideos.ts';

const home = newUserData();
afterAll(home.remove);

test('an answer from the internet gets no device at home asked for a picture', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A server on this machine that writes down who asks it. The template below points there, and
  // the list of requests has to stay empty.
  const device = await startStandIn();
  const videos = createTwitchVideos(keeperIn(home.userData), { twitchHelix: 'https://1.1.1.1/helix' });
  const video = {
    id: '1',
    title: 'Hello',
    createdAt: null,
    publishedAt: null,
    durationSec: 1,
    viewCount: 1,
    url: null,
  };
  await videos.remember([{ ...video, thumbnailUrl: `${device.address}/restart?%{width}` }]);
  expect(device.requests).toEqual([]);
  // The video itself is kept; it just has no picture.
  expect(videos.saved()).toMatchObject([{ id: '1', thumbnailUrl: null }]);
  await device.stop();
});

test('a video that Twitch no longer lists keeps its link until Twitch says that it is deleted', async () => {
  const videos = createTwitchVideos(keeperIn(home.userData), { twitchHelix: 'https://1.1.1.1/helix' });
  const ids = ['2', '3', '4'];
  const about = { title: 'Hello', createdAt: null, publishedAt: null, durationSec: 1, viewCount: 1 };
  await videos.remember(
    ids.map(id => ({ ...about, id, url: `https://example.com/${id}`, thumbnailUrl: '' })),
  );
  const after = async (answer: { status: number; body: unknown } | null) => {
    // 4 plays a video that Twitch still lists, so it is neither asked about nor shown. 1 is set
    // aside too, as the first test may have left it in the folder.
    await videos.findDeleted(new Set(['1', '4']), async () => answer);
    return videos.saved(new Set(['1', '4'])).map(({ id, url, gone }) => [id, url, gone]);
  };
  const there = (id: string) => [id, `https://example.com/${id}`, false];
  // No answer and a server error say nothing about the videos, so both links stay.
  expect(await after(null)).toEqual([there('2'), there('3')]);
  expect(await after({ status: 500, body: null })).toEqual([there('2'), there('3')]);
  expect(await after({ status: 200, body: { data: [{ id: '3' }] } })).toEqual([
    ['2', null, true],
    there('3'),
  ]);
  // "Not found" means that none of those asked for is there. 2 was gone already and stays so.
  expect(await after({ status: 404, body: null })).toEqual([
    ['2', null, true],
    ['3', null, true],
  ]);
});
