/*
 * Warns that the reward is gone from Twitch and offers to make it again from the stored settings.
 * It uses the same create route as the form for a new reward, but without a form: the click sends
 * what was saved.
 */
import { expandRewardPrompt } from '#shared/music/rewardPrompt.ts';
import { Notice, NoticeButton } from '../../../../components/controls/index.ts';
import { RefusalNotice } from '../../../../components/rewards/index.ts';
import { t, viewerWords } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useMusic } from '../../useMusic.ts';
import { useRewardRequest } from './useRewardRequest.ts';

/** It was deleted on Twitch. */
export function MissingReward() {
  const { music } = useMusic();
  const { isBusy, error, run } = useRewardRequest();
  // A stored cost of 0 is left out of the body, since spreading false adds no key; 500 adds cost:
  // 500. The prompt is expanded from its template with the block-lists as they are now.
  const create = () =>
    run(() =>
      apiRequest('POST /api/music/redeem-reward/create', {
        body: {
          title: music.redeemRewardTitle,
          ...(music.redeemRewardCost > 0 && { cost: music.redeemRewardCost }),
          prompt: expandRewardPrompt(music.redeemRewardPrompt, music, viewerWords),
          backgroundColor: music.redeemRewardBg,
        },
      }),
    );
  return (
    <>
      <Notice
        tone="warning"
        action={
          <NoticeButton isMain disabled={isBusy} aria-busy={isBusy || undefined} onClick={create}>
            {isBusy ? t('Creating…') : t('Create it again')}
          </NoticeButton>
        }
      >
        <b>{t('Your song request reward was removed on Twitch.')}</b>{' '}
        {t("Viewers can't request songs with channel points until it's back.")}
      </Notice>
      {error && <RefusalNotice error={error} />}
    </>
  );
}
