/*
 * Sends typed lines through the censor and compares what comes out. Most tests use ON, the default
 * settings switched on in replace mode; those about a single rule swap in their own list by
 * "withRules". Where many lines meet the same settings the censor is compiled once, elsewhere the
 * settings are handed over anew with each call. The last tests turn to speed, to finding the rule
 * that already covers a word, and to the order of a list.
 */
import { expect, test } from 'vitest';
import { CENSOR_DEFAULTS, type CensorRule, CLEAN_PRESET } from '../settings/censor.ts';
import {
  applyCensor,
  censorName,
  censorSegments,
  compareRules,
  compileCensor,
  findCoveringRule,
} from './index.ts';

/**
 * The "as const" keeps the mode a literal; as a plain string it wouldn't fit the settings' type.
 */
const ON = { ...CENSOR_DEFAULTS, enabled: true, mode: 'replace' as const };
/**
 * Trades only the rules of the preset and keeps its other fields. As the sole list it is in force
 * whatever id is active, because the first one counts when none matches.
 */
const withRules = (...rules: CensorRule[]) => ({ ...ON, presets: [{ ...CLEAN_PRESET, rules }] });

test.each([
  // Casing, and the longest word first.
  ['What the hell, HELL yes, Hell no', 'What the heck, HECK yes, Heck no'],
  ['fucking FUCK', 'fricking FRICK'],
  ['crap crap', 'crud crud'],
  // Ways around a filter.
  ['f u c k, h3ll, hellllll, @ss, sh1t', 'frick, heck, heck, butt, shoot'],
  ['d4mn it', 'dang it'],
  ['s h 1 t, p3n1s', 'shoot, ****'],
  ['go to h e l l, f u c k y o u a s s h o l e', 'go to heck, frick y o u jerk'],
  // Caught as written, but for digits and signs.
  ['ch1nk g00k c0ck s1mp con simply', '**** **** **** **** con simply'],
  ['assesss, asssshole, damning', 'butts, jerk, darn'],
  // What stands behind a word isn't its own.
  ['what the hell in here, ass 😀', 'what the heck in here, butt 😀'],
  // Only in a word that stretches its letters are others caught.
  ['shell game', 'shell game'],
  ['shell gameee, sooo many shells... !!!', 'shell gameee, sooo many shells... !!!'],
  ['whatthefuuuck', 'whatthefrick'],
  ['fuuucking rocks', 'fricking rocks'],
  // No innocent word holds these.
  ['a Clusterfuck, MOTHERFUCKA, sumbitch', 'a Clusterfrick, MOTHERFRICKA, sumwitch'],
  ['fuckboys at the whorehouse', 'frickboys at the ****house'],
])('says "%s" as "%s"', (typed, said) => {
  // In replace mode four stars are a replacement like any other, whatever the length of the word:
  // the five characters of "p3n1s" give four.
  expect(applyCensor(typed, ON)).toBe(said);
});

test('leaves innocent words alone, in other languages too', () => {
  // Spaced and stretched words are in here on purpose: "h e l l o" starts with the very letters
  // that are caught as "h e l l" above, so a run of single letters has to be judged to its end.
  const words = `class assess passing cucumber Dickens cocktail harassment hello morning rocks sucks simply spicy
    Bob bobbin tardy shatter annals cocky con conning lähellä päässä japón the only one here in all
    ugly as sin people who rely on it that pen is new heller por no decir ao pé do mar se men prvý
    kkkkkkk 1,455 viewers $455 5175 hola Ana! Studio Inc! he!!! fromage râpé, der Bonner Sommer, yoshitsune ashita shhhh it's fine
    YASSSSS STARSSS seashellll h e l l o c l a s s of the g l a s s e s`;
  expect(applyCensor(words, ON)).toBe(words);
});

test('a number is no word, nor what follows an apostrophe', () => {
  const phrases =
    `I sent a $# tip; my top # hits; brb #s; back in # s; Galaxy A#; FF#; FF # is good; he has # ss; as # said;
    a # hit combo; +# its fine; room # its open; that's hitting; he’s hitting # times; ain't hot`.split(
      /;\s+/,
    );
  // Digits can stand for letters, as 3 does in "h3ll", so each of the 15 phrases is tried with
  // every number from 0 to 999: 15,000 lines.
  const lines = phrases.flatMap(phrase =>
    Array.from({ length: 1000 }, (_, number) => phrase.replaceAll('#', `${number}`)),
  );
  const censor = compileCensor(ON);
  // Collects the lines that were changed instead of a yes or no, so a failure prints them.
  expect(lines.filter(line => censor.apply(line) !== line)).toEqual([]);
  // The counterpart: a number or a sign close by doesn't shield a real hit.
  expect(applyCensor('holy shit 5%, welcome to hell!', ON)).toBe('holy shoot 5%, welcome to heck!');
});

