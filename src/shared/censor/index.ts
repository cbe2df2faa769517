/**
 * The word censor, one for everything that shows or speaks chat, so that speech never says a word that the overlay
 * hides.
 */
import { type Censor, type CensorRule, rulesAmong } from '../settings/censor.ts';
import { compiledRules } from './matcher.ts';

export { compareRules, findCoveringRule } from './editing.ts';
export { IN_WORD } from './spelling.ts';

/**
 * A piece of a text. The `text` of all pieces is the censored text; with `original` in place of each flagged
 * `text` it is the text as typed.
 */
export type CensorSegment =
  { flagged: false; text: string } | { flagged: true; text: string; original: string };

type Settings = Pick<Censor, 'enabled' | 'mode' | 'censorChar' | 'activePresetId' | 'presets'>;

const startsUpper = ([first = '']: string) => first !== first.toLowerCase() && first === first.toUpperCase();

/** "HELL" becomes "HECK", "Hell" becomes "Heck". */
function preserveCase(typed: string, replacement: string) {
  if (/[A-Z]/.test(typed) && typed === typed.toUpperCase()) return replacement.toUpperCase();
  const [first = ''] = replacement;
  return startsUpper(typed) ? first.toUpperCase() + replacement.slice(first.length) : replacement;
}

/**
 * For whoever censors many texts: make it once when the settings arrive, and keep it until they change. The language is
 * that of the viewers.
 */
export function compileCensor(settings: Settings, language = '') {
  const { enabled, mode, activePresetId, presets } = settings;
  const preset = presets.find(({ id }) => id === activePresetId) ?? presets[0];
  const matches = enabled && preset ? compiledRules(rulesAmong(language, preset)) : null;
  const star = [...settings.censorChar][0] ?? '*';

  const instead = (typed: string, { to }: CensorRule) =>
    mode === 'censor' ? star.repeat(typed.length) : preserveCase(typed, to);

  function segments(text: string): CensorSegment[] {
    const found: CensorSegment[] = [];
    let end = 0;
    for (const match of matches?.(text) ?? []) {
      if (match.index > end) found.push({ flagged: false, text: text.slice(end, match.index) });
      found.push({ flagged: true, text: instead(match.text, match.rule), original: match.typed });
      end = match.index + match.typed.length;
    }
    if (end < text.length || found.length === 0) found.push({ flagged: false, text: text.slice(end) });
    return found;
  }

  return {
    segments,
    /** The censored text. */
    apply: (text: string) =>
      segments(text)
        .map(segment => segment.text)
        .join(''),
  };
}
export type CompiledCensor = ReturnType<typeof compileCensor>;

/** "Bad_Name", "BadName" and "bad99", where others have a blank. "Hell0" says hello. */
const BETWEEN_WORDS = /(_)|(?<=\p{Ll})(?=\p{Lu})|(?<=\p{L})(?=[1-9]\d*$)/u;
/** A name, which may be any words. A rule may mean all of it. */
export function censorName(censor: (text: string) => string, name: string) {
  const parts = censor(name).split(BETWEEN_WORDS);
  return parts.length > 1 ? parts.map((part = '') => censor(part)).join('') : parts[0]!;
}

export const censorSegments = (text: string, settings: Settings, language?: string) =>
  compileCensor(settings, language).segments(text);
export const applyCensor = (text: string, settings: Settings, language?: string) =>
  compileCensor(settings, language).apply(text);
