/*
 * Drives the chat reader with a fake clock and collects what it speaks as plain strings. Rows get
 * rising ids, since the reader takes a row as new when its id is above the last one it handled.
 * The open helper starts the reader on what is there already, and update hands it the chat after
 * each change.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { normalize } from '../../../desktop/platforms/normalize.ts';
import type { FeedRow } from '../feed.ts';
import { createReadOut } from './readOut.ts';

beforeEach(() => {
  vi.useFakeTimers();
});

let lastId = 0;
const row = (user: string, fields: object = {}) =>
  ({
    ...normalize({ platform: 'kick', user, text: 'hello', ...fields } as unknown as ShownMessage),
    id: ++lastId,
  }) as FeedRow;

function open(lines: FeedRow[] = []) {
  const said: string[] = [];
  const readOut = createReadOut(text => said.push(text));
  const chat = { lines, support: [] as FeedRow[], isFrozen: false };
  readOut.start(chat);
  return {
    said,
    // A new object each time: the reader holds on to the last chat and compares its isFrozen with
    // the new one, which an object changed in place would hide.
    update: (change: Partial<typeof chat>) => readOut.update({ ...Object.assign(chat, change) }),
  };
}

test('in a chat of ten lines a second every supporter is heard within seconds, and some of the lines', () => {
  const { said, update } = open([row('Old')]);
  const lines: FeedRow[] = [];
  const support: FeedRow[] = [];
  const paid = { kind: 'event', type: 'superchat', platform: 'youtube', value: '$20.00' };
  for (let at = 1; at <= 600; at++) {
    lines.push(row(`Viewer${at}`));
    if (at % 100 === 0) support.push(row(`Giver${at}`, { ...paid, text: at === 100 ? 'hi mum' : '' }));
    update({ lines: lines.slice(-300), support: [...support] });
    vi.advanceTimersByTime(100);
  }
  vi.advanceTimersByTime(5000);
  // Its 20 letters take 300 + 20 * 60 = 1500 ms, so about 15 more lines come while this one is
  // read.
  expect(said[0]).toBe('Kick, Viewer1: hello');
  const given = said.filter(text => text.startsWith('Giver'));
  expect(given).toHaveLength(6);
  expect(given.slice(0, 2)).toEqual([
    'Giver100 sent a Super Chat $20.00: hi mum',
    'Giver200 sent a Super Chat $20.00',
  ]);
  // What was left out is counted, and what is read is new.
  const read = said.filter(text => text.startsWith('Kick'));
  expect(read.length).toBeGreaterThan(20);
  const lastRead = read.at(-1)!;
  expect(Number(/\d+/.exec(lastRead))).toBeGreaterThan(400);
  const left = said.map(text => Number(/^(\d+) more$/.exec(text)?.[1] ?? 0));
  expect(left.reduce((sum, count) => sum + count)).toBeGreaterThan(400);
});

test('what a moderator removes before its turn is never heard, nor what the streamer reads by themselves', () => {
  const { said, update } = open();
  const [first, slur, third] = ['Ann', 'Troll', 'Zed'].map(user => row(user));
  update({ lines: [first!, slur!, third!] });
  // Ann takes 1260 ms to read, so Troll is still waiting when the row goes.
  update({ lines: [first!, third!] });
  vi.advanceTimersByTime(10_000);
  expect(said).toEqual(['Kick, Ann: hello', 'Kick, Zed: hello']);
  update({ isFrozen: true });
  // Bob comes during the pause: he is counted for "1 new" and skipped.
  update({ lines: [row('Bob')] });
  update({ isFrozen: false, lines: [row('Cid')] });
  expect(said.slice(2)).toEqual(['Paused', '1 new', 'Kick, Cid: hello']);
});
