/*
 * Shows the state of the managed reward and the tools to push, edit or delete it. The name and the
 * pill come from the settings and the Spotify connection, while the editor works on what the
 * server reports as the current reward. That is loaded on mount and replaced by the saved draft
 * after each update. Push and delete share one request state, so one blocks the other.
 */
import { RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { takesRedeems } from '#shared/music/rules.ts';
import {
  DeleteButton,
  EditToggle,
  Field,
  IconButton,
  SegmentedControl,
  StatusPill,
} from '../../../../components/controls/index.ts';
import { Collapse } from '../../../../components/motion/index.ts';
import { draftOf, RefusalNotice } from '../../../../components/rewards/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useLive } from '../../../../live/index.tsx';
import { apiRequest } from '../../../../services/api.ts';
import { useAnswer } from '../../../../services/useAnswer.ts';
import { useMusic } from '../../useMusic.ts';
import { RewardEditor } from './RewardEditor.tsx';
import { useRewardRequest } from './useRewardRequest.ts';

/** As Twitch has it now, with the text as the streamer wrote it. */
async function askReward() {
  // The template wins over the prompt on Twitch, because that one may have its placeholders
  // already replaced: editing it would turn "{BlockedGenres}" into a fixed list. Without a
  // template the prompt from Twitch is used.
  const { reward, promptTemplate } = await apiRequest('GET /api/music/redeem-reward/current');
  const draft = draftOf(reward);
  return { ...draft, prompt: promptTemplate || draft.prompt };
}

/** The reward that Sendaro looks after: redeemable only while song requests are on. */
export function ManagedReward({ onDeleted }: { onDeleted: () => void }) {
  const { music, patch } = useMusic();
  const isConnected = useLive('spotifyAuth').connected;
  // askReward stands outside the component, so it is the same function on every render.
  const current = useAnswer(askReward);
  const { isBusy, error, run } = useRewardRequest();
  const [isOpen, setOpen] = useState(false);
  const { ask } = current;
  // Loads even while the editor is folded, so it can open filled. The void matters: without it the
  // effect would return the promise, and React accepts only a cleanup function or undefined.
  useEffect(() => void ask(), [ask]);

  const sync = () => run(() => apiRequest('POST /api/music/redeem-reward/sync'));
  // The parent is told only when run reports success; after a refusal this card stays and shows
  // the error.
  async function remove() {
    if (await run(() => apiRequest('POST /api/music/redeem-reward/delete'))) onDeleted();
  }
  const hides = music.redeemHideWhenPaused;
  // Both are needed: with requests on but Spotify disconnected the pill doesn't say "Active". What
  // it says then follows the "When off" choice, "Hidden" or "Paused".
  const isOn = takesRedeems(music) && isConnected;
  // An error from push or delete is shown before one from loading.
  const failure = error ?? current.error;
  // RewardEditor copies its loaded value only on mount, so it is rendered once there is one.
  // Passing current.set as onSaved makes the saved draft the new base for comparison.
  return (
    <div className="sd-well sd-stack">
      <div className="sd-line music-reward">
        <b title={music.redeemRewardId} dir="auto" data-usage-ignore>
          {music.redeemRewardTitle || t('(unnamed)')}
        </b>
        {isOn ? (
          <StatusPill tone="success">{t('Active')}</StatusPill>
        ) : (
          <StatusPill tone={hides ? 'neutral' : 'warning'}>{hides ? t('Hidden') : t('Paused')}</StatusPill>
        )}
        <span className="music-reward-tools">
          <IconButton
            small
            icon={RefreshCw}
            title={t('Push current state to Twitch')}
            disabled={isBusy}
            onClick={sync}
          />
          <DeleteButton
            small
            title={t('Delete this reward from Twitch')}
            confirmTitle={t('Click again to delete. Viewers lose the redeem')}
            disabled={isBusy}
            onConfirm={remove}
          />
          <EditToggle open={isOpen} title={t('Edit appearance')} onClick={() => setOpen(!isOpen)} />
        </span>
      </div>
      <Collapse show={isOpen} gap={12}>
        {current.value ? (
          <RewardEditor loaded={current.value} onSaved={current.set} />
        ) : (
          current.isAsking && <p className="sd-hint">{t('Loading rewards from Twitch…')}</p>
        )}
      </Collapse>
      <Field
        label={t('When off')}
        hint={t(
          "Paused keeps the reward visible to viewers as 'temporarily unavailable'. Hidden removes it from the channel-point menu entirely.",
        )}
      >
        <SegmentedControl
          value={hides ? 'hide' : 'pause'}
          options={[
            { value: 'pause', label: t('Pause') },
            { value: 'hide', label: t('Hide') },
          ]}
          onChange={choice => patch({ redeemHideWhenPaused: choice === 'hide' })}
        />
      </Field>
      {failure && <RefusalNotice error={failure} onRetry={ask} isBusy={current.isAsking} />}
    </div>
  );
}
