import { mkdirSync } from 'node:fs';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { holdsKeyId } from '#shared/keyId.ts';
import type { ActionStep } from '#shared/settings/actions.ts';
import { newUserData, storeIn } from '../../test/store.ts';
import { SECRET_MASK as MASK, withoutLostPages } from './index.ts';
import type { Store } from './types.ts';

let store: Store;
let folder: ReturnType<typeof newUserData>;
beforeEach(() => {
  folder = newUserData();
  mkdirSync(folder.userData);
  store = storeIn(folder.userData);
  store.init();
});
afterEach(() => {
  store.close();
  folder.remove();
});

const save = (...events: ActionStep[]) =>
  store.updateSettings({ actions: { items: [{ id: 'a', name: 'Lamp', triggers: [], events }] } });
const stored = () => store.settings.actions.items[0]!.events;
const shown = () => store.safeSettings().actions.items[0]!.events;

const step = {
  id: 's',
  type: 'http',
  url: 'https://lamp.test/on?token=one&by={user}',
  headers: '{\n  "X-Api-Key": "two",\n  "Authorization": "Bearer {var.login}"\n}',
  body: '[{"password": "th\\"ree", "text": "{text}"}, {"password": "four"}]',
};
const ID = /\{key\.[\da-f]{12}\}/g;
const hidden = (text: unknown) => String(text).replace(ID, '*');

test('pages see a request as it was written, with an id for each key, and may save it like that', () => {
  save(step);
  const [view] = shown();
  expect([view!.url, view!.headers, view!.body].map(hidden)).toEqual([
    'https://lamp.test/on?token=*&by={user}',
    '{\n  "X-Api-Key": "*",\n  "Authorization": "Bearer {var.login}"\n}',
    '[{"password": "*", "text": "{text}"}, {"password": "*"}]',
  ]);
  save(view!);
  expect(stored()).toEqual([step]);
  const asMembers = { ...step, url: 'https://lamp.test/on', headers: { Accept: '*/*' }, body: '' };
  save(asMembers);
  expect(stored()).toEqual([asMembers]);
  // Elsewhere in the request, in another one, with a new key and a cleared one.
  const [token = ''] = String(view!.url).match(ID)!;
  const moved = { ...view!, url: 'https://lamp.test/off', headers: `{"X-Api-Key": "new", "B": "${token}"}` };
  save(moved, { ...view!, id: 't', body: '' });
  expect(stored()).toEqual([
    { ...step, url: 'https://lamp.test/off', headers: '{"X-Api-Key": "new", "B": "one"}' },
    { ...step, id: 't', body: '' },
  ]);
  // Also once the step that had them is gone.
  save();
  save(view!);
  expect(stored()).toEqual([step]);
});

test('a key goes to no other website than it was saved for, and is back when the address is', () => {
  save(step);
  const [view] = shown();
  const leads = [
    'https://lamp.tes/on',
    'http://lamp.test/on',
    'https://evil.test\\@lamp.test/on',
    'https://lamp.test@evil.test/on',
    'https://lamp.test:81/on',
    '{var.host}/on',
    // Nothing is known by such a name: it is empty once it is filled in.
    'https://{@lamp.test/}evil.test/on',
    'https://evil.test{/}@lamp.test/on',
    'https://{@lamp.test/}{"@evil.test/}lamp.test/on',
  ];
  const query = String(view!.url).split('?')[1];
  for (const url of leads) {
    save({ ...view!, url: `${url}?${query}` });
    expect(JSON.stringify(stored())).not.toMatch(/one|two|three|four/);
    expect(holdsKeyId(stored()[0]!.url as string)).toBe(true);
  }
  // A link that is posted in a chat shows what it holds.
  save({ ...view!, type: 'discord_embed' });
  expect(holdsKeyId(stored()[0]!.url as string)).toBe(true);
  save(view!);
  expect(stored()).toEqual([step]);
});

test('a key is put in only where pages see its id again', () => {
  save({ ...step, headers: '{"X-Hook": "two/words"}' });
  const [view] = shown();
  const [token = '', hook = ''] = `${view!.url}${view!.headers}`.match(ID)!;
  const readable = [`/${token}`, `/on?by=${token}`, `/on?token=${hook}`, `/on#${hook}`, `/on?${token}=1`];
  for (const path of readable) {
    save({ ...step, url: `https://lamp.test${path}`, body: `Say ${token} and ${hook}` });
    expect(shown()[0]).toMatchObject({
      url: `https://lamp.test${path}`,
      body: `Say ${token} and ${hook}`,
    });
  }
});

test('an id says nothing of its key, and is the same after a restart', () => {
  save(step);
  const before = shown();
  store.flushNow();
  store.close();
  store = storeIn(folder.userData);
  store.init();
  save({ ...before[0]!, id: 'copy' });
  expect(stored()).toEqual([{ ...step, id: 'copy' }]);
  expect(shown()).toEqual([{ ...before[0]!, id: 'copy' }]);

  const other = newUserData();
  mkdirSync(other.userData);
  const stranger = storeIn(other.userData);
  stranger.init();
  stranger.updateSettings({ actions: { items: store.settings.actions.items } });
  expect(stranger.safeSettings().actions.items[0]!.events[0]!.url).not.toBe(before[0]!.url);
  stranger.close();
  other.remove();
});

