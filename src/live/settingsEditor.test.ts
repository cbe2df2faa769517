/*
 * Checks how the settings editor merges the streamer's edits with what the server and other pages
 * save. `open()` joins a real editor and slice to a fake server, whose fields a test changes to
 * delay, refuse, tidy or drop a save. An edit shows in `now()` at once, reaches the fake `save`
 * after the editor's wait, and returns as a frame through `tell`. Nothing is shared between two
 * calls of `open()`. A test has to call `tell` before it edits, or the edit is turned down. Time
 * is faked, so requests move on only when the timers are advanced.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Edit, withEdits } from '#shared/settings/edits.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import type { CustomCommand } from '#shared/settings/sendaroBot/commands.ts';
import { createSettingsEditor } from './settingsEditor.ts';
import { createSlices } from './slice.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** An editor with a server that keeps what it is sent and tells every page, as the real one does. */
function open() {
  // Draws within the change itself, so these tests need no display frames.
  const { settings } = createSlices({ settings: DEFAULTS.settings as Settings }, draw => draw());
  const server = {
    settings: structuredClone(DEFAULTS.settings) as Settings,
    up: true,
    delay: 0,
    answerMs: 0,
    most: Number.POSITIVE_INFINITY,
    refuses: '',
    // Judges one edit at a time and is answered with its index, while `refuses` turns down a whole
    // save with a 403.
    refuse: (_: Edit) => false,
    tidy: (all: Settings) => all,
  };
  const posts: (readonly Edit[])[] = [];
  const refused = vi.fn();
  const editor = createSettingsEditor({
    settings,
    onRefused: refused,
    async save(edits, id) {
      // Noted before the outcome is known, so `posts` counts failed attempts too.
      posts.push(edits);
      // Through JSON, as over a network: a deletion loses its `to: undefined` on the way and
      // arrives with `at` alone. The order of the edits survives, so the indexes in `refused` fit
      // both lists.
      const sent = JSON.stringify(edits);
      await new Promise(resolve => setTimeout(resolve, server.delay));
      if (!server.up) return { ok: false };
      if (sent.length > server.most) return { ok: false, status: 413 };
      if (edits.every(({ at: [key] }) => key === server.refuses)) return { ok: false, status: 403 };
      const refused = edits.flatMap((edit, index) => (server.refuse(edit) ? [index] : []));
      const taken = (JSON.parse(sent) as Edit[]).filter((_, index) => !refused.includes(index));
      // The frame comes before the answer, so the editor has already stored the server's values
      // when it reads `refused` and takes edits back to them.
      tell(server.tidy(withEdits(server.settings, taken)), id);
      await new Promise(resolve => setTimeout(resolve, server.answerMs));
      // Left out when nothing was refused: the editor takes any list, even an empty one, as a sign
      // that not all was saved.
      return { ok: true, ...(refused.length > 0 && { refused }) };
    },
  });
  /** Somebody saved. */
  function tell(patch: Partial<Settings>, id?: string) {
    // Cloned here and again for the editor, so that each frame consists of new objects, and no
    // part can stay the same object just because both sides share it.
    server.settings = structuredClone({ ...server.settings, ...patch });
    editor.takeSettings(structuredClone(server.settings), id);
  }
  return { editor, server, posts, refused, tell, now: () => settings.now() };
}
/**
 * Outlasts the editor's 250 ms wait, and the answer too while `delay` and `answerMs` are 0. With a
 * longer delay the request is still under way afterwards.
 */
const saved = () => vi.advanceTimersByTimeAsync(300);

test('a burst of edits is one save of what was edited, and undoes nothing that another page saved', async () => {
  const { editor, tell, posts, now } = open();
  tell({ productionMode: false });
  for (let size = 10; size < 20; size++) editor.edit('fontSize', size);
  // Comes while 19 is still unsaved: the editor takes all three values and then puts its own edit
  // back on top, so only the 30 is hidden.
  tell({ productionMode: true, fontSize: 30, maxMessages: 9 });
  expect(now()).toMatchObject({ productionMode: true, fontSize: 19, maxMessages: 9 });
  await saved();
  expect(posts).toEqual([[{ at: ['fontSize'], to: 19 }]]);
  tell({ fontSize: 12 });
  expect(now().fontSize).toBe(12);
});

