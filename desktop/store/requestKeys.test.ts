import { mkdirSync } from 'node:fs';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type ActionStep, stepPlace } from '#shared/settings/actions.ts';
import { newUserData, storeIn } from '../../test/store.ts';
import { SECRET_MASK as MASK } from './index.ts';
import type { Store } from './types.ts';

let store: Store;
let remove: () => void;
beforeEach(() => {
  const folder = newUserData();
  mkdirSync(folder.userData);
  remove = folder.remove;
  store = storeIn(folder.userData);
  store.init();
});
afterEach(() => {
  store.close();
  remove();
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

test('pages see a request as it was written, with the mask for each key, and may save it like that', () => {
  save(step);
  const [view] = shown();
  expect(view).toEqual({
    ...step,
    url: `https://lamp.test/on?token=${MASK}&by={user}`,
    headers: `{\n  "X-Api-Key": "${MASK}",\n  "Authorization": "Bearer {var.login}"\n}`,
    body: `[{"password": "${MASK}", "text": "{text}"}, {"password": "${MASK}"}]`,
  });
  save(view!);
  expect(stored()).toEqual([step]);
  // Another order in a new path, a renamed field, a new key and a cleared one.
  save({ ...step, url: 'https://lamp.test/on?token=one&secret=five' });
  save({ ...view!, url: `https://lamp.test/off?secret=${MASK}&token=${MASK}` });
  expect(stored()[0]!.url).toBe('https://lamp.test/off?secret=five&token=one');
  save(step);
  save({
    ...view!,
    url: `https://lamp.test/off?api_key=${MASK}`,
    headers: '{"X-Api-Key": "new"}',
    body: '{"password": ""}',
  });
  expect(stored()).toEqual([
    {
      ...step,
      url: 'https://lamp.test/off?api_key=one',
      headers: '{"X-Api-Key": "new"}',
      body: '{"password": ""}',
    },
  ]);
});

test('a key goes to no other host than it was saved for, and is back when the address is', () => {
  save(step);
  const [view] = shown();
  const leads = [
    'https://lamp.tes/on',
    'http://lamp.test/on',
    'https://evil.test\\@lamp.test/on',
    'https://lamp.test@evil.test/on',
    'https://lamp.test:81/on',
    '{var.host}/on',
  ];
  for (const url of leads) {
    save({ ...view!, url: `${url}?token=${MASK}` });
    expect(JSON.stringify(stored())).not.toMatch(/one|two|three|four|saved/);
  }
  save(view!);
  expect(stored()).toEqual([step]);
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
  expect(shown()[0]!.url).toBe(url.replaceAll('KEY', MASK));
  save(shown()[0]!);
  expect(stored()).toEqual([lamp]);
});

test('a key is known by its look too: services name theirs as they like', () => {
  const headers = '{"X-Auth": "one", "X-Hook": "two words", "Accept": "text/plain", "Client": "{var.id}"}';
  const url = 'https://lamp.test/on?a1=f3Kd92x&b2=on';
  save({ ...step, headers, url });
  const [view] = shown();
  expect(view!.url).toBe(url.replace('f3Kd92x', MASK));
  expect(view!.headers).toBe(headers.replace('one', MASK).replace('two words', MASK));
  save(view!);
  expect(stored()[0]).toMatchObject({ headers, url });
});

test('a reply that quotes a web page keeps its key too', () => {
  const rank =
    'Password: cat! $(customapi https://rank.test/{user}?api_key=one) $(urlfetch https://rank.test/?u=$(touser)&api_key=two)';
  const say = (response: string) =>
    store.updateSettings({ sendaroBot: { customCommands: [{ id: 'c', name: '!rank', response }] as never } });
  const stored = () => store.settings.sendaroBot.customCommands[0]!.response;
  say(rank);
  const view = store.safeSettings().sendaroBot.customCommands[0]!.response;
  expect(view).toBe(rank.replace('one', MASK).replace('two', MASK));
  say(`${view}!`);
  expect(stored()).toBe(`${rank}!`);
  say(view.replace('rank.test', 'evil.test'));
  expect(stored()).toBe(rank.replace('rank.test', 'evil.test').replace('one', ''));
});

test('so does the message of a timer, also when the one before it goes', () => {
  const quotes = ['rank.test', 'news.test'].map(host => `$(customapi https://${host}/?key=${host}-key)`);
  const save = (messages: string[]) =>
    store.updateSettings({ sendaroBot: { timers: [{ id: 't', messages }] as never } });
  const stored = () => store.settings.sendaroBot.timers[0]!.messages;
  save(['Hi', ...quotes]);
  const shown = store.safeSettings().sendaroBot.timers[0]!.messages;
  expect(shown.join()).not.toContain('-key');
  save(shown);
  expect(stored()).toEqual(['Hi', ...quotes]);
  save(shown.slice(2));
  expect(stored()).toEqual(quotes.slice(1));
});

test('of two keys for one host, a message of a timer never gets the other one', () => {
  const save = (messages: string[]) =>
    store.updateSettings({ sendaroBot: { timers: [{ id: 't', messages }] as never } });
  const stored = () => store.settings.sendaroBot.timers[0]!.messages;
  const shown = () => store.safeSettings().sendaroBot.timers[0]!.messages;
  const quote = (key: string) => `$(customapi https://rank.test/?key=${key})`;
  save([`A ${quote('one')}`, `B ${quote('two')}`, 'Hi']);
  save(shown().slice(1));
  expect(stored()).toEqual([`B ${quote('two')}`, 'Hi']);

  save([quote('three'), quote('four')]);
  const [, last] = shown();
  save(shown().map(text => `${text}!`));
  expect(stored()).toEqual([`${quote('three')}!`, `${quote('four')}!`]);
  save([last!]);
  expect(stored()).toEqual([quote('')]);
  // The page still shows the mask.
  save([last!]);
  expect(stored()).toEqual([quote('')]);
});

test('a copy of a step has the same keys, also once the step is gone', () => {
  const twin = { ...step, id: 't', url: step.url.replace('one', 'another') };
  save(step, twin);
  const copies = shown().map(view => ({ ...view, id: `${view.id}2`, copyOf: stepPlace('a', view.id) }));
  save();
  save(...copies);
  expect(stored()).toEqual([
    { ...step, id: 's2' },
    { ...twin, id: 't2' },
  ]);
  save({ ...copies[0]!, copyOf: 'unknown', id: 's3' });
  expect(stored()[0]!.url).toBe('https://lamp.test/on?token=&by={user}');
});

test("a stranger's request that is nothing but keys holds nothing up", () => {
  const start = process.threadCpuUsage();
  save({ ...step, body: '/bot1:a'.repeat(20_000) });
  expect(shown()[0]!.body).toBe(`/bot1:${MASK}`.repeat(20_000));
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(2000);
});
