/*
 * Checks what must hold when actions are copied, exported, imported or started from a ready-made
 * one: links between steps stay right, secrets stay behind, and odd input still gives actions that
 * can be drawn. The last table checks when the branches of a step run into each other.
 */
import { expect, test } from 'vitest';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { exportText, importedFrom, readActions, withNewIds } from './actions.ts';
import { runsOn } from './branches.ts';
import { triggerObstacle } from './editor/obstacles.ts';
import { inAnyChat } from './starters.ts';

/**
 * Has each kind of link between steps: `untilId`, the two jumps of a condition, and branches kept
 * as JSON text. `custom` is a field that the app doesn't know, and must survive.
 */
const stored = {
  id: 'a',
  name: 'Loop',
  group: ' Fun ',
  custom: 1,
  triggers: [{ id: 't', type: 'webhook_in', params: { slug: 'door', secret: 'old' } }],
  events: [
    { id: '1', type: 'loop_n', count: 2, untilId: '3' },
    { id: '2', type: 'if', thenJumpToId: '3', elseJumpToId: '__end__' },
    { id: '3', type: 'random_branch', branches: '[{"weight":2,"jumpToId":"4"},{"jumpToId":""}]' },
    { id: '4', type: 'run_action', actionId: 'b' },
  ],
};
/**
 * Its step bears the id '1' as well, which is allowed, as ids of steps need to differ only within
 * their action.
 */
const other = { id: 'b', events: [{ id: '1', type: 'run_action', actionId: 'elsewhere' }] };

test('copies have ids of their own, and go on to the same steps and actions as before', () => {
  const before = readActions([stored, other]);
  const [copy, second] = withNewIds(before);
  const [loop, condition, random, run] = copy!.events;
  // The id of a part is joined with that of its action, so '1' in a and '1' in b don't count as a
  // clash. The originals are in the list too, so a copy that kept an id would show.
  const ids = [...before, copy!, second!].flatMap(({ id, triggers, events }) => [
    id,
    ...[...triggers, ...events].map(part => part.id + id),
  ]);
  expect(new Set(ids).size).toBe(ids.length);
  // The links are compared with the new ids of the copied steps, while '__end__' and the empty
  // jump, which name no step, stay as they are.
  expect(loop!.untilId).toBe(random!.id);
  expect(condition).toMatchObject({ thenJumpToId: random!.id, elseJumpToId: '__end__' });
  expect(JSON.parse(random!.branches as string)).toEqual([
    { weight: 2, jumpToId: run!.id },
    { jumpToId: '' },
  ]);
  // 'b' was copied along, so the step now runs the copy. 'elsewhere' wasn't, so the next line
  // expects its id unchanged.
  expect(run!.actionId).toBe(second!.id);
  expect(second!.events[0]!.actionId).toBe('elsewhere');
  // The slug stays, but the copy gets a new secret of 32 characters in place of 'old'.
  expect(copy!.triggers[0]!.params).toEqual({ slug: 'door', secret: expect.stringMatching(/^\w{32}$/) });
});

test('an exported text brings the actions back, without the secrets of their links', () => {
  const text = exportText(readActions([stored]));
  expect(text).not.toContain('old');
  const { items } = JSON.parse(text);
  // Both forms can be imported: the exported object with its `items`, and the bare list.
  for (const sent of [text, JSON.stringify(items)]) {
    expect(importedFrom(sent)).toMatchObject([{ name: 'Loop', group: ' Fun ', custom: 1 }]);
  }
});

test('an imported action answers to the reward of that title, never to all of them', () => {
  // With a title, the foreign id is dropped and the title remains. Without one, the id must stay,
  // as nothing else would limit the trigger to one reward.
  const params = [{ rewardId: 'theirs', rewardTitle: 'Hydrate' }, { rewardId: 'theirs' }];
  const triggers = params.map((params, id) => ({ id: `${id}`, type: 'twitch_redeem', params }));
  const [action] = importedFrom(JSON.stringify([{ id: 'a', triggers, events: [] }]))!;
  expect(action!.triggers.map(({ params }) => params)).toEqual([
    { rewardTitle: 'Hydrate' },
    { rewardId: 'theirs' },
  ]);
});

test('whatever is pasted, the page can show it', () => {
  // Text that isn't JSON gives null; JSON without actions gives an empty list.
  expect(importedFrom('{')).toBeNull();
  expect(importedFrom('null')).toEqual([]);
  // The 1 and the null are dropped, and so is the null among the steps. An empty object becomes an
  // action with empty fields, a step without a type gets '', and `triggers` that isn't a list
  // becomes one.
  expect(importedFrom('[1, null, {}, {"events": [null, {"id": 1}], "triggers": {}}]')).toMatchObject([
    { name: '', triggers: [], events: [] },
    { name: '', triggers: [], events: [{ type: '' }] },
  ]);
});

test('what listens to one chat waits for its platform, and a ready-made action for one that the streamer has', () => {
  const services = { ready: {}, show() {} } as never;
  const brb = { id: 't', type: 'chat_command', params: { command: 'brb', platform: 'twitch' } };
  // Only YouTube is connected here, so a trigger bound to Twitch has an obstacle.
  const wordsOf = (trigger: ActionTrigger) => triggerObstacle(trigger, services, ['youtube'])?.text;
  expect(wordsOf(brb)).toContain("Twitch isn't connected");
  expect(wordsOf({ ...brb, type: 'timer', params: { onlyWhenLive: true } })).toBeUndefined();
  const action = { id: 'a', name: 'BRB', triggers: [brb], events: [] };
  // The ready-made action listens to Twitch, which isn't there, so its trigger is changed until
  // nothing stands in its way. Where Twitch is connected, the action stays equal to what it was.
  expect(inAnyChat(action, ['youtube']).triggers.map(wordsOf)).toEqual([undefined]);
  expect(inAnyChat(action, ['twitch'])).toEqual(action);
});

// The steps stand in the order a, a2, b, c. From a, the run goes through a2 into b, unless a2 is a
// stop. With a third branch at c, the stop at a2 doesn't help, as b still runs on into c. Two
// branches to the same step don't count as running into each other.
test.each([
  [['a', 'b'], [], true],
  [['a', 'b'], ['a2'], false],
  [['b', ''], ['a2'], false],
  [['a', 'b', 'c'], ['a2'], true],
  [['a', 'a'], [], false],
  [['a', '__end__'], [], false],
])('branches to %j with a stop at %j run on into each other: %s', (jumps, stops: string[], does) => {
  const steps = ['a', 'a2', 'b', 'c'].map(id => ({ id, isEnd: stops.includes(id) }));
  expect(
    runsOn(
      jumps.map(jumpToId => ({ jumpToId })),
      steps,
    ),
  ).toBe(does);
});
