import { bracketEnds } from '#shared/quotedPage.ts';

/** What other bots need in an address: this one always encodes what it fills in there. */
const ENCODED = /^(?:query|path)escape[. ]\s*(.+)$/is;
/** What takes an argument, which StreamElements sets apart by a blank or a dot. */
const WITH_ARGUMENT = /^(customapi(?=[. ])|random(?=\.pick )|\w+(?= ))[. ]\s*(.+)$/is;

/** Nobody writes tokens so deep, and a file that does would hold up chat. */
const DEEPEST = 10;

/** A token of StreamElements' as this bot knows it. Inside another one, that fills in braces alone. */
function ownToken(foreign: string, inBraces: boolean, depth: number): string {
  const expression = ownWords(foreign, depth + 1).trim();
  // All that was typed behind the command.
  if (['1:', 'querystring'].includes(expression)) return '{args}';
  const encoded = ENCODED.exec(expression)?.[1];
  if (encoded) return encoded;
  const [, name, argument] = WITH_ARGUMENT.exec(expression) ?? [];
  if (name) return `$(${name} ${argument})`;
  // Braces hold no page: what stood around it would be said.
  return inBraces && !expression.includes('$(') ? `{${expression}}` : `$(${expression})`;
}

/** "${user}" or "$(user)" in words that this bot fills in. `depth`: inside how many tokens. */
export function ownWords(text: string, depth = 0): string {
  if (depth > DEEPEST) return text;
  const ends = bracketEnds(text);
  let own = '';
  let end = 0;
  for (const { index } of text.matchAll(/\$[({]/g)) {
    const close = ends.get(index + 1);
    if (index < end || close === undefined) continue;
    const inBraces = depth > 0 || text[index + 1] === '{';
    own += text.slice(end, index) + ownToken(text.slice(index + 2, close), inBraces, depth);
    end = close + 1;
  }
  return own + text.slice(end);
}
