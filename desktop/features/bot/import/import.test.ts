/*
 * Checks the import of chat commands from other bots in two steps: first what `readCommands` makes
 * of each source's data, then what `createCommandImport` puts into the store. The table needs no
 * store; the tests after it get a new one each, and look at the result through the custom commands
 * that share it. Nightbot's own service is played by a local server. The last test measures
 * computing time on input made to be slow to parse.
 */
import { afterEach, beforeEach, expect, it, test } from 'vitest';
import { startStandIn } from '../../../../test/services/standIn.ts';
import { newUserData, storeIn } from '../../../../test/store.ts';
import { createCustomCommands } from '../commands/customCommands.ts';
import { createCommandImport } from './index.ts';
import { readCommands } from './read.ts';

/**
 * Puts each command on one line, as name, response, permission and cooldown, so that the table
 * below can be read at a glance.
 */
const shown = (source: string, data: unknown) =>
  readCommands(source, data).map(
    ({ name, response, permission, cooldownSec }) => `${name} ${response} ${permission} ${cooldownSec}`,
  );

/** As StreamElements writes it; in a text of ours it would look like a mistake. */
const dollars = (text: string) => text.replaceAll('€{', '$'.concat('{'));

// Each row has a source, its data and the commands expected. Rows without a name or a response
// vanish, as do null and the heading of a pasted table. Roles are mapped to ours: "regular" and
// "vip" become sub, level 500 becomes mod. A missing or zero cooldown becomes 5, and of two the
// global one counts. Tokens with an equivalent are rewritten, others keep their words in `$(...)`,
// and "$5" stays as it is. "constructor" is a name that plain objects inherit, and must not be
// taken for a source.
test.each<[string, unknown, string[]]>([
  [
    'nightbot',
    {
      commands: [
        { name: '!Hi', message: ' Hello ', userLevel: 'regular', coolDown: 30 },
        { name: 'x', message: ' ' },
        null,
      ],
    },
    ['!hi Hello sub 30'],
  ],
  [
    'streamelements',
    JSON.stringify([
      { command: 'a', reply: 'A', accessLevel: 500, cooldown: { user: 1, global: 15 } },
      { command: 'b', reply: 'B', accessLevel: 300 },
      { name: 'c', response: 'C', accessLevel: 100, cooldown: 0 },
      { name: 'd', response: 'D', accessLevel: '1500' },
    ]),
    ['!a A mod 15', '!b B sub 5', '!c C everyone 5', '!d D broadcaster 5'],
  ],
  [
    'streamelements',
    [
      { command: 'hug', reply: dollars('€{user} hugs €{1:} €{random.1-100}x, €{count hugs}. $(user) $5') },
      { command: 'q', reply: dollars('€{customapi.https://q.test/?u=€{sender}}') },
      {
        command: 'w',
        reply: dollars('€{customapi.https://w.test/now?q=€{queryescape €{1:}}&appid=hush}'),
      },
      { command: 'm', reply: dollars('€{math.eval €{customapi.https://m.test/}+1}') },
      { command: 'p', reply: dollars(`€{random.pick 'red' "blue"}`) },
      { command: 'r', reply: '$(customapi.https://r.test/?key=hush&u=$(sender)) $(1:)' },
    ],
    [
      '!hug {user} hugs {args} {random.1-100}x, $(count hugs). $(user) $5 everyone 5',
      '!q $(customapi https://q.test/?u={sender}) everyone 5',
      '!w $(customapi https://w.test/now?q={args}&appid=hush) everyone 5',
      '!m $(math.eval $(customapi https://m.test/)+1) everyone 5',
      `!p $(random pick 'red' "blue") everyone 5`,
      '!r $(customapi https://r.test/?key=hush&u={sender}) {args} everyone 5',
    ],
  ],
  ['streamlabs', { commands: { '!one': { response: '1', permission: 'Moderator' } } }, ['!one 1 mod 5']],
  ['streamlabs', { commands: [{ command: '!two', response: '2', cooldown: 9 }] }, ['!two 2 everyone 9']],
  [
    'text',
    'Command\tMessage\r\nhi\tHello\tmoderator\t30s\n!bye See  you\nhello world\nalone\t\t\n  !a\tb\tvip',
    ['!hi Hello mod 30', '!bye See  you everyone 5', '!a b sub 5'],
  ],
  ['nightbot', '!pasted As text', ['!pasted As text everyone 5']],
  ['constructor', { commands: [] }, []],
])('reads what %s gives: %j', (source, data, commands) => {
  expect(shown(source, data)).toEqual(commands);
});

