/*
 * Checks how whole JPEGs are cut out of a run of bytes, and how stills of the OBS scenes are
 * shared between callers. The first test gives splitJpegs plain buffers; the second runs
 * createStills on a fake link that answers a plain request and refuses the plugin's.
 */
import { expect, test, vi } from 'vitest';
import { splitJpegs } from './grabber.ts';
import { createStills } from './index.ts';

const jpeg = (...inside: number[]) => Buffer.from([0xff, 0xd8, ...inside, 0xff, 0xd9]);

test('the last whole picture is taken, and the one that has only begun waits for its rest', () => {
  const [one, two, three] = [jpeg(1), jpeg(2, 0xff, 0), jpeg(3)];
  const { picture, rest } = splitJpegs(Buffer.concat([one, two, three.subarray(0, 3)]));
  expect(picture).toEqual(two);
  expect(splitJpegs(Buffer.concat([rest, three.subarray(3)])).picture).toEqual(three);
  // A lone ff at the end may be half of a start marker, so it is kept, while the 7 is dropped.
  expect(splitJpegs(Buffer.from([7, 0xff])).rest).toEqual(Buffer.from([0xff]));
});

test('OBS draws for the cloud: once for all that look, and an old plugin isn’t asked on and on', async () => {
  const request = vi.fn(async () => ({ imageData: `data:image/jpg;base64,${jpeg(1).toString('base64')}` }));
  const vendorRequest = vi.fn(async () => Promise.reject(new Error('unknown request')));
  const stills = createStills({
    obs: {
      isConnected: () => true,
      getCurrentScene: async () => 'Live',
      request: request as never,
      vendorRequest,
    },
    onCloud: () => true,
    feedOnline: () => false,
    inputOf: () => [],
    ffmpeg: () => '',
  });
  expect(await Promise.all([stills.get('main'), stills.get('main')])).toEqual([jpeg(1), jpeg(1)]);
  expect(request).toHaveBeenCalledTimes(1);
  // Only the performance clock is faked, so promises settle as usual. Three looks, 2000 ms apart,
  // cost one vendor request.
  vi.useFakeTimers({ toFake: ['performance'] });
  for (let looks = 0; looks < 3; looks++) {
    expect(await stills.get('vertical')).toBeNull();
    vi.advanceTimersByTime(2000);
  }
  vi.useRealTimers();
  expect(vendorRequest).toHaveBeenCalledTimes(1);
});
