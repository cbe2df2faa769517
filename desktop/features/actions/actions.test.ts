import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ActionRun } from '#shared/contract/actions.ts';
import type { Action, ActionStep } from '#shared/settings/actions.ts';
import { line } from '../../../test/hub.ts';
import { newUserData, storeIn } from '../../../test/store.ts';
import { createActions } from './index.ts';
import type { Happening } from './run.ts';

const { userData, remove } = newUserData();
const store = storeIn(userData);
store.init();

let actions: ReturnType<typeof createActions>;

type Made = Partial<Omit<Action, 'events' | 'triggers'>> & {
  on?: { type: string; params?: object; [field: string]: unknown };
  steps?: (Partial<ActionStep> & { type: string })[];
};
/** Saves these actions, each named by its place. */
function save(...made: Made[]) {
  const items = made.map(({ on, steps = [{ type: 'log', text: 'ran' }], ...more }, index) => ({
    id: `a${index}`,
    name: `Action ${index}`,
    triggers: on ? [{ id: 't', params: {}, ...on }] : [],
    events: steps.map((step, place) => ({ id: `s${place}`, ...step })),
    ...more,
  }));
  store.updateSettings({ actions: { items: items as Action[] } });
}

const history = () => actions.getHistory();
const texts = (run: ActionRun | undefined) => run?.steps.map(({ text }) => text);
/** The texts of the newest run, once there is one. */
async function said(runs = 1) {
  await vi.waitFor(() => expect(history().length).toBeGreaterThanOrEqual(runs));
  return texts(history()[0]);
}

beforeEach(() => {
  store.updateSettings({ actions: { enabled: true, items: [], variables: {}, userVariables: {} } });
  actions = createActions({
    store,
    broadcast: () => {},
    notifications: { add: () => null },
    postChat: async () => ({ ok: true }),
    stream: () => ({ live: false, viewerCount: 0 }),
    nowPlaying: () => null,
    steps: [],
    verbose: false,
    t: (text, values = {}) => text.replace(/\{(\w+)\}/g, (token, name) => String(values[name] ?? token)),
  });
});
afterEach(() => actions.stop());
afterAll(() => {
  store.close();
  remove();
});

const say = (text: string, more = {}) => actions.processMessage(line({ text, ...more }) as Happening);

test('a command runs its action once, with what stands behind it', async () => {
  save({
    on: { type: 'chat_command', params: { command: 'hug', platform: 'any' } },
    steps: [{ type: 'log', text: '{user} hugs {arg1}' }],
  });
  say('!hug Bob now');
  expect(await said()).toEqual(['Alice hugs Bob']);
});

test('a loop inside a loop that ends at the same step', async () => {
  save({
    steps: [
      { type: 'loop_n', count: 2, untilId: 'end' },
      { type: 'loop_n', count: 3, untilId: 'end' },
      { type: 'increment_var', name: 'n' },
      { id: 'end', type: 'log', text: '{var.n}' },
    ],
  });
  actions.manualFire('a0', {});
  expect((await said())?.at(-1)).toBe('6');
});

test('an action that runs itself ends after nine runs', async () => {
  save({
    steps: [
      { type: 'run_action', actionId: 'a0' },
      { type: 'log', text: 'after' },
    ],
  });
  actions.manualFire('a0', {});
  await said(9);
  expect(history()).toHaveLength(9);
  expect(texts(history().at(-1))).toEqual([expect.stringMatching(/^ABORT: /), 'after']);
});
