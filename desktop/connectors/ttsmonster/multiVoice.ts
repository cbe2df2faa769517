import type { CharacterVoice } from '#shared/settings/speechServices.ts';

export type Segment = CharacterVoice & { text: string };

const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/-]/g, String.raw`\$&`);

/**
 * Splits "Rex: hello Nova: yes" among the voices that it calls. What stands before the first name is the usual
 * voice's, and nobody's where there is none.
 */
export function parseMultiVoice(
  message: string,
  voices: readonly CharacterVoice[],
  usual: CharacterVoice,
): Segment[] {
  const text = message.trim();
  if (!text) return [];
  const byName = new Map(
    voices
      .filter(({ voiceId, voiceName }) => voiceId && voiceName)
      .map(voice => [voice.voiceName.toLowerCase(), voice]),
  );
  // "Captain Rex" is called before "Rex".
  const names = [...byName.keys()].sort((a, b) => b.length - a.length).map(escaped);
  const calls = names.length > 0 ? text.matchAll(new RegExp(`(?:^|\\W)(${names.join('|')})\\s*:`, 'gi')) : [];

  const segments: Segment[] = [];
  let speaker: CharacterVoice | undefined = usual;
  let from = 0;
  function add(until?: number) {
    const spoken = text.slice(from, until).trim();
    if (spoken && speaker?.voiceId) segments.push({ ...speaker, text: spoken });
  }
  for (const { 0: call, 1: name = '', index } of calls) {
    add(index);
    speaker = byName.get(name.toLowerCase());
    from = index + call.length;
  }
  add();
  return segments.length > 0 || !usual.voiceId ? segments : [{ ...usual, text }];
}
