/**
 * Counts the words and emotes of chat messages, one text at a time. addText splits a text with
 * tokenize and passes each token to addToken, which counts plain ASCII itself and hands the rest
 * to addMixed to part emoji from letters. Commands are read from the untouched text, because
 * splitting takes off their exclamation mark. The two maps returned are the live ones and go on
 * changing with each text.
 */
const split = (words: string) => words.split(' ');

/** Words that say nothing of what a chat talked about. */
const STOP_WORDS = new Set([
  ...split('a an the and or but nor so because cuz if then than as at by for from in into of off on onto'),
  ...split('out over to up down with without about after before between through under until while per via'),
  ...split('i me my mine myself you your yours yourself u ur he him his she her hers it its we us our ours'),
  ...split(
    'yourself himself herself itself ourselves they them their theirs who whom whose what which this that these those im youre hes shes theyre',
  ),
  ...split(
    'am is are was were be been being do does did doing done have has had having can could will would',
  ),
  ...split('shall should may might must not dont doesnt didnt isnt arent wasnt cant couldnt wont wouldnt'),
  ...split('shouldnt gonna wanna gotta lets aint'),
  ...split('don didn doesn isn aren wasn weren couldn wouldn shouldn hasn haven hadn ain ll ve re'),
  ...split(
    'get got go goes going just like really very stuff thing things now here there when where why how',
  ),
  ...split('also too even still only much many more most some any all every each again back ever never know'),
  ...split('think see say said make want need let'),
  ...split('yes no yeah yep nope nah ok okay oh ah uh um hmm huh hey'),
  ...split('one two three'),
]);
/** What is left of an address. */
const ADDRESS_PARTS = new Set(['http', 'https', 'www']);
/**
 * In UTF-16 units. A longer token is dropped whole and not cut.
 */
const LONGEST = 39;
const SHORTEST = 3;
/** Beyond it, words that were said once are forgotten. */
const WORDS_MAX = 50_000;

/**
 * Has to run before the split, which knows the plain apostrophe alone. "Don’t" then becomes "don"
 * and "t", and neither is counted: the first is a stop word, the second too short.
 */
const APOSTROPHES = /[‘’ʼ`´]/g;
/**
 * The underscore, "@" and "#" are not in it, so names such as "__proto__" stay in one piece.
 */
const BETWEEN = /[\s,.!?;:()[\]{}<>"'\-/\\|]+/;
const ONLY_ASCII = /^[\0-\x7f]*$/;
const LETTER_OR_DIGIT = /[\p{L}\p{N}]/u;
/**
 * A pictograph that is also shown as an emoji, by default or through the selector U+FE0F. A bare
 * "©" or "❤" without the selector is none.
 */
const EMOTE = /^(?=.*\p{Extended_Pictographic})(?=.*(?:\p{Emoji_Presentation}|\uFE0F))/su;
/**
 * Not anchored, so a letter with combining marks passes as a whole.
 */
const IN_WORDS = /[\p{L}\p{N}@#_'-]/u;
/**
 * Takes the full-width exclamation mark as well, which Japanese keyboards give.
 */
const COMMAND = /^\s*[!！]([\p{L}\p{M}\p{N}_-]+)/u;

/**
 * Keeps what is seen as one sign together, such as an emoji joined from several code points.
 */
const letters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

export const tokenize = (text: string) =>
  text
    .toLowerCase()
    .replace(APOSTROPHES, "'")
    .split(BETWEEN)
    .filter(token => token !== '' && token.length <= LONGEST);

/** What a chat talks about, and the emotes it uses. A map, since "constructor" is a word too. */
export function createWordCount() {
  const words = new Map<string, number>();
  const emotes = new Map<string, number>();
  const add = (map: Map<string, number>, name: string) => void map.set(name, (map.get(name) ?? 0) + 1);

  /** Emoji stand among letters without a space, and each counts. */
  function addMixed(token: string) {
    let word = '';
    for (const { segment } of letters.segment(token)) {
      if (EMOTE.test(segment)) add(emotes, segment);
      else if (IN_WORDS.test(segment)) word += segment;
    }
    // Stop words are looked up again, because the bare word is known only now: "the😀" passed as a
    // token, but its "the" must not count.
    if (word.length >= SHORTEST && !STOP_WORDS.has(word) && LETTER_OR_DIGIT.test(word)) add(words, word);
  }

  function addToken(token: string) {
    if (STOP_WORDS.has(token) || ADDRESS_PARTS.has(token)) return;
    // Plain ASCII holds no emoji, so it skips the slower walk through its signs.
    if (!ONLY_ASCII.test(token)) addMixed(token);
    else if (token.length >= SHORTEST && LETTER_OR_DIGIT.test(token)) add(words, token);
  }

  return {
    addText(text: string) {
      for (const token of tokenize(text)) addToken(token);
      const [, command] = COMMAND.exec(text) ?? [];
      // Stored with a plain "!", so both ways of writing a command count together.
      if (command) add(words, `!${command.toLowerCase()}`);
      if (words.size <= WORDS_MAX) return;
      // Deleting from a map while walking through it is allowed. Words said twice or more stay, so
      // the map can remain above the maximum.
      for (const [word, count] of words) if (count === 1) words.delete(word);
    },
    // Takes the name as it is, without lower case or a check of its length.
    addEmote: (name: string) => add(emotes, name),
    words,
    emotes,
  };
}
