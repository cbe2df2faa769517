import { afterAll, expect, test, vi } from 'vitest';
import { startStandIn } from '../../../test/services/standIn.ts';
import { newUserData } from '../../../test/store.ts';
import { createTwitchVideos } from './twitchVideos.ts';

const home = newUserData();
afterAll(home.remove);

test('an answer from the internet gets no device at home asked for a picture', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const device = await startStandIn();
  const videos = createTwitchVideos(home.userData, { twitchHelix: 'https://1.1.1.1/helix' });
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
  expect(videos.saved()).toMatchObject([{ id: '1', thumbnailUrl: null }]);
  await videos.stop();
  await device.stop();
});
