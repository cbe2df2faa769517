/*
 * Checks the tools that look after translations. Single texts and counted ones go through
 * faultsOf, which returns a list of complaints that is empty for a good translation. The last test
 * gives small pieces of code to readSource and compares the untranslated texts it finds. That one
 * runs in a child process, so its input and result travel as JSON.
 */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { faultsOf, type Value } from '../scripts/texts/faults.ts';

/**
 * With null as the fault, the translation has to pass without any complaint; undefined as the
 * value stands for a text that has no translation yet.
 */
type Case = [language: string, key: string, value: Value | undefined, fault: RegExp | null];

// Many faulty rows stand beside a good one that differs in just the point in question, such as
// "{share} %" with a plain blank and with a no-break one. A new rule needs both, or it could
// complain about everything unnoticed.
it.each<Case>([
  ['de', 'Hello {user}!', 'Hallo {user}!', null],
  ['de', 'Hello {user}!', 'Hallo {nutzer}!', /braces/],
  ['de', 'Hello {user}!', 'Hallo!', /braces/],
  ['ja', 'Saved.', '保存しました。', null],
  ['ja', 'Saved.', '保存しました', /full stop/],
  ['ja', 'Saved.', '保存しました。。这', /strange letter: 这/],
  ['zh-TW', 'Settings:', '設定：', null],
  ['zh-TW', 'Settings:', '设定：', /strange letter: 设/],
  ['ko', 'Save', '저장', null],
  ['ru', 'Chat', 'Чaт', /strange letter/],
  ['fr', 'Go to **Settings → Stream**', 'Va dans **Paramètres → Stream**', null],
  ['fr', 'Go to **Settings → Stream**', 'Va dans Paramètres, Stream', /\*\*.*arrows|arrows|\*\*/],
  ['es', 'Type !song in chat', 'Escribe !cancion en el chat', /commands/],
  ['it', 'Open twitch.tv', 'Apri twitch.it', /addresses/],
  ['ja', 'It starts with https://.', 'https://で始まります。', null],
  ['ja', 'It starts with https://.', 'http://で始まります。', /addresses/],
  ['de', 'Lost {share}%.', 'Verloren: {share} %.', /no-break blank.*\} %/],
  ['de', 'Lost {share}%.', 'Verloren: {share}\u00a0%.', null],
  ['fr', '{name} stopped', "{name} s'est arrêté", null],
  ['de', 'Delete all', 'Delete all', /still English/],
  ['de', 'Twitch', 'Twitch', null],
  ['de', 'Delete all', '', /empty/],
  ['de', 'Delete all', undefined, /missing/],
  ['de', 'Delete all', { one: 'Löschen', other: 'Löschen' }, /isn’t counted/],
])('in %s, %j as %j', (language, key, value, fault) => {
  // Joined into one string, so that a pattern can look across several faults. A pattern only has
  // to match somewhere: further faults go unnoticed there, while the rows with null allow none.
  const found = faultsOf(language, { key }, value).join('; ');
  if (fault) expect(found).toMatch(fault);
  else expect(found).toBe('');
});

// Which numbers a form covers depends on the language, so the same kind of wording can be right in
// German and wrong in French.
it('counted texts have the forms of their language, and only where one is 1 may a word stand for it', () => {
  const faults = (language: string, value: Value) =>
    faultsOf(language, { key: 'Found {count} bridges.', one: 'Found a bridge.' }, value);
  // German uses "one" for 1 alone, so "Eine" may replace the number.
  expect(faults('de', { one: 'Eine Bridge gefunden.', other: '{count} Bridges gefunden.' })).toEqual([]);
  // 0 is "one" in French.
  expect(faults('fr', { one: 'Un pont trouvé.', other: '{count} ponts trouvés.' })).toHaveLength(1);
  // Polish has "few" and "many" as well, and this value lacks them.
  expect(faults('pl', { one: 'Znaleziono mostek.', other: 'Znaleziono mostki: {count}.' })).toHaveLength(1);
  // A plain string isn't enough for a counted text, not even in Japanese, whose numbers all share
  // one form.
  expect(faults('ja', '{count}台見つかりました。')).toHaveLength(1);

  // French uses "many" for round millions, as in "1 000 000 de jeux". The form is a fault unless
  // the text is marked as one that can have such numbers.
  const millions = { one: '{count} jeu', many: '{count} de jeux', other: '{count} jeux' };
  const use = { key: '{count} games', one: '{count} game' };
  expect(faultsOf('fr', use, millions)).toHaveLength(1);
  expect(faultsOf('fr', use, millions, { mayHaveMillions: true })).toEqual([]);
});

/**
 * The program for the child process. With -e there is no script path, so argv[1] is already the
 * first argument: the JSON list of codes. The path goes in through JSON.stringify, which keeps
 * backslashes in it intact.
 */
const READER = `
  import { readSource } from ${JSON.stringify(join(import.meta.dirname, '..', 'scripts', 'texts', 'sources.ts'))};
  console.log(JSON.stringify(JSON.parse(process.argv[1]).map(code => readSource('a.ts', code).strays)));`;

// Each row is a piece of code and then the texts that should be reported for it. Rows with code
// alone must yield nothing, because the text is translated, marked, or not meant for users.
it('a text that no translation reaches is found wherever it is written', () => {
  const lines = [
    ["reply(400, { error: 'No such file.' })", 'No such file.'],
    ["throw new Error('The port is taken.')", 'The port is taken.'],
    ['showError(`Port $' + '{port} is taken.`)', 'Port {…} is taken.'],
    ["const WHY = { taken: 'The port is taken.' }", 'The port is taken.'],
    ['const say = (text: string) => t(text, { port })', 'say: call it "t"'],
    ['function say(text: string) { return i18n.t(text); }', 'say: call it "t"'],
    ['mountRoutes({ say: t })', 'say: call it "t"'],
    ["throw new Error(t('The port is taken.'))"],
    ["const WHY = { taken: msg('The port is taken.') }"],
    ["console.warn('The port is taken.')"],
    ["throw new Error(verbatim('The thread has ended.'))"],
    ["reply(404, { error: 'not found' })"],
  ] as const;
  // Only the code goes to the child; the expected texts stay here for the comparison.
  const codes = JSON.stringify(lines.map(([code]) => code));
  // In a process of its own: the parser leaves pipes behind.
  const found = execFileSync(process.execPath, ['--input-type=module', '-e', READER, codes], {
    encoding: 'utf8',
  });
  // Each piece is read as a file "a.ts" of one line, hence the same "a.ts:1: " before every text.
  // A row without texts becomes an empty list.
  expect(JSON.parse(found)).toEqual(lines.map(([, ...texts]) => texts.map(text => `a.ts:1: ${text}`)));
});
