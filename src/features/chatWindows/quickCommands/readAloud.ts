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

/** All chats are read to the same viewers. */
export const readAllFor = (tts: ReadAloud, audience: string): ReadAloud =>
  Object.fromEntries(Object.entries(tts).map(([platform, rules]) => [platform, { ...rules, audience }]));
