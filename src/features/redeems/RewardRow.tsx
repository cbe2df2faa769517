/*
 * Draws one reward as a list item, either locked or with a switch, an editor and a delete button.
 * Both kinds share the same head. Pausing and deleting go through one helper, which keeps the row
 * disabled, shows a refusal and has the parent ask again. Pausing is shown before Twitch answers
 * and taken back if it fails.
 */
import { Lock } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { TwitchReward } from '#shared/contract/twitch.ts';
import { toText } from '#shared/settings/rules.ts';
import { DeleteButton, EditToggle, StatusPill, Switch } from '../../components/controls/index.ts';
import { Collapse } from '../../components/motion/index.ts';
import { RefusalNotice } from '../../components/rewards/index.ts';
import { formatNumber, t, tp } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { PLATFORM_COLORS } from '../../theme/tokens.ts';
import { RewardEditor } from './RewardEditor.tsx';

/**
 * The children are the tools at the right: a lock for a foreign reward, the controls for an own
 * one.
 */
function Head({ reward, children }: { reward: TwitchReward; children: ReactNode }) {
  // Only an explicit false marks a reward as disabled, so one that lacks the flag gets no pill.
  const { title, cost, prompt, is_paused, is_enabled } = reward;
  // Without a colour the Twitch one is drawn, and the tooltip says that it is the default.
  const color = toText(reward.background_color);
  return (
    <div className="reward-head">
      <span
        className="reward-color"
        style={{ background: color || PLATFORM_COLORS.twitch }}
        title={color || t('default')}
      />
      <div>
        <p>
          <b dir="auto" translate="no">
            {title}
          </b>
          <span className="sd-hint">
            {tp(cost, '{cost} point', '{cost} points', { cost: formatNumber(cost) })}
          </span>
          {Boolean(is_paused) && <StatusPill tone="warning">{t('Paused')}</StatusPill>}
          {is_enabled === false && <StatusPill tone="neutral">{t('Disabled')}</StatusPill>}
        </p>
        {Boolean(prompt) && (
          <span className="sd-hint" dir="auto" translate="no">
            {toText(prompt)}
          </span>
        )}
      </div>
      <span className="redeems-tools">{children}</span>
    </div>
  );
}

/** Twitch lets only the app that made a reward change it. */
export function ForeignReward({ reward }: { reward: TwitchReward }) {
  return (
    <li className="sd-well reward">
      <Head reward={reward}>
        <span title={t('Made on Twitch or in another app: only that app can change it.')}>
          <Lock size={14} role="img" aria-label={t("Can't be changed here")} />
        </span>
      </Head>
    </li>
  );
}

interface RewardRowProps {
  reward: TwitchReward;
  isOpen: boolean;
  onToggle: () => void;
  /** Shows it paused, or not, before Twitch has answered. */
  onPaused: (isPaused: boolean) => void;
  /** What Twitch has may differ now. */
  onChanged: () => void;
}

export function RewardRow({ reward, isOpen, onToggle, onPaused, onChanged }: RewardRowProps) {
  const { id, title } = reward;
  // Comes from the parent's list and not from local state, so onPaused has to change that list for
  // the switch to move.
  const isPaused = Boolean(reward.is_paused);
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<Error | null>(null);

  // Takes a request that has already been started and reports whether it succeeded. A rejection
  // becomes a value here, so callers need no catch.
  async function run(change: Promise<unknown>) {
    setBusy(true);
    const failure = await change.then(
      () => null,
      (reason: Error) => reason,
    );
    // A success gives null, which also clears the notice of an earlier failure.
    setError(failure);
    // Called after a failure too, as the row may no longer match what Twitch has.
    onChanged();
    setBusy(false);
    return !failure;
  }
  async function pause(paused: boolean) {
    // Comes before the request, so the switch moves without a wait.
    onPaused(paused);
    const body = { isPaused: paused };
    if (!(await run(apiRequest('PATCH /api/twitch/rewards/:id', { params: { id }, body })))) {
      // Takes the early display back: if pausing fails, the reward is shown as on again.
      onPaused(!paused);
    }
  }

  // A paused row is dimmed only while closed, so its editor stays easy to read. The switch shows
  // the opposite of paused: turning it off calls pause(true).
  return (
    <li className="sd-well reward" data-dim={(isPaused && !isOpen) || undefined}>
      <Head reward={reward}>
        <Switch
          checked={!isPaused}
          disabled={isBusy}
          title={
            isPaused
              ? t("Paused: viewers can't redeem it. Turn on to let them again.")
              : t('On: viewers can redeem it. Turn off to pause it.')
          }
          ariaLabel={t('Viewers can redeem {reward}', { reward: title })}
          onChange={on => pause(!on)}
        />
        <EditToggle open={isOpen} title={isOpen ? t('Collapse') : t('Edit')} onClick={onToggle} />
        <DeleteButton
          small
          disabled={isBusy}
          title={t('Delete')}
          confirmTitle={t('Click again to remove from the channel points shop')}
          onConfirm={() => run(apiRequest('DELETE /api/twitch/rewards/:id', { params: { id } }))}
        />
      </Head>
      {error && <RefusalNotice error={error} />}
      <Collapse show={isOpen} gap={14}>
        <RewardEditor
          reward={reward}
          onCancel={onToggle}
          onSaved={() => {
            // The row is open at this point, so toggling closes it.
            onToggle();
            onChanged();
          }}
        />
      </Collapse>
    </li>
  );
}
