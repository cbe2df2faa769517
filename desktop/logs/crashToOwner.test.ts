import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Sendaro, startSendaro } from '../../test/services/sendaro.ts';
import { createSendaroService } from '../connectors/sendaroService.ts';
import { createCrashToOwner, mainProcessCrash } from './crashToOwner.ts';

let sendaro: Sendaro;
let enabled = true;
const open = () =>
  createCrashToOwner({
    service: createSendaroService({ addresses: { sendaro: sendaro.address }, account: () => null }),
    version: '1.2.3',
    enabled: () => enabled,
  });

beforeEach(async () => {
  sendaro = await startSendaro();
  enabled = true;
});
afterEach(() => sendaro.stop());

test('a summary says what broke and where, without the name of the user', async () => {
  const send = open();
  const message = "Cannot find\n  'C:\\Users\\Ann\\x.js'";
  expect(send({ message, stack: 'at /home/ann/x.js', source: 'main uncaughtException' })).toBe(true);
  expect(send({ message: message.replace('\n', ' ') })).toBe(false);
  expect(
    send({
      message: 'Other',
      url: 'http://127.0.0.1:1/?view=docks',
      componentStack: '\n  ChatList (http://127.0.0.1:1/a.js:1:2)\n  App',
    }),
  ).toBe(true);
  await expect.poll(() => sendaro.state.crashes).toHaveLength(2);
  expect(sendaro.state.crashes).toEqual(
    expect.arrayContaining([
      {
        message: "Cannot find 'C:\\Users\\[user]\\x.js'",
        source: 'Sendaro app 1.2.3: main uncaughtException',
        stack: 'at /home/[user]/x.js',
        page: 'app',
      },
      { message: 'Other', source: 'Sendaro app 1.2.3: renderer, ChatList', stack: '', page: 'app/docks' },
    ]),
  );
});

test('five distinct crashes a run, also when the service is away, and none from a practice copy', async () => {
  const send = open();
  sendaro.trouble('/api/client-error', { status: 500 });
  enabled = false;
  expect(send({ message: 'quiet' })).toBe(false);
  enabled = true;
  expect([' ', ...'abcdef'].map(message => send({ message }))).toEqual([
    false,
    true,
    true,
    true,
    true,
    true,
    false,
  ]);
  await expect.poll(() => sendaro.requests).toHaveLength(5);
});

test("a page's crash, which its own route reports, is none of the main process", () => {
  const crash = { kind: 'unhandledRejection', message: 'x' };
  expect(mainProcessCrash(crash)).toMatchObject({ message: 'x', source: 'main unhandledRejection' });
  expect(mainProcessCrash({ ...crash, url: null })).toBeNull();
  expect(mainProcessCrash({ kind: 'renderProcessGone' })).toBeNull();
});