let home: ReturnType<typeof newUserData>;
let store: ReturnType<typeof storeIn>;
beforeEach(() => {
  home = newUserData();
  store = storeIn(home.userData);
  // The store has to be initialised before a test builds commands on it.
  store.init();
});
afterEach(() => {
  // Closed first, so that it is done with the folder before that is removed.
  store.close();
  home.remove();
});

it('takes over what is new and fits, once, from Nightbot itself too', async () => {
  // Answers only to exactly "Bearer key", which makes the token's blanks and the wrong token below
  // tell.
  const nightbot = await startStandIn({
    'GET /1/commands': ({ headers }) =>
      headers.authorization === 'Bearer key'
        ? { body: { commands: [{ name: '!live', message: 'Now' }] } }
        : { status: 401, body: { message: 'bad token' } },
  });
  // The import writes through this same object, so its list shows what was taken over.
  const custom = createCustomCommands(store);
  const importCommands = createCommandImport({ store, custom, addresses: { nightbot: nightbot.address } });
  // Four lines: "fa" is taken by an alias, "!NEW" is "!new" once more, and the last has a response
  // of 600 letters.
  const data = 'fa\tclashes with an alias\n!new One\n!NEW Two\n!long '.concat('x'.repeat(600));
  // "!new" and "!long" come in, the other two are skipped. The second time all four are skipped,
  // as the names now exist.
  expect(await importCommands({ data })).toEqual({ total: 4, imported: 2, skipped: 2, dropped: 0, off: [] });
  expect(await importCommands({ data })).toEqual({ total: 4, imported: 0, skipped: 4, dropped: 0, off: [] });
  // "One" has 3 letters; the 600 are cut to 500 instead of the command being refused.
  expect(custom.list().map(({ response }) => response.length)).toEqual([3, 500]);

  const token = ' key ';
  // The source is found in spite of its capital, and the blanks around the token are trimmed
  // before it is sent.
  expect(await importCommands({ source: 'Nightbot', token })).toMatchObject({ imported: 1 });
  // The error carries the status and the beginning of what the service answered.
  await expect(importCommands({ source: 'nightbot', token: 'wrong' })).rejects.toThrow(
    'HTTP 401: {"message"',
  );
  await nightbot.stop();

  const many = Array.from({ length: 300 }, (_, index) => `!m${index} x`).join('\n');
  // Three commands are there already: "!new", "!long" and "!live". Another 197 make 200, and the
  // 103 left over count as dropped, not as skipped.
  expect(await importCommands({ data: many })).toEqual({
    total: 300,
    imported: 197,
    skipped: 0,
    dropped: 103,
    off: [],
  });
});

it('switches off what would say half a sentence, and names it', async () => {
  const custom = createCustomCommands(store);
  const importCommands = createCommandImport({ store, custom, addresses: { nightbot: '' } });
  const data = [
    '!dice You rolled $(eval Math.ceil(Math.random() * 6))',
    '!title $(twitch $(channel) "{{title}}")',
    '!hug $(user) hugs $(touser) {random.1-9} times, $(urlfetch https://x.test/?u=$(user)) $(1) {streamUptime}',
  ].join('\n');
  // All three are imported, but two are switched off: `eval` and the `twitch` token with its
  // nested channel have no counterpart here. The tokens of "!hug" are all understood, even one
  // inside a link, so it stays on.
  expect(await importCommands({ data })).toMatchObject({ imported: 3, off: ['!dice', '!title'] });
  expect(custom.list().map(({ enabled }) => enabled)).toEqual([false, false, true]);
});

it('is not held up by a file of tokens within tokens, or of some that never end', async () => {
  // 2000 tokens, each inside the one before: reading every level anew from its start would add up
  // quickly.
  const message = '$('.repeat(2000) + ')'.repeat(2000);
  const importCommands = createCommandImport({
    store,
    custom: createCustomCommands(store),
    addresses: { nightbot: '' },
  });
  // Counts only the computing time of this thread, so a busy machine or waiting for the disk
  // doesn't fail the test.
  const start = process.threadCpuUsage();
  readCommands('nightbot', Array(20).fill({ name: '!a', message }));
  // 50,000 tokens are opened and none is closed. Searching to the end of the text for each would
  // take time that grows with the square of their number.
  await importCommands({ data: `!b ${'$(s '.repeat(50_000)}` });
  // The figure is in microseconds; divided by 1000, both readings together have to stay under 1000
  // ms.
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(1000);
});
