/*
 * Checks that the public command page shows neither tokens nor addresses from a response, and that
 * it leaves out built-in commands whose feature is off.
 */
import { expect, test } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { commandsPage } from './index.ts';

// "hush" stands where a key would, so it must never come through. In the third row a bracket is
// missing, and everything from "$(" on goes.
test.each([
  ['Ranks $(urlfetch https://a.test/?u=$(touser)&key=hush) <b>now</b>', 'Ranks now'],
  ['Ranks $(customapi https://a.test/(x)/?u=$(eval f($(1)))&key=hush)', 'Ranks'],
  ['Ranks $(urlfetch https://a.test/?u=$(touser&key=hush)', 'Ranks'],
  ['Hi {user} (and all), see a.test/hush', 'Hi (and all), see'],
])('of "%s" the public page says "%s"', (response, description) => {
  const command = { name: '!rank', aliases: [], response, description: '' };
  // Custom commands follow the built-in ones, and an empty description falls back to the response.
  const { commands } = commandsPage({ commands: {}, customCommands: [command] } as never);
  expect(commands.at(-1)).toMatchObject({ name: '!rank', description });
});

test('a command that only answers that it is off is not on the page', () => {
  const bot = structuredClone(DEFAULTS.settings.sendaroBot);
  const keys = () => commandsPage(bot).commands.map(({ key }) => key);
  expect(keys()).toContain('uptime');
  expect(keys()).not.toContain('points');
  bot.points.enabled = true;
  expect(keys()).toContain('points');
});
