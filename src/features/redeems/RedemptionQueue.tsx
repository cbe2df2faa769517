/*
 * Lists the redemptions that wait for the streamer and lets each be completed or refunded. The
 * page owns the answer; this code asks for it again on a timer, when a reward message arrives in
 * chat, and after each attempt to settle one. Redemptions that belong to requested songs are split
 * off into a list of their own. A row passes its choice up to the queue, which sends it and
 * removes the row on success.
 */
import { useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import type { PendingRedemption } from '#shared/contract/twitch.ts';
import { own } from '#shared/settings/rules.ts';
import { ConfirmButton, SectionCard } from '../../components/controls/index.ts';
import { RefusalNotice } from '../../components/rewards/index.ts';
import { fillSlots } from '../../components/widgets/index.ts';
import { comma, formatNumber, t, tp } from '../../i18n/index.ts';
import { timeAgoShort } from '../../i18n/times.ts';
import { useFrame, useLive, useSetting } from '../../live/index.tsx';
import { ApiError, apiPostWithToast, apiRequest } from '../../services/api.ts';
import type { useAnswer } from '../../services/useAnswer.ts';
import { usePoll } from '../../services/usePoll.ts';

/**
 * Catches what no chat message announced, such as a redemption settled elsewhere.
 */
const POLL_MS = 15_000;

type Queue = Answer<'GET /api/twitch/redemptions'>;

/** What viewers wait for, as Twitch has it. */
export async function askQueue() {
  try {
    return await apiRequest('GET /api/twitch/redemptions');
  } catch (error) {
    // Only refusals of the request are reworded below; any other error goes on untouched.
    if (!(error instanceof ApiError)) throw error;
    const { status, data } = error;
    // Status 0 is treated as no answer at all, so there is no refusal to show.
    if (status === 0) {
      throw new Error(t('Could not reach Sendaro. Check your internet, then try again.'));
    }
    // The page is newer than the app that serves it.
    if (status === 404 && !own(data, 'error')) {
      // A 404 that carries its own `error` is a real answer and is passed on below. One without it
      // is taken to mean that the running app does not know this route.
      throw new Error(
        t('Restart Sendaro once to finish updating; the redemption queue needs the new version.'),
      );
    }
    // Keeps the status and data, which the sign-in check and the notice may need.
    throw error;
  }
}

interface RowProps {
  item: PendingRedemption;
  /**
   * The row stays disabled until this settles.
   */
  onSettle: (status: 'FULFILLED' | 'CANCELED') => Promise<unknown>;
}

function Row({ item: { user, rewardTitle, userInput, cost, redeemedAt }, onSettle }: RowProps) {
  const [isBusy, setBusy] = useState(false);
  // For display only. The raw number still goes to tp to choose the wording: 1 gives "point", 5000
  // gives "points" with the formatted number filled in.
  const points = formatNumber(cost);
  // May come back empty, in which case the line shows the cost alone.
  const when = timeAgoShort(redeemedAt);
  async function settle(status: 'FULFILLED' | 'CANCELED') {
    // Disables both buttons, so that one redemption cannot be completed and refunded at the same
    // time.
    setBusy(true);
    await onSettle(status);
    setBusy(false);
  }
  return (
    <li className="sd-well redemption">
      <div>
        <p>
          {fillSlots(t('{user} redeemed {reward}'), {
            user: <b dir="auto">{user || t('Someone')}</b>,
            reward: <span dir="auto">{rewardTitle}</span>,
          })}
        </p>
        {userInput && (
          <p dir="auto">
            <q>{userInput}</q>
          </p>
        )}
        <span className="sd-hint">
          {when
            ? tp(cost, '{cost} point, {when}', '{cost} points, {when}', { cost: points, when })
            : tp(cost, '{cost} point', '{cost} points', { cost: points })}
        </span>
      </div>
      <span className="redeems-tools">
        <button
          type="button"
          className="ui-btn ui-btn-sm"
          disabled={isBusy}
          title={t('Mark as done. The viewer keeps the redemption.')}
          onClick={() => settle('FULFILLED')}
        >
          {t('Complete')}
        </button>
        <ConfirmButton
          className="ui-btn-secondary ui-btn-sm"
          disabled={isBusy}
          title={t('Cancel it and give the points back')}
          ariaLabel={t('Refund')}
          confirmTitle={tp(
            cost,
            'Click again to refund {cost} point to {user}',
            'Click again to refund {cost} points to {user}',
            { cost: points, user: user || t('the viewer') },
          )}
          confirmContent={t('Click again to refund')}
          onConfirm={() => settle('CANCELED')}
        >
          {t('Refund')}
        </ConfirmButton>
      </span>
    </li>
  );
}

/**
 * Explains an empty list by what could fill it. With at least one reward that uses the queue,
 * there is just nothing waiting. With 0 rewards made here, one has to be made first. With 2 made
 * here and 0 using the queue, both skip it.
 */
function emptyText({ managedRewards, queuedRewards }: Queue) {
  if (queuedRewards > 0) return t('Nothing is waiting. New redemptions show up here within a few seconds.');
  return managedRewards === 0
    ? t(
        'Nothing can wait here yet. Only redemptions of rewards made in Sendaro can be completed or refunded here: make one with New reward below.',
      )
    : t(
        'Nothing can wait here: every reward made in Sendaro is set to skip the request queue, so Twitch completes it the moment it is redeemed. Turn that off on a reward to review its redemptions here.',
      );
}

interface WaitingProps {
  queue: Queue;
  songs: PendingRedemption[];
  others: PendingRedemption[];
  onSettle: (item: PendingRedemption, status: 'FULFILLED' | 'CANCELED') => Promise<unknown>;
}

/**
 * The empty text depends on `others` alone: with 0 of those and 2 songs, it stands above the list
 * of songs. The note on skipping rewards needs some that do use the queue, since otherwise the
 * empty text already says so.
 */
function Waiting({ queue, songs, others, onSettle }: WaitingProps) {
  const { failedRewards, queuedRewards, skippingRewards } = queue;
  // Ties each row to its item, so a row only has to name the new status.
  const list = (items: PendingRedemption[]) => (
    <ul className="sd-list" data-usage-ignore>
      {items.map(item => (
        <Row key={item.id} item={item} onSettle={status => onSettle(item, status)} />
      ))}
    </ul>
  );
  return (
    <>
      {others.length > 0 ? list(others) : <p className="sd-hint">{emptyText(queue)}</p>}
      {songs.length > 0 && (
        <>
          <p className="sd-hint">{t('Sendaro completes these once their songs have played:')}</p>
          {list(songs)}
        </>
      )}
      {failedRewards.length > 0 && (
        <p className="sd-hint">
          {t('Twitch did not return the queue for: {rewards}.', { rewards: failedRewards.join(comma()) })}
        </p>
      )}
      {queuedRewards > 0 && skippingRewards > 0 && (
        <p className="sd-hint">
          {tp(
            skippingRewards,
            "{count} of your Sendaro rewards skips the queue, so it never appears here. Rewards made elsewhere can't be completed or refunded here.",
            "{count} of your Sendaro rewards skip the queue, so they never appear here. Rewards made elsewhere can't be completed or refunded here.",
          )}
        </p>
      )}
    </>
  );
}

/** Redemptions that the streamer has to approve. */
export function RedemptionQueue({ queue }: { queue: ReturnType<typeof useAnswer<Queue>> }) {
  const { value, error, isAsking, ask, change } = queue;
  const music = useSetting('music');
  const requested = useLive('musicRequests');
  // All three must hold. A redemption of the song reward without a matching request in the live
  // list stays with the others, where the streamer can settle it by hand.
  const isSong = ({ id, rewardId }: PendingRedemption) =>
    music.redeemManaged &&
    rewardId === music.redeemRewardId &&
    requested.some(one => one.redemptionId === id);
  // Both lists are empty before the first answer. The heading counts only `others`, as the songs
  // are completed without the streamer.
  const songs = value?.pending.filter(isSong) ?? [];
  const others = value?.pending.filter(item => !isSong(item)) ?? [];
  usePoll(ask, POLL_MS);
  // Asks at once when chat reports a redeemed reward, without waiting for the next poll. Not every
  // message has a `type`, hence the test for it.
  useFrame('chat', ({ message }) => 'type' in message && message.type === 'reward' && void ask());

  // Does the work for both buttons of a row; the status decides between completing and refunding.
  async function settle({ id, rewardId }: PendingRedemption, status: 'FULFILLED' | 'CANCELED') {
    const done = await apiPostWithToast('POST /api/twitch/redemptions/:id', {
      params: { id },
      body: { rewardId, status },
      failMessage:
        status === 'CANCELED' ? t('The refund did not go through') : t('Could not complete the redemption'),
    });
    // Takes the row away at once, before the new answer is in. After a failure it stays and can be
    // tried again.
    if (done) change(now => ({ ...now, pending: now.pending.filter(item => item.id !== id) }));
    // Asked after a failure too: the redemption may have been settled elsewhere, and then the row
    // should go.
    void ask();
  }

  // An error takes the place of the list and hides the count, even if an earlier answer is still
  // held.
  return (
    <SectionCard
      title={
        <>
          {t('Waiting on you')} {value && !error && <span className="redeems-count">{others.length}</span>}
        </>
      }
    >
      {error ? (
        <RefusalNotice error={error} onRetry={ask} isBusy={isAsking} />
      ) : value ? (
        <Waiting queue={value} songs={songs} others={others} onSettle={settle} />
      ) : (
        <p className="sd-hint">{t('Checking Twitch for redemptions…')}</p>
      )}
    </SectionCard>
  );
}
