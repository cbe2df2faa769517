/** How chat calls a command, whichever feature answers it. */
import { asCalled } from '../commandWords.ts';
import { toText } from '../settings/rules.ts';

export interface ChatCommand {
  /** By which its feature knows it. */
  id: string;
  /** As `asCalled` has them. */
  words: readonly string[];
  /** "word" unless it says otherwise. */
  match?: keyof typeof MATCHES;
  /** Everywhere, without it. */
  isOn?: (platform: string) => boolean;
  /** Where it does more than to say that it can't. Everywhere, without it. */
  worksOn?: (platform: string) => boolean;
  /** False where it does the same whatever is typed behind it. */
  takesWords?: () => boolean;
  /** Titles are often written in capitals, and the surest way to name a song is its link. */
  asksForSong?: boolean;
  /** What a moderator types behind it becomes the streamer's own text, links included. */
  keepsText?: boolean;
}
export interface Call {
  command: ChatCommand;
  /** The one of its words that was typed. */
  word: string;
  /** What stands behind the command, as typed: anybody's words. */
  argument: string;
}

const oneSpace = (text: string) => text.replace(/\s+/g, ' ');
/** Of any script; a command may end in an emoji. */
const GOES_ON = /^[\p{L}\p{N}_]/u;

/** A chat line as commands are looked for in it, worked out once for all of them. */
export function readLine(text: string) {
  const small = asCalled(text);
  const typed = small.trim();
  return { text: text.trim(), small, typed, joined: oneSpace(typed), first: typed.split(/\s/, 1)[0] };
}
export type Line = ReturnType<typeof readLine>;

function isSaid(text: string, word: string): boolean {
  for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1)) {
    const isWord = at === 0 || /\s/.test(text[at - 1]!);
    if (isWord && !GOES_ON.test(text.slice(at + word.length))) return true;
  }
  return false;
}

/** All that stands behind the words; the whole line where something hangs on the last one. */
function behind({ text }: Line, word: string): string {
  const [words = ''] =
    new RegExp(String.raw`^(?:\S+(?:\s+|$)){${word.split(/\s+/).length}}`).exec(text) ?? [];
  // Not by length: "İ" is longer in lower case.
  return oneSpace(asCalled(words)).trim() === oneSpace(word) ? text.slice(words.length) : text;
}

const MATCHES = {
  /** The line begins with it and a blank. */
  word: ({ typed }: Line, word: string) => typed === word || typed.startsWith(`${word} `),
  /** White space of any kind parts them; after several words a sign may follow, too. */
  start({ first, joined }: Line, word: string) {
    const words = oneSpace(word);
    if (!words.includes(' ')) return first === words;
    return joined.startsWith(words) && !GOES_ON.test(joined.slice(words.length));
  },
  anywhere: ({ small }: Line, word: string) => isSaid(small, word),
  exact: ({ typed }: Line, word: string) => typed === word,
  /** Whatever follows, as "!hyper" for "!hype". */
  letters: ({ typed }: Line, word: string) => typed.startsWith(word),
};

export const calls = (line: Line, { words, match = 'word' }: Pick<ChatCommand, 'words' | 'match'>) =>
  words.find(word => word !== '' && MATCHES[match](line, word));

interface Written {
  text?: unknown;
  replyTo?: unknown;
  [field: string]: unknown;
}

/** What its writer typed: the name before an answer is the platform's. */
export function typedIn({ text: given, replyTo }: Written) {
  const text = toText(given);
  const name = `@${toText(replyTo)} `;
  const isAnswer = name !== '@ ' && text.toLowerCase().startsWith(name.toLowerCase());
  return isAnswer ? text.slice(name.length) : text;
}

/** All of them that a line calls, in their order. */
export function callsIn(message: Written & { platform: string }, commands: readonly ChatCommand[]): Call[] {
  const { platform } = message;
  const line = readLine(typedIn(message));
  return commands.flatMap(command => {
    const word = command.isOn?.(platform) === false ? undefined : calls(line, command);
    return word === undefined ? [] : { command, word, argument: behind(line, word) };
  });
}
