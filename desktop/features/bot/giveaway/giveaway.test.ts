/*
 * Runs a giveaway against a new user data folder in each test, feeding it chat lines through
 * `enter` and reading the outcome from `status()`. Since every `open` starts from nothing, one
 * test can go through several giveaways in a row. The restart test builds a second giveaway on the
 * same folder, so that only what reached the disk carries over. The last test puts the show around
 * the giveaway, with a wheel and a chat made up here whose answers it switches as it goes.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ChatLine } from '#shared/records.ts';
import { line } from '../../../../test/hub.ts';
import { keeperIn } from '../../../../test/keeper.ts';
import { newUserData } from '../../../../test/store.ts';
import { viewerWords } from '../../../../test/viewerWords.ts';
import { createGiveaway, type Giveaway } from './index.ts';
import { createGiveawayShow } from './show.ts';

let home: ReturnType<typeof newUserData>;
let giveaway: Giveaway;
beforeEach(() => {
  home = newUserData();
  giveaway = createGiveaway(keeperIn(home.userData));
});
afterEach(() => home.remove());

/**
 * Goes the way of a real chat line: `onMessage` decides by itself whether it enters anybody, so a
 * call here may well change nothing.
 */
const enter = (user: string, fields: Partial<ChatLine> = {}) =>
  giveaway.onMessage(line({ user, text: '!enter', ...fields }));

it('takes whoever types the keyword, once on each platform', () => {
  // Typed before anything is open, so it must not turn up among the entrants below.
  enter('Early');
  // A keyword of blanks trims to nothing and falls back to "!enter"; 25 chances are cut to the
  // limit of 10.
  expect(giveaway.open({ keyword: '  ', subLuck: 25 })).toMatchObject({ keyword: '!enter', subLuck: 10 });
  // The exclamation mark is the full-width one of East Asian keyboards, with capitals and blanks
  // around it: it still counts as "!enter".
  enter('Ann', { text: ' ！ENTER ' });
  // Same platform and, by its login key, the same viewer: this replaces the entry instead of
  // adding one. On Kick, the next line, Ann is somebody else.
  enter('Ann', { userName: 'ann' });
  enter('Ann', { platform: 'kick' });
  enter('Bob', { text: '!enter please' });
  enter('Cleo', { text: '!entered' });
  // Viewers there have no login, and two of them may be called the same.
  for (const platformUserId of ['UC1', 'UC2', 'UC2']) enter('Alex', { platform: 'youtube', platformUserId });
  // Twitch has Ann and Bob, Kick the other Ann, and YouTube two called Alex: UC2 typed it twice
  // and counts once. Names repeat here because the entries are told apart by platform and login.
  expect(giveaway.status()).toMatchObject({
    entrants: ['Ann', 'Ann', 'Bob', 'Alex', 'Alex'],
    byPlatform: { twitch: 2, kick: 1, youtube: 2 },
  });
  // Without a "!" in front the keyword has to be the whole message, in whatever case: "hype"
  // enters Dan, "hype for tonight" doesn't enter Eve. Opening again has also dropped everybody
  // from before.
  giveaway.open({ keyword: 'Hype' });
  enter('Dan', { text: 'hype' });
  enter('Eve', { text: 'hype for tonight' });
  expect(giveaway.status().entrants).toEqual(['Dan']);
  // The keyword is matched as typed and in its plain letters, so "!udzial" enters too; "!udzia"
  // lacks a letter and is neither. Each text doubles as the name, which shows which ones got in.
  giveaway.open({ keyword: '!udział' });
  for (const text of ['!UDZIAŁ', '!udzial', '!udzia']) enter(text, { text });
  expect(giveaway.status().entrants).toEqual(['!UDZIAŁ', '!udzial']);
});

it('leaves out whom the rules leave out, and counts them once', () => {
  // "No!" isn't written like the id of a platform and is left out of the rules. The others are
  // kept, because at least one of them is switched off.
  const { rules } = giveaway.open({ who: 'subs', platforms: { twitch: true, kick: false, 'No!': false } });
  expect(rules).toEqual({ who: 'subs', platforms: { twitch: true, kick: false } });
  enter('Vip', { role: 'vip' });
  enter('Vip', { role: 'vip' });
  enter('Sub', { platform: 'kick', isSubscriber: true });
  enter('Member', { platform: 'youtube', role: 'member' });
  // Vip is no subscriber and counts once for two tries; Sub is one, but on Kick, which is off:
  // that makes 2. YouTube isn't named in the rules, and what isn't named may enter.
  expect(giveaway.status()).toMatchObject({ entrants: ['Member'], notEligible: 2 });
  // With no platform switched off there is nothing to restrict, so the list becomes null.
  expect(giveaway.open({ platforms: { twitch: true } }).rules).toEqual({ who: 'everyone', platforms: null });
});

it('lets nobody win twice, through a crash and a damaged file', () => {
  giveaway.open();
  for (const user of ['Ann', 'Bob', 'Cleo']) enter(user);
  // Entering only marks the file as changed, while drawing writes it at once. This draw therefore
  // puts the three entrants on the disk along with the winner.
  const first = giveaway.draw()!;
  // As after a crash: nothing was written since.
  const restarted = createGiveaway(keeperIn(home.userData));
  expect(restarted.status()).toMatchObject({ open: true, restored: true, count: 3, lastWinner: first.name });
  // One winner from before the restart and two from after it must make up all three names,
  // whatever the order. A winner lost on the way could be drawn again and would show up twice.
  const winners = [first, restarted.draw(), restarted.draw()].map(winner => winner?.name);
  expect(winners.sort()).toEqual(['Ann', 'Bob', 'Cleo']);
  expect([restarted.draw(), restarted.status().remaining]).toEqual([null, 0]);
  expect(restarted.reset()).toMatchObject({ open: false, count: 0, winners: [], restored: false });

  const file = join(home.userData, 'giveaway.json');
  expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({ entries: [], lastWinner: null });
  // Without the backup, only the half-written JSON is left to load, and a new, closed giveaway has
  // to come of it. `rmSync` throws for a missing file, so this also needs the backup to exist.
  rmSync(`${file}.bak`);
  writeFileSync(file, '{"open":tr');
  expect(createGiveaway(keeperIn(home.userData)).status()).toMatchObject({ open: false, restored: false });
});

