/*
 * Tests the warnings about bitrate and upload that are given before a video plays. The library
 * stub calls every video ready, so the result depends only on the sizes of the videos and the
 * platforms that are switched on.
 */
import { expect, test } from 'vitest';
import { sanitize } from '#shared/relay/destinations.ts';
import type { RelayVideo } from '#shared/settings/signIns.ts';
import { t } from '../../../src/i18n/node.ts';
import { createVideoCheck } from './videoCheck.ts';

test('a video above what a platform takes is named before it plays, and keeps nobody from playing it', () => {
  const check = createVideoCheck({
    library: {
      job: () => null,
      hasFile: () => true,
      isReady: () => true,
      isStale: () => false,
      isSourceMissing: () => false,
    },
    t,
  });
  // The rate follows from size and length: 25 Mbps for 100 seconds are 312,500,000 bytes.
  const video = (name: string, mbps: number) =>
    ({ id: name, name, seconds: 100, bytes: (mbps * 100 * 1_000_000) / 8 }) as RelayVideo;
  // 6.2 Mbps is slightly above Twitch's 6,000 kbps, yet only the export is expected to be named.
  const library = [video('Recording', 6.2), video('Export', 25)];
  const told = (...platforms: string[]) => {
    const { ok, items } = check(library, false, {
      toolsProblem: null,
      isEnabled: true,
      isInCloud: false,
      destinations: sanitize(platforms.map(platform => ({ id: platform, platform, enabled: true }))),
      isPrivate: false,
      isObsOn: false,
    });
    // Too high a rate is a warning and must not block the start.
    expect(ok).toBe(true);
    return items
      .filter(({ id }) => /^video-kbps|^upload/.test(id))
      .map(({ title, detail }) => `${title} ${detail}`);
  };
  expect(told('youtube')).toEqual([]);
  // The upload is reckoned from the heavier video: 25 Mbps, once for each of two platforms.
  expect(told('twitch', 'kick')).toEqual([
    expect.stringMatching(
      /^"Export" has about 25,000 kbps\. Higher than Twitch \(6,000\), Kick \(8,000\) allows/,
    ),
    "About 50.0 Mbps of upload for 2 platforms. Each platform gets its own copy. If your upload can't carry that, drop a platform.",
  ]);
});
