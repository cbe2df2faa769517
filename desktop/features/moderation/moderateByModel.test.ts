/*
 * Checks that a model's verdict is dropped if the streamer switches the model off while the answer
 * is still on its way, and that verdicts count again once it is back on.
 */
import { expect, it } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { line } from '../../../test/hub.ts';
import { makeModState } from '../../platforms/botRules/index.ts';
import { normalize } from '../../platforms/index.ts';
import { createModeration } from './index.ts';

it('moderates nobody any more once the model is off, whatever it answers then', async () => {
  const settings = structuredClone(DEFAULTS.settings);
  const { autoMod } = settings.sendaroBot;
  autoMod.enabled = true;
  Object.assign(autoMod.ai, { enabled: true, apiKey: 'key', action: 'ban', warn: '' });
  const banned: unknown[] = [];
  // Each request leaves its resolver here, so the test decides when the model answers.
  const answers: (() => void)[] = [];
  const { moderateByModel } = createModeration({
    store: { settings, twitchBotAuth: {} },
    modState: makeModState(),
    rankOptions: () => ({}),
    behindKeyword: () => undefined,
    callsIn: () => [],
    cloudCovers: () => false,
    createMessage: () =>
      new Promise(resolve => {
        answers.push(() => resolve({ content: [{ type: 'text', text: '{"violation": true}' }] }));
      }),
    askTwitch: async () => {},
    log: { add: ({ user }: { user: string }) => banned.push(user) },
  } as unknown as Parameters<typeof createModeration>[0]);
  const judge = (user: string) => moderateByModel(normalize(line({ user, userName: user })), []);

  const first = judge('ann');
  // The request must already be out when judge hands back its promise, or there would be nothing
  // to shift.
  answers.shift()!();
  await first;
  // moderateByModel doesn't wait for the action it starts, so the log has to be polled.
  await expect.poll(() => banned).toEqual(['ann']);
  const second = judge('bob');
  // Switched off between question and answer: the rules are read again once the verdict is in.
  autoMod.ai.enabled = false;
  answers.shift()!();
  await second;
  autoMod.ai.enabled = true;
  const third = judge('cat');
  answers.shift()!();
  await third;
  await expect.poll(() => banned).toEqual(['ann', 'cat']);
});
