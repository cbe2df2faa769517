/*
 * Runs several servers side by side, each as one PC, against one local Sendaro, and checks what
 * their settings come to once they share an account. Each case makes an account of its own, waits
 * with `haveMet` until the account holds settings, and then lets a second PC sign in. The expected
 * outcome is cloned before that sign-in, and `endsWith` polls both stores until they match it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { SettingsPatch } from '#shared/settings/index.ts';
import { pickShared } from '../desktop/features/account/shares/bot/settings.ts';
import { SHARED_KEYS, shape } from '../desktop/features/account/shares/overlays/shape.ts';
import { type RunningServer, startServer } from './server.ts';
import { type Sendaro, startSendaro } from './services/sendaro.ts';
import { until } from './until.ts';

let sendaro: Sendaro;
const running = new Set<RunningServer>();

beforeAll(async () => {
  sendaro = await startSendaro();
});
afterAll(async () => {
  // The PCs end before Sendaro does, so none of them is still running when the service goes away.
  await Promise.all([...running].map(pc => pc.end()));
  await sendaro.stop();
});

async function newPc(settings: object) {
  const pc = await startServer({
    services: { sendaro: sendaro.address },
    // Settings go in while the server is prepared, so a PC has them before a test signs it in.
    prepare: store => store.updateSettings(settings as SettingsPatch),
  });
  running.add(pc);
  return pc;
}
type Account = ReturnType<Sendaro['signIns']['newAccount']>;
const signIn = (pc: RunningServer, { email, password }: Account) =>
  pc.inWindow('POST /api/relay/cloud/signin', { url: sendaro.address, email, password });

/** All that several PCs have in common. */
const shared = ({ store: { settings } }: RunningServer) => ({
  ...Object.fromEntries(SHARED_KEYS.map(key => [key, shape(key, settings[key])])),
  bot: pickShared(settings.sendaroBot),
});
/**
 * Only for the compiler: names the lists that a test splices and extends.
 */
type Shared = ReturnType<typeof shared> & {
  bot: { customCommands: object[]; timers: object[] };
  wheel: { items: object[] };
};
/**
 * Overlays and bot settings reach the account as separate copies, so both have to be there. A
 * revision of 0 counts as nothing stored.
 */
const haveMet = (account: Account) => {
  const { values, fromApp } = sendaro.copies.of(account).overlays;
  return fromApp && values.goals && sendaro.bot.of(account).rev > 0;
};

/**
 * The id is the bare name, so `discord` on two PCs is one command with two responses, not two
 * commands.
 */
const command = (name: string, response: string) => ({ id: name, name: `!${name}`, response });
const timer = (id: string) => ({ id, name: id, messages: [id] });
const slice = (label: string) => ({ label, weight: 1, color: '' });
/**
 * Shares only the `discord` command with `LAPTOP`; every other list entry is on one side alone.
 */
const MAIN = {
  fontSize: 30,
  chatStyle: 'minimal',
  wheel: { items: [slice('Sing')] },
  sendaroBot: {
    customCommands: [command('discord', 'discord.test/new'), command('cat', 'Meow')],
    timers: [timer('Follow!')],
    points: { name: 'owls' },
  },
};
/** Years old, and of another taste. */
const LAPTOP = {
  fontSize: 12,
  nativeTts: { enabled: true },
  wheel: { items: [slice('Dance')] },
  sendaroBot: {
    customCommands: [command('discord', 'discord.test/old'), command('dog', 'Woof')],
    timers: [timer('Old giveaway on Friday!')],
    commands: { uptime: { enabled: false } },
    greetings: { enabled: true },
    points: { name: 'coins' },
  },
};

let accounts = 0;
/**
 * The PC isn't signed in yet, because the order of sign-ins is what the cases vary.
 */
async function mainPc() {
  const account = sendaro.signIns.newAccount(`streamer-${++accounts}@example.com`);
  const main = await newPc(MAIN);
  return { main, account };
}
const notices = async (pc: RunningServer) =>
  (await pc.request('GET /api/notifications')).notifications.map(({ body }) => body).join();

/** Both end alike: the main PC as it was, with what only the other one had. */
async function endsWith(main: RunningServer, other: RunningServer, expected: object) {
  await expect.poll(() => shared(other), { timeout: 30_000 }).toEqual(expected);
  await expect.poll(() => shared(main), { timeout: 30_000 }).toEqual(expected);
}

test('an old laptop takes over the main PC’s set-up, and adds what only it has', async () => {
  const { main, account } = await mainPc();
  await signIn(main, account);
  await until(() => haveMet(account));
  // Cloned, so that the splice and pushes below can't touch objects the store may still hold.
  const expected = structuredClone(shared(main)) as Shared;
  const laptop = await newPc(LAPTOP);
  // Read before the sign-in, which changes the laptop's settings.
  const own = shared(laptop) as Shared;
  await signIn(laptop, account);
  // Behind its neighbour.
  expected.bot.customCommands.splice(1, 0, own.bot.customCommands[1]!);
  // The commands now stand as discord, dog, cat, with the main PC's response for discord; timers
  // and slices go to the end.
  expected.bot.timers.push(own.bot.timers[0]!);
  expected.wheel.items.push(own.wheel.items[0]!);
  await endsWith(main, laptop, expected);
  expect(await notices(laptop)).toMatch(/before-account-.*\.json/);
  expect(await notices(main)).toBe('');
});

test('a backup that is restored on a new PC sets nothing back on the main PC', async () => {
  const { main, account } = await mainPc();
  await signIn(main, account);
  await until(() => haveMet(account));
  const backup = await main.request('GET /api/backup/export');
  main.store.updateSettings({
    fontSize: 31,
    sendaroBot: {
      customCommands: [
        command('discord', 'discord.test/tonight'),
        command('cat', 'Meow'),
        command('owl', 'Hoo'),
      ],
    },
  } as unknown as SettingsPatch);
  // Both copies must hold the new values first, or the fresh PC could meet the account as it was
  // at the backup.
  await until(() => JSON.stringify(sendaro.bot.of(account).shared).includes('tonight'));
  await until(() => sendaro.copies.of(account).overlays.values.fontSize === 31);
  const expected = structuredClone(shared(main));
  const fresh = await newPc({});
  await fresh.request('POST /api/backup/restore', { backup });
  // Shows that the restore worked: this PC signs in with 30 while the account has 31.
  expect(fresh.store.settings.fontSize).toBe(30);
  await signIn(fresh, account);
  await endsWith(main, fresh, expected);
});

test('a fresh install takes over everything, whether it signs in after the main PC or before it', async () => {
  for (const isFirst of [false, true]) {
    const { main, account } = await mainPc();
    const expected = structuredClone(shared(main));
    const fresh = await newPc({});
    for (const pc of isFirst ? [fresh, main] : [main, fresh]) {
      await signIn(pc, account);
      // The second PC waits for the first one's settings, so the order of the loop is the order
      // the account sees.
      await until(() => haveMet(account));
    }
    await endsWith(main, fresh, expected);
    expect(await notices(fresh)).toBe('');
  }
});
