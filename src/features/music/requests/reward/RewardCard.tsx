/*
 * Decides which part of the reward setup is shown. The choice between managed and existing is
 * local state, while the settings tell whether a managed reward exists and whether it is missing
 * on Twitch. From these follow the form, the managed card, the warning or the matching options.
 */
import { useState } from 'react';
import { CollapsibleCard, Field, SegmentedControl } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useMusic } from '../../useMusic.ts';
import { CreateReward } from './CreateReward.tsx';
import { ExternalReward } from './ExternalReward.tsx';
import { ManagedReward } from './ManagedReward.tsx';
import { MissingReward } from './MissingReward.tsx';

/**
 * Null means that nothing is chosen yet; then neither setup is shown.
 */
type Mode = 'managed' | 'external' | null;

/** The Twitch reward by which viewers ask for songs: one that Sendaro makes, or one that is there. */
export function RewardCard() {
  const { music, patch } = useMusic();
  const { redeemManaged, redeemRewardId, redeemRewardTitle, redeemMissing } = music;
  // The flag alone isn't enough: without an ID the managed mode shows the form for a new reward.
  const hasManaged = redeemManaged && redeemRewardId !== '';
  // Read from the settings on the first render only. A stored title without the managed flag, for
  // example, starts as "external".
  const [mode, setMode] = useState<Mode>(() => {
    if (hasManaged) return 'managed';
    return redeemRewardId || redeemRewardTitle ? 'external' : null;
  });

  // Only "external" touches the settings. Choosing "managed" patches nothing, as the flag without
  // a reward would mean little; until hasManaged holds, CreateReward is shown.
  function choose(next: Mode) {
    setMode(next);
    if (next === 'external') patch({ redeemManaged: false });
  }
  // The key remounts the card when the ID changes, so an open editor can't keep the draft of
  // another reward.
  const managed = redeemMissing ? (
    <MissingReward />
  ) : (
    <ManagedReward key={redeemRewardId} onDeleted={() => setMode(null)} />
  );
  // The note at the end rounds to whole seconds, so 1500 ms reads 2 s, and a limit of 0 reads "∞".
  return (
    <CollapsibleCard
      id="musicReward"
      title={t('Channel-point reward')}
      summary={redeemRewardTitle && <span translate="no">{redeemRewardTitle}</span>}
    >
      <Field
        label={t('How to set up')}
        hint={t(
          'Pick whether Sendaro creates & manages the reward (recommended: enables auto-pause) or just matches an existing reward you created yourself.',
        )}
      >
        <SegmentedControl
          value={mode}
          options={[
            { value: 'managed', label: t('Managed by Sendaro') },
            { value: 'external', label: t('Existing reward') },
          ]}
          onChange={choose}
        />
      </Field>
      {mode === 'managed' && (hasManaged ? managed : <CreateReward />)}
      {mode === 'external' && <ExternalReward />}
      <p className="sd-hint">
        {t(
          "The wait between two requests ({seconds} s) and the limit of waiting songs ({limit} per viewer) apply to redeems too. Who can ask doesn't: whoever has the points can redeem.",
          { seconds: Math.round(music.cooldownMs / 1000), limit: music.maxQueuePerUser || '∞' },
        )}
      </p>
    </CollapsibleCard>
  );
}
