import type { ChatFragment } from '#shared/records.ts';

const literally = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/**
 * A translated text with the pictures of the line's emotes: it was translated with their names, which Kick writes as
 * "[emote:305:KEKW]".
 */
export function withEmotes(translated: string, fragments: readonly ChatFragment[] = []): ChatFragment[] {
  const emotes = new Map(
    fragments.flatMap(fragment =>
      fragment.type === 'emote' && fragment.text ? [[fragment.text, fragment] as const] : [],
    ),
  );
  if (emotes.size === 0) return [{ type: 'text', text: translated }];
  const names = [...emotes.keys()]
    .sort((a, b) => b.length - a.length)
    .map(literally)
    .join('|');
  // Every second piece is a name.
  return translated
    .replace(new RegExp(String.raw`\[emote:\d+:(${names})\]`, 'g'), '$1')
    .split(new RegExp(String.raw`(?<![a-z\d])(${names})(?![a-z\d])`, 'i'))
    .map((text, index) => (index % 2 === 1 && emotes.get(text)) || ({ type: 'text', text } as const))
    .filter(({ text }) => text !== '');
}