test.each([
  ['fr', 'à plus tard, je suis en retard, une douche, on mange jap, 5 kms'],
  ['de', 'das Bild ist zu hell, dick aufgetragen, jap, ein Ass im Ärmel'],
  ['es', 'a 5 kms, qué pedo wey'],
  ['it', 'mancano 5 kms'],
  ['pt-BR', 'kkk mano, faltam 5 kms, mofo na parede'],
  ['pl', 'otwieram paki, ale fuks'],
  ['ja', 'nani shite ru'],
])(
  'everyday words of "%s" are spared among its viewers, unless the streamer lists them',
  (language, line) => {
    expect(applyCensor(line, ON, language)).toBe(line);
    // Proves that the row tests something: without the language the same line is changed.
    expect(applyCensor(line, ON)).not.toBe(line);
    expect(applyCensor('fuck, n1gger', ON, language)).toBe('frick, ****');
    // Picks the built-in rules whose word occurs in the line and adds them a second time. That
    // copy counts as the streamer's own wish, so the language no longer spares the word.
    const own = CLEAN_PRESET.rules.filter(({ from }) => line.toLowerCase().includes(from));
    const added = { ...ON, presets: [{ ...CLEAN_PRESET, rules: [...CLEAN_PRESET.rules, ...own] }] };
    expect(applyCensor(line, added, language)).toBe(applyCensor(line, ON));
  },
);

test('stars are as long as what they hide, and every piece can be put back', () => {
  const typed = 'oh f u c k 😀 this shit';
  const stars = compileCensor({ ...ON, mode: 'censor', censorChar: '#' });
  // Blanks inside a spaced word are hidden with it: "f u c k" is seven characters long and gives
  // seven signs.
  expect(stars.apply(typed)).toBe('oh ####### 😀 this ####');
  const pieces = stars.segments(typed);
  expect(pieces.map(piece => (piece.flagged ? piece.original : piece.text)).join('')).toBe(typed);
});

test('a word of any script with blanks is caught as a word', () => {
  const list = withRules({ from: 'кот', to: 'x' }, { from: 'ấm', to: 'y' }, { from: '猫', to: 'z' });
  // "кот" and "ấm" are left alone inside longer words, while "猫" is caught between its neighbours,
  // as Japanese puts no blanks around words.
  expect(applyCensor('кот, который; ấm trấm; 黒猫だ', list)).toBe('x, который; y trấm; 黒zだ');
});

test('a name is judged as a whole and by its words', () => {
  const list = withRules({ from: 'bad_troll', to: 'x' }, { from: 'nasty', to: 'y' });
  const said = censorName(text => applyCensor(text, list), 'bad_troll follows my_nasty_cat and nasty');
  expect(said).toBe('x follows my_y_cat and y');
  const names = [
    'HentaiSpyder',
    'SatansDick1',
    'ballsack2020',
    'YouTube',
    'ClassAct5',
    'Hell0Kitty',
    'Pass_1',
  ];
  // A change of case, a digit or an underscore can end a word within a name. The last four names
  // stay: "Hell0Kitty" reads as "hello", not as "hell" with something behind it.
  expect(names.map(name => censorName(text => applyCensor(text, ON), name))).toEqual([
    '****Spyder',
    'SatansJerk1',
    '****2020',
    ...names.slice(3),
  ]);
});

test('a word is caught in letters that only look like its own, and the rest stays as typed', () => {
  const typed = 'ｗｈａｔ the 𝐡𝐞𝐥𝐥 and Неll ™ ½ 👩🏽‍💻';
  expect(applyCensor(typed, ON)).toBe('ｗｈａｔ the heck and Heck ™ ½ 👩🏽‍💻');
  // Each of these bold letters takes two units of a JavaScript string, yet "HELL" in them gives
  // four stars, not eight.
  expect(applyCensor('𝐇𝐄𝐋𝐋?', { ...ON, mode: 'censor' })).toBe('****?');
});

test('a word that is caught as written is caught in any case, and in no other spelling', () => {
  const exact = withRules(
    { from: 'bad', to: '', blockSimilar: false },
    { from: ':(', to: ':)', blockSimilar: false },
  );
  // An empty replacement removes the word but not the blanks around it, hence the two at the
  // start.
  expect(applyCensor('bad BAD b4d badness sobad :(', exact)).toBe('  b4d badness sobad :)');
});

