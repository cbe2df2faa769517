/*
 * Shows the form for a new channel-point reward, with the way to adopt an older one above it. The
 * form edits a local draft, and nothing leaves the page until the button sends it to the create
 * route. A refusal is shown below, with the draft kept for another try.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { InfoTip } from '../../../../components/controls/index.ts';
import { NEW_REWARD, RefusalNotice, RewardBasics } from '../../../../components/rewards/index.ts';
import { t, viewerWords } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useMusic } from '../../useMusic.ts';
import { AdoptReward } from './AdoptReward.tsx';
import { PictureNote } from './PictureNote.tsx';
import { useRewardRequest } from './useRewardRequest.ts';

/** Makes the reward on Twitch, or takes up one that Sendaro has made before. */
export function CreateReward() {
  const { music } = useMusic();
  const { isBusy, error, run } = useRewardRequest();
  // Built once, on mount, so later changes of the settings don't overwrite what is being typed.
  // The spread comes first so that the fields after it win over NEW_REWARD. An empty stored title
  // or color falls back to its default. Title and prompt use viewerWords because viewers read them
  // on Twitch.
  const [draft, setDraft] = useState(() => ({
    ...NEW_REWARD,
    title: music.redeemRewardTitle || viewerWords.t('Song Request'),
    cost: 500,
    prompt: viewerWords.t("Type a song name: I'll queue it on Spotify"),
    backgroundColor: music.redeemRewardBg || NEW_REWARD.backgroundColor,
  }));
  // Just these four fields are sent; whatever else NEW_REWARD holds stays in the draft.
  const { title, cost, prompt, backgroundColor } = draft;
  const create = () =>
    run(() =>
      apiRequest('POST /api/music/redeem-reward/create', { body: { title, cost, prompt, backgroundColor } }),
    );
  return (
    <section className="sd-stack">
      <h3 className="sd-with-tip music-part">
        {t('Create a new managed reward')}
        <InfoTip
          text={t(
            "Creates a new channel-point reward on your Twitch channel. Sendaro owns it, so it'll be paused automatically when song requests are turned off.",
          )}
        />
      </h3>
      <AdoptReward />
      <RewardBasics draft={draft} onChange={setDraft} />
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn"
          disabled={isBusy || !title.trim()}
          aria-busy={isBusy || undefined}
          onClick={create}
        >
          <Plus size={14} aria-hidden="true" />
          {isBusy ? t('Creating…') : t('Create reward on Twitch')}
        </button>
        <PictureNote />
      </div>
      {error && <RefusalNotice error={error} />}
    </section>
  );
}
