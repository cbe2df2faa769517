/*
 * Unfolds a list of rewards that the app can take over, and adopts the one that is picked. The
 * list is requested only when the section is opened, and adopting goes through its own request
 * state, so the list stays in view while it runs. Both kinds of failure end in one notice.
 */
import { useState } from 'react';
import { RefusalNotice } from '../../../../components/rewards/index.ts';
import { t } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useAnswer } from '../../../../services/useAnswer.ts';
import { useRewardRequest } from './useRewardRequest.ts';

/** Rewards that Sendaro made on this channel, perhaps on another computer. */
export function AdoptReward() {
  const { value, error, isAsking, ask } = useAnswer(() => apiRequest('GET /api/music/redeem-reward/list'));
  const adopting = useRewardRequest();
  const [isOpen, setOpen] = useState(false);
  // A failed adoption hides a failed listing, as there is room for one notice.
  const failure = adopting.error ?? error;

  function toggle() {
    // setOpen doesn't change isOpen within this call, so the test below still sees the old state:
    // false means the list is just opening. Closing asks nothing, and each reopening asks afresh.
    setOpen(!isOpen);
    if (!isOpen) void ask();
  }
  const adopt = (id: string) =>
    adopting.run(() => apiRequest('POST /api/music/redeem-reward/adopt', { body: { id } }));

  // The loading text needs a missing value, so a list from an earlier opening stays visible during
  // a new request. The "none found" text needs a real empty array; an undefined value doesn't
  // count as empty.
  return (
    <div className="sd-stack">
      <button type="button" className="ui-btn-ghost music-fold" aria-expanded={isOpen} onClick={toggle}>
        {isOpen ? t('Hide') : t('Already created one? Adopt existing reward')}
      </button>
      {isOpen && (
        <>
          {isAsking && !value && <p className="sd-hint">{t('Loading rewards from Twitch…')}</p>}
          {value?.rewards.length === 0 && (
            <p className="sd-hint">
              {t('No existing Sendaro-created rewards found on this channel. Create a new one below.')}
            </p>
          )}
          <ul className="sd-rows" data-usage-ignore>
            {value?.rewards.map(({ id, title }) => (
              <li key={id} title={id}>
                <span dir="auto">{title}</span>
                <button
                  type="button"
                  className="ui-btn-secondary ui-btn-sm"
                  disabled={adopting.isBusy}
                  aria-label={t('Adopt {reward}', { reward: title })}
                  onClick={() => adopt(id)}
                >
                  {t('Adopt')}
                </button>
              </li>
            ))}
          </ul>
          {failure && <RefusalNotice error={failure} />}
        </>
      )}
    </div>
  );
}