test('a listed word is caught also where it would be innocent as another one', () => {
  // The built-in list leaves "heller" alone, as tested above. The capital X comes from the capital
  // of "Heller".
  expect(applyCensor('Heller, heller', withRules({ from: 'heller', to: 'x' }))).toBe('X, x');
});

test('rules that are still being typed catch nothing', () => {
  expect(applyCensor('a  b', withRules({ from: '', to: 'x' }, { from: '  ', to: 'x' }))).toBe('a  b');
  // Brackets, plus, question mark and backslash are taken as typed, not as parts of a pattern.
  expect(applyCensor('what (is) [this]? a+b\\', withRules({ from: '(is) [this]? a+b\\', to: 'ok' }))).toBe(
    'what ok',
  );
});

test('without a list of that name the first one counts, and without any nothing', () => {
  const { presets } = withRules({ from: 'meh', to: 'yay' });
  expect(applyCensor('meh', { ...ON, presets, activePresetId: 'gone' })).toBe('yay');
  expect(censorSegments('hell', { ...ON, presets: [] })).toEqual([{ flagged: false, text: 'hell' }]);
  expect(censorSegments('hell', CENSOR_DEFAULTS)).toEqual([{ flagged: false, text: 'hell' }]);
  // Even an empty text gives one piece, so whoever draws the pieces never gets an empty list.
  expect(censorSegments('', ON)).toEqual([{ flagged: false, text: '' }]);
});

test('an edited list counts at once, also when it was changed in place', () => {
  const settings = withRules({ from: 'meh', to: 'yay' });
  expect(applyCensor('meh', settings)).toBe('yay');
  // The settings stay the same object, so a compiled censor remembered by that object alone would
  // still answer "yay".
  settings.presets[0]!.rules[0]!.to = 'fine';
  expect(applyCensor('meh', settings)).toBe('fine');
});

test.each([
  ['the built-in list', CLEAN_PRESET.rules],
  // Every other look-alike stands for both of its letters.
  ['a word that can be spelled in countless ways', [{ from: 'lililililili', to: '' }]],
  [
    'a full list of phrases',
    Array.from({ length: 500 }, (_, at) => ({ from: `spoiler ${at} ${'of the film '.repeat(3)}`, to: '' })),
  ],
])('a spammed line holds nothing up: %s', (_, rules) => {
  // Each part is repeated and then cut, so that these lines are exactly 500 characters long
  // whatever the length of the part.
  const spam = ['a', 's', 'f', '1', '1!|', 'p', 'i l', ' ', 'spoiler '].map(part =>
    part.repeat(500).slice(0, 500),
  );
  // Some platforms take far longer lines than others.
  spam.push('t '.repeat(10_000));
  // Compiled before the clock starts: only the reading of lines is measured.
  const censor = compileCensor(withRules(...rules));
  // The processor's time: a busy machine is no slow rule.
  const start = process.threadCpuUsage();
  // The "z" keeps the repeated part from reaching the end of the line, where a pattern that nearly
  // fits would have to give up and try its other ways.
  for (const line of spam) censor.apply(`${line}z`);
  // The usage is in microseconds, so this allows three seconds for all ten lines together.
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(3000);
});

test('a word is covered when chat would catch it, and never by its own row', () => {
  const rules: CensorRule[] = [
    { from: 'hell', to: '' },
    { from: 'darn', to: '', blockSimilar: false },
  ];
  const covering = (word: string, except?: number) => findCoveringRule(rules, word, except)?.index;
  // The arrow can't be shortened to "map(covering)": map would pass the position as "except" and
  // leave out a rule. "d4rn" finds none because its rule is caught only as written.
  expect(['h3ll', 'HELL', 'shell', 'hello', 'Darn', 'd4rn'].map(word => covering(word))).toEqual([
    0,
    0,
    undefined,
    undefined,
    1,
    undefined,
  ]);
  // Without "except", a row in the list's editor would find itself and look like a duplicate.
  expect(covering('hell', 0)).toBeUndefined();
});

test('lists are in alphabetical order, whatever the case', () => {
  const sorted = ['hellish', 'Hell', 'ass', 'hell'].map(from => ({ from })).sort(compareRules);
  // "hell" precedes "Hell" although it was put in after it, so case settles a tie rather than the
  // order of input.
  expect(sorted.map(({ from }) => from)).toEqual(['ass', 'hell', 'Hell', 'hellish']);
});
