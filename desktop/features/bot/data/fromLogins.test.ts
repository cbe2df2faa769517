import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { fill } from '#shared/fill.ts';
import type { ChatLine } from '#shared/records.ts';
import { line } from '../../../../test/hub.ts';
import { keeperIn } from '../../../../test/keeper.ts';
import { normalize } from '../../../platforms/index.ts';
import { createBets } from '../commands/bets.ts';
import { createBotData } from './index.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'bot-data-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

/** As the last version with one balance for each login wrote it, while a bet was running. */
const OLDER =
  '{"counters":{"deaths":3},"quotes":[{"id":1,"text":"hi","addedBy":"","game":"","at":1798814379935}],"quoteSeq":1,' +
  '"points":{"ann":400,"carla":50,"bob smith":7,"__proto__":5},"watch":{"ann":3600,"carla":600,"dan":300},' +
  '"changes":{"carla":{"points":-30,"watch":0},"ann":{"points":-100,"watch":0}},' +
  '"exchange":{"account":"a@b.c","pointsMet":true,"pointsSeq":4,"pointsOut":null,"others":{}},' +
  '"bet":{"status":"open","options":[{"label":"Win","stakes":{"carla":30}},{"label":"Lose","stakes":{"ann":100}}]}}';

/**
 * The first platform is where a login's balance goes; any further one is remembered as a place
 * where the same name may be somebody else.
 */
const HOMES: Record<string, string[]> = {
  ann: ['twitch', 'kick'],
  carla: ['kick'],
  'bob smith': ['youtube'],
};
/**
 * Object.hasOwn keeps the login "__proto__" from finding the prototype here; like other logins
 * that aren't listed, it falls back to Twitch.
 */
const start = () =>
  createBotData(keeperIn(folder), login => (Object.hasOwn(HOMES, login) ? HOMES[login]! : ['twitch']));
type Data = ReturnType<typeof start>;
const write = (data: Data, platform: ChatLine['platform'], user: string, userId: string) =>
  data.meet(normalize(line({ platform, user, userName: undefined, userId, text: 'hi' })));

it('gives every balance of a login to one viewer, and loses nothing', () => {
  writeFileSync(join(folder, 'bot-data.json'), OLDER);
  const first = start();
  const has = ({ getPoints, getWatch }: Data, ...viewers: string[]) =>
    viewers.map(viewer => [getPoints(viewer), getWatch(viewer)]);
  // Each login's whole balance lies with a single viewer on its first platform: Ann's 400 on
  // Twitch, and nothing on Kick.
  expect(has(first, 'twitch:@ann', 'kick:@carla', 'youtube:@bob smith', 'twitch:@__proto__')).toEqual([
    [400, 3600],
    [50, 600],
    [7, 0],
    [5, 0],
  ]);
  // Others of her name come first.
  write(first, 'kick', 'Ann', '6');
  write(first, 'twitch', 'Carla', '5');
  // The same name on another platform doesn't claim the balance, even when its owner writes first.
  expect(has(first, 'kick:6', 'twitch:5')).toEqual([
    [0, 0],
    [0, 0],
  ]);
  // From here on the file has viewers, so the next start reads them directly and doesn't convert
  // logins again.
  first.persistNow();

  const data = start();
  write(data, 'twitch', 'Ann', '1');
  write(data, 'kick', 'carla', '7');
  write(data, 'youtube', '@Bob Smith', 'UCb');
  expect(has(data, 'twitch:1', 'kick:7', 'youtube:UCb', 'twitch:@dan')).toEqual([
    [400, 3600],
    [50, 600],
    [7, 0],
    [0, 300],
  ]);
  // The stakes followed their owners too. Carla's 30 is the only stake on the first option, so she
  // wins the whole pot of 30 + 100, and her 50 points become 180.
  expect(createBets(data, { t: fill }, String).resolveBet(1)).toEqual({
    label: 'Win',
    winners: 1,
    pot: 130,
    paid: 130,
  });
  expect([data.getPoints('kick:7'), data.getCounter('deaths'), data.quoteCount()]).toEqual([180, 3, 1]);
  expect(data.exchange()).toMatchObject({ pointsSeq: 4 });
  // The account hears of them by the logins that it knows.
  const rows = [data, data].flatMap(({ takePointChanges }) => takePointChanges().rows);
  expect(rows).toEqual([
    { login: 'carla', points: -30, watch: 0 },
    { login: 'ann', points: -100, watch: 0 },
    { login: 'carla', points: 130, watch: 0 },
  ]);
  // Dan is missing from the list, as he has watch time but no points.
  expect(data.topPoints()).toMatchObject([{ login: 'ann', amount: 400 }, { login: 'carla' }, {}, {}]);
});

it('pays what a bet wins to whose points were staked, also once two are no longer one person', () => {
  const data = start();
  write(data, 'twitch', 'Ann', '1');
  write(data, 'kick', 'Ann', '6');
  data.addPoints('twitch:1', 100);
  data.addPoints('kick:6', 50);
  // Together they have 100 + 50 = 150 points, and either of them can stake from all of it.
  data.setSame('twitch:1', 'kick:6', true);
  const bets = createBets(data, { t: fill }, String);
  bets.openBet('a | b');
  bets.placeBet('kick:6', 2, '10');
  // Whoever changes sides takes back what both had staked.
  expect(bets.placeBet('twitch:1', 1, '120')).toEqual({ label: 'a', stake: 120 });
  // The 10 on the second option went back before the 120 was taken, so that option is empty. Two
  // linked viewers count as one bettor.
  expect(bets.betStatus()?.options).toMatchObject([{ total: 120, bettors: 1 }, { total: 0 }]);
  data.setSame('twitch:1', 'kick:6', false);
  // Neither had 120 alone, so the stake was drawn from both; apart, they are two bettors.
  expect(bets.betStatus()?.options[0]?.bettors).toBe(2);
  expect(bets.resolveBet(1)).toEqual({ label: 'a', winners: 2, pot: 120, paid: 120 });
  // With nothing on the other side, each gets back exactly what was taken from them, and not an
  // equal share.
  expect(['twitch:1', 'kick:6'].map(data.getPoints)).toEqual([100, 50]);
});

