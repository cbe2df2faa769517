/*
 * Plays an account whose answer to the first upload gets lost, and checks that the next pull of
 * createBotSettings still prefers what was changed here since. Store, agreement and account are
 * plain objects in memory, and the test decides through isLost whether a PUT is confirmed.
 */
import { expect, test } from 'vitest';
import { type Members, own } from '#shared/settings/rules.ts';
import { createJobs } from '../../../../lib/inTurn.ts';
import { loadSettings } from '../../../../store/index.ts';
import { createBotSettings } from './settings.ts';
import { START } from './state.ts';

test('what is changed after the account’s first answer was lost isn’t lost with it', async () => {
  const account = { ok: true, rev: 0, at: 0, shared: {} as Members };
  let isLost = true;
  // Tells nobody of changes, so the test drives the exchange by its calls of pull.
  const store = { settings: loadSettings({}), onSettingsChange: () => () => {} };
  const setSpacing = (timerSpacingSec: number) =>
    Object.assign(store.settings.sendaroBot, { timerSpacingSec });
  let state = START;
  const { pull, stop } = createBotSettings({
    cloud: {
      status: () => ({ signedIn: true }),
      async forward({ method, body }: { method: string; body?: unknown }) {
        if (method === 'PUT') {
          // Stored before the answer is lost: the account has the new rev and settings, while this
          // PC hears only of a failure.
          Object.assign(account, { rev: account.rev + 1, at: Date.now(), shared: own(body, 'shared') });
          if (isLost) return { status: 502, body: {} };
        }
        // A copy, so that a later PUT doesn't alter an answer already given.
        return { status: 200, body: structuredClone(account) };
      },
    } as never,
    store: store as never,
    agreement: {
      now: () => state,
      change(patch) {
        state = { ...state, ...patch };
      },
      changeAtOnce: () => {},
    },
    meeting: { join() {}, isUnused: async () => account.rev === 0, beforeTaking() {} },
    jobs: createJobs('test'),
    allowEdits: () => true,
    saveSettings: ({ sendaroBot }) => void Object.assign(store.settings.sendaroBot, sendaroBot),
  });
  setSpacing(70);
  await pull();
  isLost = false;
  // The account holds 70 from the lost round. Taking that as news from elsewhere would undo the
  // 80.
  setSpacing(80);
  await pull();
  expect([store.settings.sendaroBot.timerSpacingSec, account.shared.timerSpacingSec]).toEqual([80, 80]);
  stop();
});
