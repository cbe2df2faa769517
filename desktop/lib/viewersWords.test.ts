import { expect, test } from 'vitest';
import { inAnswer, inChat } from './viewersWords.ts';

test('a viewer’s words begin no command, however it is typed', () => {
  const typed = [
    '!endstream',
    ' / !endstream',
    '！endstream',
    '‼endstream',
    '／endstream',
    '!　！endstream',
    '\x85!endstream',
  ];
  expect(typed.map(line => inChat(line, '{args}'))).toEqual(typed.map(() => 'endstream'));
  expect(typed.map(line => inChat(`/me ${line}`, '/me {args}'))).toEqual(typed.map(() => '/me endstream'));
  expect(inChat('/me !endstream now', '/me !endstream {args}')).toBe('/me !endstream now');
  expect(inChat('!endstream now', '!endstream {args}')).toBe('!endstream now');
});

test('an answer begins with no command that it names', () => {
  expect(inAnswer("!endstream doesn't exist.", 'Mod')).toBe("@Mod !endstream doesn't exist.");
  expect(inAnswer('Added !endstream.', 'Mod')).toBe('Added !endstream.');
});
