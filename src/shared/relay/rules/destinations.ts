import type { Translate } from '../../platforms/capabilities.ts';
import { decimal } from '../../written.ts';
import type { RelayDestination } from '../destinations.ts';
import { nameWithPlatform, presetOf, relayPlatformLabel, validateDestination } from '../presets.ts';
import { checkItem, type RelayCheckItem } from './items.ts';

/** Some platforms give another key for every stream: an older one is that of an earlier stream. */
const KEY_AGE_MS = 6 * 60 * 60_000;

/** What these destinations, which are all switched on, still lack. */
export function destinationItems(
  destinations: readonly RelayDestination[],
  t: Translate,
  now = Date.now(),
): RelayCheckItem[] {
  return destinations.flatMap(destination => {
    const { id, platform, key, keySetAt } = destination;
    const platformName = relayPlatformLabel(platform);
    const name = nameWithPlatform(platform, destination.name) || platformName;
    const items: RelayCheckItem[] = [];

    const [problem, ...others] = validateDestination(destination).map(sentence => t(sentence));
    if (problem) {
      items.push(checkItem('fix', `dest-${id}`, t('{name}: {problem}', { name, problem }), others.join(' ')));
    }
    if (presetOf(platform).keyPerSession && key && now - keySetAt > KEY_AGE_MS) {
      items.push(
        checkItem(
          'fix',
          `session-${id}`,
          t("{name} needs this stream's new key.", { name }),
          t('{platform} gives a new stream key every time you go live.', { platform: platformName }),
        ),
      );
    }
    return items;
  });
}

/** What the streamer's line must carry. Nothing while no stream comes in, or only one platform gets it. */
export function uploadItem(
  kbps: number,
  platforms: number,
  t: Translate,
  { isVideo = false } = {},
): RelayCheckItem[] {
  if (!kbps || platforms <= 1) return [];
  return [
    checkItem(
      'info',
      'upload',
      t('About {mbps} Mbps of upload for {n} platforms.', {
        mbps: decimal((kbps * platforms) / 1000),
        n: platforms,
      }),
      isVideo
        ? t("Each platform gets its own copy. If your upload can't carry that, drop a platform.")
        : t(
            "Each platform gets its own copy. If your upload can't carry that, drop a platform or lower OBS's bitrate.",
          ),
    ),
  ];
}
