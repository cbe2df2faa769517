import type { Settings } from '#shared/settings/index.ts';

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

/** The same change for every platform. */
export const changeAllTts = (
  tts: ReadAloud,
  change: Partial<Pick<ReadAloud[string], 'audience' | 'enabled'>>,
): ReadAloud =>
  Object.fromEntries(Object.entries(tts).map(([platform, rules]) => [platform, { ...rules, ...change }]));
