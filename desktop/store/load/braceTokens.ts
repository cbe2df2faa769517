import { isList, type Members } from '#shared/settings/rules.ts';

/** The older template tokens that have a brace form. */
const KNOWN = new Set([
  ...['arg', 'args', 'user', 'channel', 'rule', 'count', 'track', 'artist', 'query', 'reward', 'seconds'],
  ...['max', 'length', 'reason', 'genres', 'requester', 'error', 'touser'],
]);

/** "%user%" as older versions wrote it becomes "{user}". What isn't a known token stays. */
function legacyToBrace<T>(text: T): T | string {
  if (typeof text !== 'string') return text;
  return text.replace(/%([a-z]+)%/gi, (token, word: string) => {
    const name = word.toLowerCase();
    return KNOWN.has(name) ? `{${name === 'arg' ? 'args' : name}}` : token;
  });
}

/** A record with brace tokens in the texts, or lists of texts, that it holds under these names. */
export function inBraces(record: Members, ...names: string[]): Members {
  const texts = names
    .filter(name => Object.hasOwn(record, name))
    .map(name => {
      const value = record[name];
      return [name, isList(value) ? value.map(legacyToBrace) : legacyToBrace(value)];
    });
  return { ...record, ...Object.fromEntries(texts) };
}
