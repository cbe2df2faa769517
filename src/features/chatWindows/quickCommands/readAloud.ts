import type { Settings } from '#shared/settings/index.ts';
import { READ_ALOUD_PLATFORMS } from '#shared/speechCatalog.ts';

type ReadAloud = Settings['tts'];

/** Whom every platform reads aloud; "mixed" when they differ, null when none of them says. */
export function ttsAudienceOf(tts: ReadAloud) {
  const audiences = new Set(
    Object.values(tts)
      .map(({ audience }) => audience)
      .filter(Boolean),
  );
  const [first = null] = audiences;
  return audiences.size > 1 ? 'mixed' : first;
}

const isOffered = (platform: string) => READ_ALOUD_PLATFORMS.some(one => one === platform);

/** The same change for every platform. One that the settings don't offer is never switched on: nobody could mute it. */
export const changeAllTts = (
  tts: ReadAloud,
  change: Partial<Pick<ReadAloud[string], 'audience' | 'enabled'>>,
): ReadAloud =>
  Object.fromEntries(
    Object.entries(tts).map(([platform, rules]) => [
      platform,
      change.enabled && !isOffered(platform) ? rules : { ...rules, ...change },
    ]),
  );