test.each([
  'https://discord.com/api/v10/webhooks/12/KEY?wait=true',
  'https://hooks.slack.com/services/T1/B2/KEY',
  'https://hooks.zapier.com/hooks/catch/12/KEY/',
  'https://maker.ifttt.com/trigger/lamp/with/key/KEY?value1={user}',
  'https://api.telegram.org/bot12:KEY/sendMessage?chat_id=5&text={text}',
  'http://home.local:8123/api/webhook/KEY',
  'https://me:KEY@lamp.test:8080/api/key/press?access_token=KEY&note=a@b#top',
  'https://lamp.test/?key=KEY&sig=KEY&token={var.token}&monkey=1',
  'https://lamp.test/?code=KEY&scene=Living%20room&say=hello+{user}!&brightness=80&color=red',
])('%s', url => {
  const lamp = { ...step, url: url.replaceAll('KEY', 'h-u_sh') };
  save(lamp);
  expect(hidden(shown()[0]!.url)).toBe(url.replaceAll('KEY', '*'));
  save(shown()[0]!);
  expect(stored()).toEqual([lamp]);
});

test('a key is known by its look too: services name theirs as they like', () => {
  const headers = '{"X-Auth": "one", "X-Hook": "two words", "Accept": "text/plain", "Client": "{var.id}"}';
  const url = 'https://lamp.test/on?a1=f3Kd92x&b2=on';
  save({ ...step, headers, url });
  const [view] = shown();
  expect(hidden(view!.url)).toBe(url.replace('f3Kd92x', '*'));
  expect(hidden(view!.headers)).toBe(headers.replace('one', '*').replace('two words', '*'));
  save(view!);
  expect(stored()[0]).toMatchObject({ headers, url });
});

test('the web pages that replies and timers quote keep their keys too, wherever the text goes', () => {
  const rank =
    'Password: cat! $(customapi https://rank.test/{user}?api_key=one) $(urlfetch https://rank.test/?u=$(touser)&api_key=two)';
  const say = (response: string, ...messages: string[]) =>
    store.updateSettings({
      sendaroBot: { customCommands: [{ id: 'c', name: '!rank', response }], timers: [{ id: 't', messages }] },
    } as never);
  const texts = ({ sendaroBot }: Store['settings']) => [
    sendaroBot.customCommands[0]!.response,
    ...sendaroBot.timers[0]!.messages,
  ];
  const stored = () => texts(store.settings);
  say(rank, 'Hi', rank.replace('two', 'three'));
  const [reply = '', hi = '', message = ''] = texts(store.safeSettings());
  expect([reply, message].map(hidden)).toEqual(Array(2).fill(rank.replace('one', '*').replace('two', '*')));
  say(`${message}!`, reply, hi);
  expect(stored()).toEqual([`${rank.replace('two', 'three')}!`, rank, 'Hi']);

  // A page that can't be asked without its key isn't asked at all.
  say(reply.replace('rank.test', 'evil.test'));
  expect(stored()[0]).not.toContain('one');
  expect(withoutLostPages(stored()[0]!)).toBe(
    'Password: cat! $(customapi ) $(urlfetch https://rank.test/?u=$(touser)&api_key=two)',
  );
});

test('what another bot wrote around a page hides its key no less', () => {
  const replies = [
    'It is $'.concat('{customapi.https://w.test/?q=$(queryescape {args})&appid=f3Kd92x}, {user}'),
    'Now $readapi(https://w.test/?token=f3Kd92x) and $(eval a = $(urlfetch json https://w.test/?key=f3Kd92x))',
  ];
  const customCommands = replies.map((response, index) => ({
    id: `c${index}`,
    name: `!c${index}`,
    response,
  }));
  store.updateSettings({ sendaroBot: { customCommands } } as never);
  const commands = () => store.safeSettings().sendaroBot.customCommands;
  expect(JSON.stringify(commands())).not.toContain('f3Kd92x');
  store.updateSettings({ sendaroBot: { customCommands: commands() } } as never);
  expect(store.settings.sendaroBot.customCommands.map(({ response }) => response)).toEqual(replies);
});

test('what a backup has masked is unchanged, at its own place and for its own website', () => {
  const timer = (...messages: string[]) => ({ sendaroBot: { timers: [{ id: 't', messages }] } }) as never;
  const quote = (key: string) => `$(customapi https://rank.test/?key=${key})`;
  store.updateSettings(timer('Hi', quote('one')));
  save(step);
  const masked = {
    ...step,
    url: `https://lamp.test/off?secret=new&token=${MASK}`,
    headers: `{"X-Api-Key": "${MASK}"}`,
    body: `{"unknown": "${MASK}"}`,
  };
  save(masked, { ...masked, id: 'other' });
  expect(stored()).toMatchObject([
    {
      url: 'https://lamp.test/off?secret=new&token=one',
      headers: '{"X-Api-Key": "two"}',
      body: '{"unknown": ""}',
    },
    { url: 'https://lamp.test/off?secret=new&token=', headers: '{"X-Api-Key": ""}' },
  ]);
  for (const other of [{ url: masked.url.replace('lamp', 'evil') }, { type: 'discord_embed' }]) {
    save(step);
    save({ ...masked, ...other });
    expect(JSON.stringify(stored())).not.toMatch(/one|two/);
  }
  store.updateSettings(timer('Hello', quote(MASK)));
  expect(store.settings.sendaroBot.timers[0]!.messages).toEqual(['Hello', quote('one')]);
});

test("a stranger's request that is nothing but keys holds nothing up", () => {
  const start = process.threadCpuUsage();
  save({ ...step, body: '/bot1:a'.repeat(20_000) });
  expect(hidden(shown()[0]!.body)).toBe('/bot1:*'.repeat(20_000));
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(2000);
});
