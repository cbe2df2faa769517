import { dirname } from 'node:path';
import { createKeeper } from '../desktop/lib/keeper.ts';
import type { Ground } from '../desktop/server/wiring/ground.ts';
import { wireWidgets } from '../desktop/server/wiring/widgets.ts';
import { createTranslator } from '../src/i18n/core.ts';
import { event, line, startHub } from '../test/hub.ts';
import { withPages } from './hub.ts';
import type { Measure } from './run.ts';

const EVENTS = 500;
const A_SECOND = 50;
const GOAL_MS = 5;

/** A large config, which is saved once a second while viewers support the stream. */
const ACTIONS = Array.from({ length: 2000 }, (_, id) => ({
  id: `action-${id}`,
  name: 'x'.repeat(1000),
  triggers: [],
  events: [],
}));

/** How long the chat waits while every event moves every widget. */
export async function run(): Promise<Measure[]> {
  console.log = console.warn = () => {};
  const running = await startHub({ settings: { actions: { items: ACTIONS } } });
  const { hub, store, port } = running;
  const ground = {
    keeper: createKeeper({ folder: () => dirname(store.filePath()!) }),
    wake: { isAsleep: () => false },
    viewerWords: createTranslator(),
    store,
    hub,
  } as unknown as Ground;
  const widgets = wireWidgets(ground, { actions: {} as never });
  hub.join('widgets', widgets);
  const { goals, timers, polls } = widgets;
  for (let goal = 0; goal < 10; goal++) goals.create({ type: 'subs', target: EVENTS });
  for (let timer = 0; timer < 3; timer++) {
    timers.control(timers.create({ addTime: { enabled: true } })!.id, 'start');
  }
  polls.startChatPoll({ options: ['Yes', 'No'], durationSec: 3600 });
  const pages = await withPages(port);
  // The first write of a large config is done before anybody is live.
  store.flushNow();

  // The work alone: what else the machine does meanwhile tells nothing about the app.
  const spent: number[] = [];
  for (let sent = 0; sent < EVENTS; sent++) {
    const before = process.threadCpuUsage();
    hub.onChat(event('sub', { user: `viewer ${sent}` }));
    hub.onChat(line({ text: String(1 + (sent % 2)), userId: String(sent) }));
    await new Promise(resolve => setTimeout(resolve, 1000 / A_SECOND));
    const { user, system } = process.threadCpuUsage(before);
    spent.push((user + system) / 1000);
  }
  await widgets.stop?.();
  await pages.terminate();
  await running.stop();
  spent.sort((a, b) => a - b);
  const usual = spent[EVENTS / 2]!;
  return [
    {
      what: `a supporter and a vote that move 14 widgets, ${A_SECOND} times a second`,
      result: `${usual.toFixed(1)} ms, worst ${spent.at(-1)!.toFixed(1)}`,
      goal: `under ${GOAL_MS} ms`,
      ok: usual < GOAL_MS,
    },
  ];
}