test('what may not be changed from here shows as it was, and is sent no more', async () => {
  const { editor, server, posts, tell, now } = open();
  // Even an empty frame counts as the arrival of the server's settings, without which `edit` does
  // nothing but report a refusal.
  tell({});
  server.refuses = 'sendaro';
  const { sendaro } = now();
  editor.edit('sendaro', { ...sendaro, viewerTotal: { ...sendaro.viewerTotal, twitch: false } });
  expect(now().sendaro.viewerTotal.twitch).toBe(false);
  await saved();
  expect(now().sendaro).toEqual(sendaro);
  editor.edit('fontSize', 20);
  await saved();
  // Had the refused change only been hidden, it would still differ from what the editor holds as
  // agreed, and would be sent along here.
  expect(posts.at(-1)).toEqual([{ at: ['fontSize'], to: 20 }]);
});

test('of one save, what may not be changed from here is taken back, and the rest stays', async () => {
  const { editor, server, posts, tell, now } = open();
  const commands = ['a', 'b', 'c'].map(id => ({ id, response: 'Hi' })) as CustomCommand[];
  tell({ sendaroBot: { ...now().sendaroBot, customCommands: commands } });
  const [a, , c] = commands as [CustomCommand, CustomCommand, CustomCommand];
  // Refuses the deletion of b and the new text of c, but lets that of a pass.
  server.refuse = ({ at, to }) => at.includes('b') || to === 'No';
  const customCommands = [
    { ...a, response: 'Yes' },
    { ...c, response: 'No' },
  ];
  editor.edit('sendaroBot', { ...now().sendaroBot, customCommands });
  await saved();
  // b stands between a and c again: the editor restores the order of the list along with the
  // record, which would otherwise have no set place.
  const left = [{ ...a, response: 'Yes' }, commands[1], c];
  expect(now().sendaroBot.customCommands).toEqual(left);
  expect(server.settings.sendaroBot.customCommands).toEqual(left);
  editor.edit('fontSize', 20);
  await saved();
  expect(posts.at(-1)).toEqual([{ at: ['fontSize'], to: 20 }]);
});

test('the server tidies and masks what it saves, but not under the hands of whoever types it', async () => {
  const { editor, server, tell, now } = open();
  tell({});
  server.tidy = all => ({ ...all, fontFamily: 'Baloo' });
  editor.edit('fontFamily', 'Baloo ');
  await saved();
  expect(server.settings.fontFamily).toBe('Baloo');
  // The space stays since the frame bears the id of the own save, and the editor skips changes at
  // places which that save edited.
  expect(now().fontFamily).toBe('Baloo ');
});

