import { expect } from 'vitest';
import type { Action, ActionStep, ActionTrigger } from '#shared/settings/actions.ts';
import { createActions } from '../desktop/features/actions/index.ts';
import type { Steps } from '../desktop/features/actions/steps/step.ts';
import type { Stream } from '../desktop/hub/index.ts';
import { t } from '../src/i18n/node.ts';
import { newUserData, storeIn } from './store.ts';
import { viewerWords } from './viewerWords.ts';

type Made = Partial<Omit<Action, 'events' | 'triggers'>> & {
  on?: Partial<ActionTrigger> | Partial<ActionTrigger>[];
  steps?: (Partial<ActionStep> | string)[];
};

/** The action engine over real settings. `steps` stand in for what the rest of the app does. */
export function startActions({ steps = {} as Steps, stream = { isOn: false } } = {}) {
  const { userData, remove } = newUserData();
  const store = storeIn(userData);
  store.init();
  const posted: string[] = [];
  let isPast: (() => boolean) | undefined;
  const notices: string[] = [];
  const actions = createActions({
    store,
    broadcast: () => {},
    notifications: { add: ({ title, body }) => void notices.push(`${title}: ${body}`) as never },
    postChat: async (platform, text, meta) => {
      posted.push(`${platform}: ${text}`);
      isPast = meta.isPast;
      return { ok: true };
    },
    isFirst: () => true,
    anotherAnswers: platform => platform === 'kick',
    // Says in place of a viewer's words whose filters were asked.
    forViewers: (text, { viewer }, chats) =>
      text !== viewer?.text ? text : text === 'scam' ? null : `[${chats}]`,
    personOf: viewer => viewer,
    stream: () => (stream.isOn ? ({ startedAt: Date.now() } as Stream) : null),
    lastStream: () => null,
    ownName: () => '',
    twitch: () => ({ live: false, viewerCount: 0 }),
    nowPlaying: async () => ({ track: 'Song', artist: 'Band', url: '' }),
    steps: [steps],
    viewerWords,
    verbose: false,
    t,
  });

  return {
    ...actions,
    store,
    posted,
    /** Of the last post, while it waits for its turn. */
    isPast: () => isPast?.(),
    notices,
    /** Named "a0", "a1" and so on, their steps "s0" ... A step that is a text logs it. */
    save(...made: Made[]) {
      const items = made.map(({ on = [], steps = ['ran'], ...more }, index) => ({
        id: `a${index}`,
        name: `Action ${index}`,
        triggers: [on].flat().map((trigger, place) => ({ id: `t${place}`, params: {}, ...trigger })),
        events: steps.map((step, place) => ({
          id: `s${place}`,
          ...(typeof step === 'string' ? { type: 'log', text: step } : step),
        })),
        ...more,
      }));
      store.updateSettings({ actions: { items: items as Action[] } });
      actions.rebuildTimers();
    },
    /** What each run said, the oldest first, once there are so many. */
    async runs(count: number) {
      await expect.poll(() => actions.getHistory().length).toBeGreaterThanOrEqual(count);
      return actions
        .getHistory()
        .map(({ steps }) => steps.map(({ text }) => text))
        .reverse();
    },
    async end() {
      await actions.stop();
      store.close();
      remove();
    },
  };
}
export type RunningActions = ReturnType<typeof startActions>;