it('gives subscribers more chances, and shows no more names than a wheel can', () => {
  giveaway.open({ subLuck: 10 });
  for (let viewer = 0; viewer < 500; viewer++) {
    enter(`Viewer ${viewer}`);
    enter(`Sub ${viewer}`, { role: 'vip' });
  }
  const winners = Array.from({ length: 60 }, () => giveaway.draw()!);
  // VIPs have the subscribers' chances: 500 times 10 against 500 times 1, about 91% of the pool.
  // Some 54 of 60 winners are to be expected, and about 30 if all had equal chances; 42 lies well
  // away from both.
  expect(winners.filter(({ sub }) => sub).length).toBeGreaterThan(42);

  const winner = giveaway.draw()!;
  const { labels, winnerIndex } = giveaway.wheelSlices(winner);
  // Fifteen others and the winner fill the 16 slices. The winner has already left those who
  // remain, so no name appears twice.
  expect([labels.length, labels[winnerIndex], new Set(labels).size]).toEqual([16, winner.name, 16]);
});

it('names the winner nowhere before the wheel has landed, and one winner at a time', async () => {
  const posted: string[] = [];
  const wheel = {
    // Read when the wheel is asked, not here: setting `open` further down closes the overlay for
    // later draws.
    isOpen: () => open,
    isSpinning: () => false,
    reveal: vi.fn((_labels: readonly string[]) => ({ ok: true as const, durationMs: 50 })),
  };
  let open = true;
  let isFull = false;
  let isInvited = () => false;
  const show = createGiveawayShow({
    giveaway,
    postChat: async (platform, text, { isPast }) => {
      // Every post replaces this, so it answers for the latest one. Whoever needs an earlier one
      // has to keep it, as `invitation` does.
      isInvited = () => !isPast?.();
      posted.push(`${platform}: ${text}`);
      if (isFull) return new Promise(() => {});
      return platform === 'youtube' ? { ok: false, error: 'offline' } : { ok: true };
    },
    maySay: (place, words) => place !== 'stream' || words !== 'ann',
    platforms: ['twitch', 'youtube', 'kick'],
    canPost: platform => platform !== 'tiktok',
    wheel,
    viewerWords,
    t: text => text,
  });
  const draw = (reveal = true) => show.draw({ reveal, quiet: false });
  expect(await draw()).toEqual({ ok: false, error: 'Nobody has entered yet.' });
  expect((await show.open({ who: 'subs', platforms: { kick: false } })).announced).toEqual([
    { platform: 'twitch', ok: true, error: '' },
    { platform: 'youtube', ok: false, error: 'offline' },
  ]);
  expect(isInvited()).toBe(true);
  expect(posted.splice(0)[0]).toBe(
    'twitch: 🎉 Giveaway open! Type !enter to enter (subscribers and members only).',
  );

  const invitation = isInvited;
  enter('Ann', { platform: 'tiktok', role: 'sub' });
  enter('@Bob', { platform: 'youtube', role: 'sub' });
  // Not awaited: the call runs on until the wheel turns, so the next lines see the draw halfway.
  // The winner is picked by then, yet the view still has 2 remaining and no winner.
  const first = draw();
  expect(await draw()).toEqual({ ok: false, error: 'A draw is already in progress.' });
  expect(show.view()).toMatchObject({ lastWinner: null, winners: [], remaining: 2 });
  // Where it still waits for its turn, nobody is invited any more.
  expect(invitation()).toBe(false);
  expect(posted).toEqual([]);
  expect(await first).toMatchObject({ ok: true, revealed: true, revealSkipped: '', remaining: 1 });
  // No overlay shows a name that the filters know.
  expect(new Set(wheel.reveal.mock.lastCall?.[0])).toEqual(new Set(['@Bob', '•••']));
  expect(posted.splice(0)).toEqual([expect.stringMatching(/^youtube: 🎉 Winner: @\w+! Congrats!$/)]);

  // The second of two entrants wins, and a wheel with a single slice doesn't turn. The draw counts
  // all the same, which is why the next one finds nobody.
  expect(await draw()).toMatchObject({
    revealed: false,
    revealSkipped: expect.stringContaining('one person left'),
  });
  expect((await draw()).ok).toBe(false);
  giveaway.open();
  enter('Ann');
  open = false;
  // One entrant again, but whether an overlay is open is asked first, so that is the reason given.
  expect(await draw()).toMatchObject({ revealSkipped: expect.stringContaining('no wheel overlay is open') });
  expect(wheel.reveal).toHaveBeenCalledTimes(1);

  // YouTube's turn comes in a minute: nobody waits for it with the next draw.
  isFull = true;
  giveaway.open();
  enter('Ann', { platform: 'youtube' });
  enter('Bob', { platform: 'youtube' });
  // The post never settles, so the answer comes after the show's limit of two seconds, in real
  // time. The draw is over then, and the next one isn't refused.
  expect(await draw(false)).toMatchObject({
    announced: [{ platform: 'youtube', waits: true }],
    remaining: 1,
  });
  expect(await draw(false)).toMatchObject({ ok: true, remaining: 0 });
});
