/*
 * Keeps the page in step with the giveaway in the app and sends it the four actions. The status is
 * asked for at an interval and again after each action, so the page never changes it by itself.
 * Opening and drawing also bring back how the announcements went, which become toasts.
 */
import { useState } from 'react';
import type { AnnounceResult, GiveawayView } from '#shared/contract/bot.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { toast } from '../../../components/layers/index.ts';
import { comma, t } from '../../../i18n/index.ts';
import { apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { usePoll } from '../../../services/usePoll.ts';

const LOOK_EVERY_MS = 4000;

export type Action = 'open' | 'close' | 'draw' | 'reset';

/**
 * Sorts the results into three: those that wait get an info toast, those that failed an error
 * toast with their reasons, and those that went through are not mentioned. One call can show both
 * toasts.
 */
function tellUnheard(announced: readonly AnnounceResult[]) {
  const waiting = announced.filter(({ waits }) => waits).map(({ platform }) => platformLabel(platform));
  if (waiting.length > 0) {
    toast(
      t('The announcement reaches {platforms} within a minute.', { platforms: waiting.join(comma()) }),
      'info',
    );
  }
  // A waiting announcement may not be ok yet, so it is kept out here or it would be reported as
  // failed as well.
  const failed = announced.filter(({ ok, waits }) => !ok && !waits);
  if (failed.length === 0) return;
  const platforms = failed
    .map(({ platform, error }) => `${platformLabel(platform)} (${error})`)
    .join(comma());
  toast.error(t('Not announced in {platforms}.', { platforms }));
}

/** The giveaway as it runs in the main process, and what the page can have it do. */
export function useGiveaway() {
  const { value: status, ask } = useAnswer<GiveawayView>(() => apiRequest('GET /api/bot/giveaway'));
  usePoll(ask, LOOK_EVERY_MS);
  const [running, setRunning] = useState<Action | null>(null);

  // The frame around each action: running names it while the request is under way, which disables
  // the buttons, and afterwards the status is asked for at once instead of at the next poll. The
  // result is handed back for the caller to read, where a falsy one means failure.
  async function run<Result>(action: Action, request: () => Promise<Result>) {
    setRunning(action);
    const result = await request();
    setRunning(null);
    ask();
    return result;
  }
  const failMessage = t('The giveaway did not update');

  return {
    status,
    running,
    async open(body: Pick<GiveawayView, 'keyword' | 'subLuck'> & GiveawayView['rules']) {
      const done = await run('open', () =>
        apiPostWithToast('POST /api/bot/giveaway/open', { body, failMessage }),
      );
      if (done) tellUnheard(done.announced);
    },
    close: () => run('close', () => apiPostWithToast('POST /api/bot/giveaway/close', { failMessage })),
    reset: () => run('reset', () => apiPostWithToast('POST /api/bot/giveaway/reset', { failMessage })),
    async draw(reveal: boolean) {
      const done = await run('draw', () =>
        apiPostWithToast('POST /api/bot/giveaway/draw', {
          body: { reveal },
          failMessage: t('No winner drawn'),
        }),
      );
      // Without a result there are no announcements to tell of.
      if (!done) return;
      tellUnheard(done.announced);
      // The winner stands even when the wheel did not spin; the toast only gives the reason for
      // that.
      if (done.revealSkipped) {
        toast.error(t('Winner drawn without the wheel: {reason}.', { reason: done.revealSkipped }));
      }
    },
  };
}
export type Giveaway = ReturnType<typeof useGiveaway>;
