import { expect, test } from 'vitest';
import { customCommand } from '#shared/settings/sendaroBot/commands.ts';
import { sendaroBot } from '#shared/settings/sendaroBot/index.ts';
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

test('an own command takes the place of a built-in one that is off', () => {
  const bot = structuredClone(sendaroBot.defaults);
  bot.commands.uptime.enabled = false;
  bot.customCommands = ['!uptime', '!gamble'].map(name => customCommand({ name, response: 'Ours' })!);
  const { commands } = commandsPage(bot);
  const named = (name: string) => commands.filter(command => command.name === name);
  expect(named('!uptime')).toMatchObject([{ description: 'Ours', enabled: true }]);
  // That one only says that it is off.
  bot.customCommands = [];
  expect(commandsPage(bot).commands.find(({ key }) => key === 'gamble')?.enabled).toBe(false);
});