it('is read by an older version, and takes back what that has counted', () => {
  writeFileSync(join(folder, 'bot-data.json'), OLDER);
  const first = start();
  write(first, 'twitch', 'Ann', '1');
  write(first, 'kick', 'Ann', '6');
  first.addPoints('kick:6', 70);
  first.setSame('kick:6', 'twitch:1', true);
  // The start further down takes its viewers and links from the keeper's copy, because the file
  // itself will hold only logins by then. So the copy must have this form too.
  first.persistNow();
  first.persistNow();

  // What an older version knows is all that it writes.
  const { points, watch, quotes, quoteSeq, counters, changes, bet } = JSON.parse(
    readFileSync(join(folder, 'bot-data.json'), 'utf8'),
  );
  // For older versions the balances of one name are added up: 400 on Twitch and 70 on Kick make
  // 470 for Ann. The 70 don't show among the changes.
  expect([points, watch.ann, changes.ann]).toEqual([
    { ...JSON.parse(OLDER).points, ann: 470 },
    3600,
    { points: -100, watch: 0 },
  ]);
  expect(bet.options.map(({ stakes }: { stakes: object }) => stakes)).toEqual([{ carla: 30 }, { ann: 100 }]);
  // Plays the older version: Ann spends 450 of 470, Carla earns 10, and Eve is new. The object
  // written below has no viewers, which is how the next start recognizes it.
  Object.assign(points, { ann: points.ann - 450, carla: 60, eve: 9 });
  const older = { counters, quotes, quoteSeq, points, watch, changes };
  writeFileSync(join(folder, 'bot-data.json'), JSON.stringify(older));

  const data = start();
  // Both of Ann's viewers show 20, as they are still linked. Eve was unknown and gets a viewer on
  // her home platform.
  expect(['twitch:1', 'kick:6', 'kick:@carla', 'twitch:@eve'].map(data.getPoints)).toEqual([20, 20, 60, 9]);
  expect(data.getWatch('kick:6')).toBe(3600);
  data.setSame('kick:6', 'twitch:1', false);
  // The 450 were taken from one viewer after the other: all 400 of "twitch:1", then 50 of the 70
  // of "kick:6".
  expect(['twitch:1', 'kick:6'].map(data.getPoints)).toEqual([0, 20]);
});

it('counts what another PC has of a copied folder once', () => {
  const here = start();
  here.addPoints('twitch:@ann', 5);
  here.persistNow();
  // Both start from the same file, so both hold the same unsent batch of 5 points, and each adds 1
  // point in a batch of its own.
  const copy = start();
  const restarted = start();
  for (const data of [copy, restarted]) data.addPoints('twitch:@ann', 1);
  restarted.persistNow();
  const again = start();
  const batches = [copy, copy, again, again].map(data => data.takePointChanges());
  expect(batches.map(({ rows }) => rows[0]!.points)).toEqual([5, 1, 5, 1]);
  // Four batches but three ids: the 5 points carry the same id on both sides, by which they can be
  // told apart from new ones and counted once.
  expect(new Set(batches.map(({ batch }) => batch)).size).toBe(3);
  expect([copy, again].map(data => data.hasPointChanges())).toEqual([false, false]);
});

it('leaves it to the streamer whether two of one name are one person', () => {
  writeFileSync(join(folder, 'bot-data.json'), OLDER);
  const data = start();
  write(data, 'kick', 'ann', '6');
  data.addPoints('kick:6', 10);
  const others = [{ viewer: 'kick:6', login: 'ann' }];
  // The 400 points went to Twitch, but Kick was named as a home too, so whoever has that name
  // there is offered as a possible owner.
  const asked = { viewer: 'twitch:@ann', login: 'ann', amount: 400, others };
  expect(data.namesakes(5)).toEqual([asked]);
  data.setSame('kick:6', 'twitch:@ann', true);
  // The answer settles the question, and the two now share 400 + 10 points.
  expect([data.namesakes(5), data.getPoints('kick:6')]).toEqual([[], 410]);
  write(data, 'twitch', 'ann', '1');
  expect([data.personOf('kick:6'), data.addPoints('kick:6', -50)]).toEqual(['twitch:1', 360]);
  // A stake of one is the other's.
  const bets = createBets(data, { t: fill }, String);
  // The file already had 100 of Ann's on this option, and the 60 are added to them.
  expect(bets.placeBet('kick:6', 2, '60').stake).toBe(160);
  bets.cancelBet();
  data.setSame('kick:6', 'twitch:1', false);
  // Cancelling returns the 160 to the 300 that were left. All of it is on Twitch, since the 10
  // points from Kick went with the 50 taken before.
  expect([data.getPoints('kick:6'), data.getPoints('twitch:1')]).toEqual([0, 460]);
});