test('a chosen file goes by the short address of the server once it is saved, unless it was replaced meanwhile', async () => {
  const { editor, server, tell, posts, now } = open();
  const file = (letter: string) => `data:image/png;base64,${letter}`;
  const lists = (...tipImages: string[]) =>
    ({ ...now().carrouselOverlay, tipImages }) as Settings['carrouselOverlay'];
  // Stands in for storing a file: the data address ending in B becomes `/api/stored-files/B`.
  const short = (text: string) => text.replaceAll('data:image/png;base64,', '/api/stored-files/');
  server.tidy = all => JSON.parse(short(JSON.stringify(all)));
  tell({ carrouselOverlay: lists('/api/stored-files/A', '') });

  editor.edit('carrouselOverlay', lists('/api/stored-files/A', file('B')));
  await saved();
  expect(now().carrouselOverlay.tipImages).toEqual(['/api/stored-files/A', '/api/stored-files/B']);
  server.delay = 100;
  editor.edit('carrouselOverlay', lists(file('C'), ''));
  // Ends 10 ms after the save of C began, which the server takes in only after another 90 ms.
  await vi.advanceTimersByTimeAsync(260);
  // Another page saves first, with the picture of before.
  tell({ carrouselOverlay: { ...server.settings.carrouselOverlay, imageSize: 30 } });
  expect(now().carrouselOverlay.tipImages[0]).toBe(file('C'));
  editor.edit('carrouselOverlay', lists(file('D'), ''));
  // The save of C lands now, but D was chosen meanwhile and is unsaved, so the short address of C
  // must not replace it.
  await vi.advanceTimersByTimeAsync(100);
  expect(now().carrouselOverlay.tipImages[0]).toBe(file('D'));
  await saved();
  // Spreads the section as shown, short addresses included. If a picture still differed from the
  // agreed one, it would be sent again beside the size.
  editor.edit('carrouselOverlay', { ...now().carrouselOverlay, imageSize: 20 });
  await saved();
  expect(now().carrouselOverlay.tipImages).toEqual(['/api/stored-files/D', '']);
  expect(posts.at(-1)).toEqual([{ at: ['carrouselOverlay', 'imageSize'], to: 20 }]);
});

test('what another page saves right after is not lost while the own save is still being answered', async () => {
  const { editor, server, tell, now } = open();
  tell({ productionMode: true });
  server.tidy = all => {
    // Runs just after the frame of the own save and bears no id, so it counts as news from another
    // page although `save` has yet to resolve.
    setTimeout(tell, 0, { productionMode: true });
    return all;
  };
  server.answerMs = 100;
  editor.edit('productionMode', false);
  await saved();
  expect(now().productionMode).toBe(true);
  await saved();
  expect(now().productionMode).toBe(true);
});

test('an edit during a save waits for its end, so that no older value can arrive last', async () => {
  const { editor, server, tell, posts } = open();
  tell({});
  server.delay = 1000;
  editor.edit('fontSize', 20);
  await saved();
  editor.edit('fontSize', 21);
  await saved();
  // The wait of the second edit ended at 550 ms, but the first request runs until 1250 ms, and the
  // next one is only made up after that.
  expect(posts).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(3000);
  expect(posts.flat().map(({ to }) => to)).toEqual([20, 21]);
  expect(server.settings.fontSize).toBe(21);
});

test('what could not be saved stays, and is saved with the next connection', async () => {
  const { editor, server, tell, posts, now } = open();
  tell({});
  server.up = false;
  editor.edit('fontSize', 20);
  await saved();
  server.up = true;
  // A failed save isn't tried again by itself. A fresh connection plans one if anything is still
  // unsaved.
  editor.takeAll(structuredClone(server.settings));
  expect(now().fontSize).toBe(20);
  await saved();
  expect(posts).toHaveLength(2);
  expect(server.settings.fontSize).toBe(20);
});

test('what is edited during a save that fails is still saved', async () => {
  const { editor, server, tell } = open();
  tell({});
  Object.assign(server, { up: false, delay: 1000 });
  editor.edit('fontSize', 20);
  await saved();
  editor.edit('iconSize', 40);
  await saved();
  server.up = true;
  await vi.advanceTimersByTimeAsync(3000);
  expect(server.settings).toMatchObject({ fontSize: 20, iconSize: 40 });
});

test('a section that is too large for the server holds back no other', async () => {
  const { editor, server, tell, posts, now } = open();
  tell({});
  // Both edits together exceed this, so the editor halves the save. The keywords fail alone as
  // well and then count as agreed: they stay on show but aren't sent until edited again.
  server.most = 100;
  editor.edit('keywords', ['x'.repeat(200)]);
  editor.edit('fontSize', 20);
  await saved();
  expect(server.settings.fontSize).toBe(20);
  editor.edit('fontSize', 21);
  await saved();
  expect(posts.at(-1)).toEqual([{ at: ['fontSize'], to: 21 }]);
  expect(now().keywords[0]).toHaveLength(200);
});

