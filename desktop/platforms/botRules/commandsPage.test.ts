import { expect, test } from 'vitest';
import { commandsPage } from './index.ts';

test.each([
  ['Ranks $(urlfetch https://a.test/?u=$(touser)&key=hush) <b>now</b>', 'Ranks now'],
  ['Ranks $(customapi https://a.test/(x)/?u=$(eval f($(1)))&key=hush)', 'Ranks'],
  ['Ranks $(urlfetch https://a.test/?u=$(touser&key=hush)', 'Ranks'],
  ['Hi {user} (and all), see a.test/hush', 'Hi (and all), see'],
])('of "%s" the public page says "%s"', (response, description) => {
  const command = { name: '!rank', aliases: [], response, description: '' };
  const { commands } = commandsPage({ commands: {}, customCommands: [command] } as never);
  expect(commands.at(-1)).toMatchObject({ name: '!rank', description });
});
