import { afterEach, expect, test, vi } from 'vitest';
import { fakePartition, fakeShell } from '../../../test/shell.ts';
import { createInstagramAuth } from './index.ts';

const SITE = 'https://www.instagram.com';
const me = { pk: '7', username: ' luma ', full_name: 'Luma', profile_pic_url: '' };

afterEach(() => void vi.useRealTimers());

/** Also past the files that are read on the way. */
async function pass(ms: number) {
  await vi.advanceTimersByTimeAsync(ms);
  await vi.dynamicImportSettled();
  await vi.advanceTimersByTimeAsync(0);
}

/** A sign-in window whose page a test leads and answers for. */
function start() {
  vi.useFakeTimers();
  const web = fakePartition();
  const { shell, made } = fakeShell({ partition: () => web.partition });
  const auth = createInstagramAuth({
    shell,
    t: (text, values) => text.replace('{detail}', String(values?.detail)),
    language: () => 'pt-BR',
    address: SITE,
  });
  const signingIn = auth.startInteractiveLogin();
  const result = signingIn.then(
    ({ user }) => user,
    (error: Error) => error.message,
  );
  const window = made[0]!;
  let looks = 0;
  const answer = { now: { pending: false, signedIn: true, me } as unknown };
  window.asks.answer = () => {
    looks++;
    if (answer.now instanceof Error) throw answer.now;
    return answer.now;
  };
  const show = async (path: string) => {
    window.now.address = SITE + path;
    window.emit('navigated', window.now.address);
    await pass(0);
  };
  const signIn = () => {
    for (const [name, value] of Object.entries({ sessionid: 'secret', ds_user_id: '7' }))
      web.set(name, value, '.instagram.com');
  };
  return { auth, web, window, result, answer, show, signIn, looks: () => looks };
}

test('signs in once the page greets the account of the cookies', async () => {
  const { auth, window, result, show, signIn, looks } = start();
  expect(window.told).toEqual([`load ${SITE}/accounts/login/?hl=pt-br`]);
  await expect(auth.startInteractiveLogin()).rejects.toThrow('login window already open');
  expect(window.told.at(-1)).toBe('focus');
  await show('/accounts/two_factor/');
  signIn();
  await show('/accounts/onetap/?next=x');
  expect(looks()).toBe(0);
  await show('/');
  expect(await result).toEqual({ id: '7', username: 'luma', fullName: 'Luma', avatarUrl: '' });
  expect(window.now.destroyed).toBe(true);
});

test('gives up after three failures, or when the streamer closes the window', async () => {
  const failing = start();
  failing.answer.now = { pending: false, signedIn: true, me: { ...me, pk: '8' } };
  await failing.show('/');
  failing.signIn();
  await pass(0);
  // While it waits for the next try, nothing else starts one.
  await failing.show('/');
  expect(failing.looks()).toBe(1);
  await pass(1500);
  await pass(2999);
  expect(failing.looks()).toBe(2);
  await pass(1);
  expect(await failing.result).toBe(
    "Instagram login validation failed: Sendaro could not read the signed-in account from Instagram's page.",
  );

  const closed = start();
  await closed.show('/accounts/login/');
  closed.window.close();
  expect(await closed.result).toBe('login window closed before login completed');
});
