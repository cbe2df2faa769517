/*
 * Describes the auto-moderation filters as data, so that cards, counts and the tester can loop
 * over one table. An entry's key leads to its settings in AutoMod, and a field's name leads to a
 * value inside those settings. Texts are wrapped in msg here and pass through t when a card is
 * drawn. hasLadder tells whether the escalation ladder takes over from the filters' own actions.
 */
import { msg } from '#shared/msg.ts';
import type { BotSettings } from '../useBot.ts';

/**
 * Looked up from the bot settings, so a renamed or removed setting shows up as a type error where
 * it is used.
 */
export type AutoMod = BotSettings['autoMod'];
/** Without a step on it, the escalation ladder leaves every filter its own action. */
export const hasLadder = ({ escalation }: AutoMod) => escalation.enabled && escalation.steps.length > 0;

/**
 * Matches the settings that start with block, plus maxLength, which lacks that prefix. A new block
 * setting widens this type by itself but gets no card until FILTERS has an entry for it.
 */
type FilterKey = Exclude<Extract<keyof AutoMod, `block${string}` | 'maxLength'>, 'ai'>;

/**
 * FilterCard takes out name, label and hint and spreads the rest into NumberRow, so the limits
 * arrive there unchanged.
 */
interface NumberField {
  /**
   * A plain string that the compiler doesn't check against the settings. It must match the field
   * exactly, like percent in blockCaps.
   */
  name: string;
  label: string;
  hint?: string;
  min: number;
  max: number;
  step?: number;
}
/**
 * The list is edited as one string, so maxLetters limits its total length, not that of an entry:
 * with 2000, a text of 2000 letters is accepted and one of 2001 is refused with a message.
 */
interface ListField {
  name: string;
  label: string;
  hint?: string;
  placeholder: string;
  emptyText: string;
  /** The store keeps no more letters. */
  maxLetters: number;
}

interface Filter {
  /**
   * Also the React key in the list of cards, so no two entries may share one.
   */
  key: FilterKey;
  /** What the server calls it in its verdicts. */
  rule: string;
  title: string;
  about: string;
  /** What surprised others. */
  catch?: string;
  list?: ListField;
  /**
   * Left out by filters without a figure to set, such as blockLinks.
   */
  numbers?: readonly NumberField[];
}

/** The rules of auto-moderation, and what is chosen of each. */
export const FILTERS: readonly Filter[] = [
  {
    key: 'blockLinks',
    rule: 'links',
    title: msg('Links'),
    about: msg(
      'Removes messages with links, unless a mod used !permit or every link is on your allowed list.',
    ),
    list: {
      name: 'allowed',
      label: msg('Allowed sites'),
      hint: msg('A message passes only if every link in it is on this list.'),
      placeholder: msg('example.com'),
      emptyText: msg('No sites allowed yet.'),
      maxLetters: 2000,
    },
  },
  {
    key: 'blockWords',
    rule: 'words',
    title: msg('Banned words'),
    about: msg('Removes messages containing any word or phrase on your list, in any case.'),
    catch: msg('It looks inside longer words, too: ban "hell", and "hello everyone" is removed.'),
    list: {
      name: 'words',
      label: msg('Words'),
      placeholder: msg('word or phrase'),
      emptyText: msg('No words banned yet.'),
      maxLetters: 4000,
    },
  },
  {
    key: 'blockCaps',
    rule: 'caps',
    title: msg('Too many capitals'),
    about: msg('Removes shouting, like A MESSAGE IN ALL CAPS.'),
    numbers: [
      {
        name: 'minLength',
        label: msg('Ignore shorter than'),
        hint: msg('Characters. Short messages like LOL pass.'),
        min: 1,
        max: 100,
      },
      { name: 'percent', label: msg('Capitals %'), min: 1, max: 100, step: 5 },
    ],
  },
  {
    key: 'blockSymbols',
    rule: 'symbols',
    title: msg('Too many symbols or emoji'),
    about: msg('Removes messages that are mostly punctuation or emoji, like !!!???$$$.'),
    numbers: [
      {
        name: 'minLength',
        label: msg('Ignore fewer than'),
        hint: msg('Symbols. Messages like "wait..." pass.'),
        min: 1,
        max: 100,
      },
      { name: 'percent', label: msg('Symbols %'), min: 1, max: 100, step: 5 },
    ],
  },
  {
    key: 'blockAscii',
    rule: 'ascii',
    title: msg('Text art'),
    about: msg(
      'Removes copypasta art made of box, block or braille characters (▀▄█ ⠿⣿), however long the message.',
    ),
    numbers: [
      {
        name: 'minChars',
        label: msg('Art characters'),
        hint: msg('Remove a message with at least this many.'),
        min: 1,
        max: 200,
      },
    ],
  },
  {
    key: 'maxLength',
    rule: 'length',
    title: msg('Long messages'),
    about: msg('Removes messages over a length.'),
    numbers: [{ name: 'max', label: msg('Longest allowed'), min: 1, max: 500, step: 10 }],
  },
  {
    key: 'blockSpam',
    rule: 'spam',
    title: msg('Repeated characters'),
    about: msg('Removes long runs of one character, like aaaaaaaaaa.'),
    catch: msg('Laughter and cheers count as well, such as ㅋㅋㅋㅋㅋㅋㅋㅋ, wwwwwwww or NOOOOOOOO.'),
    numbers: [{ name: 'maxRepeat', label: msg('Longest run'), min: 2, max: 50 }],
  },
  {
    key: 'blockRepeat',
    rule: 'repeat',
    title: msg('Duplicate messages'),
    about: msg("Removes a message identical to the viewer's previous one."),
    catch: msg('A short word or emotes, such as "lol", may come again after 30 seconds.'),
  },
];