test('what engines and other pages write beside the edited place is neither lost nor sent back', async () => {
  const { editor, tell, posts, now } = open();
  const commands = (...ids: string[]) => ids.map(id => ({ id, response: 'Hi' })) as CustomCommand[];
  const bot = (customCommands: CustomCommand[]) => ({ ...now().sendaroBot, customCommands });
  tell({ sendaroBot: bot(commands('a', 'b', 'c')) });
  editor.edit('nativeTts', { ...now().nativeTts, userVoices: { ann: 'v1' } });
  const [a, , c] = now().sendaroBot.customCommands as [CustomCommand, CustomCommand, CustomCommand];
  // Deletes b, moves c to the front and changes a. Once the moderator has removed c, nothing is
  // left of the move, and only the other two changes are sent.
  editor.edit('sendaroBot', bot([c, { ...a, response: 'Hello' }]));
  // A moderator deletes one and adds another.
  editor.takeOwned({
    'sendaroBot.customCommands': commands('a', 'b', 'd'),
    'nativeTts.userVoices': { bob: 'v2' },
  });
  expect(now().sendaroBot.customCommands).toEqual([{ ...a, response: 'Hello' }, ...commands('d')]);
  expect(now().nativeTts.userVoices).toEqual({ ann: 'v1', bob: 'v2' });
  await saved();
  expect(posts).toEqual([
    [
      { at: ['nativeTts', 'userVoices', 'ann'], to: 'v1' },
      { at: ['sendaroBot', 'customCommands', 'b'], to: undefined },
      { at: ['sendaroBot', 'customCommands', 'a', 'response'], to: 'Hello' },
    ],
  ]);
});

test('an edit of what is still drawn brings back nothing that another page has removed', async () => {
  const { editor, tell, posts, now } = open();
  const profiles = (...ids: string[]) => ids.map(id => ({ id, name: id, overrides: {} }));
  tell({ chatProfiles: profiles('a', 'b') });
  const drawn = now();
  tell({ chatProfiles: profiles('b') });
  // With `drawn` as the base, the edit comes down to adding c. Compared with the newest list, it
  // would add a again too.
  editor.edit('chatProfiles', [...drawn.chatProfiles, ...profiles('c')], drawn);
  expect(now().chatProfiles).toEqual(profiles('b', 'c'));
  await saved();
  expect(posts).toEqual([[{ at: ['chatProfiles', 'c'], to: profiles('c')[0] }]]);
});

test('whoever needs what is edited stored can wait for it, and hears of a failure', async () => {
  const { editor, server, tell } = open();
  tell({});
  server.delay = 1000;
  const stored = () => {
    // Asked for before the clock moves and awaited after: waiting for it first would never end, as
    // the request hangs on a faked timer.
    const answer = editor.saved();
    return vi.advanceTimersByTimeAsync(2000).then(() => answer);
  };
  editor.edit('fontSize', 20);
  // Sends 20 without the wait, so that 21 is typed during a request and has to go in a second one.
  editor.saved();
  await vi.advanceTimersByTimeAsync(100);
  editor.edit('fontSize', 21);
  expect(await stored()).toBe(true);
  expect(server.settings.fontSize).toBe(21);
  // With nothing left to save, the answer is true without a request.
  expect(await stored()).toBe(true);
  server.up = false;
  editor.edit('fontSize', 22);
  expect(await stored()).toBe(false);
});

test('nothing is edited before the settings have arrived: defaults would replace the own ones', async () => {
  const { editor, posts, refused } = open();
  editor.edit('fontSize', 20);
  await saved();
  expect(posts).toEqual([]);
  expect(refused).toHaveBeenCalledOnce();
});

test('a save by anyone keeps every part that did not change the same object', () => {
  const { tell, now } = open();
  tell({});
  const before = now();
  tell({ fontSize: 33 });
  // The frame held clones, but the editor applies only the places whose values differ, so
  // untouched sections keep their identity.
  expect(now().chatSounds).toBe(before.chatSounds);
  expect(now().tts).toBe(before.tts);
});
