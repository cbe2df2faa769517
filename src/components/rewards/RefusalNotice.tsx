/*
 * Turns a failed reward request into a notice with the buttons that can help. readRefusal picks
 * the words and says whether reconnecting is of use; the notice then offers the way to the
 * platforms page, a retry if the caller passed one, both or neither.
 */
import { rewardRefusal } from '#shared/plainError/index.ts';
import { own } from '#shared/settings/rules.ts';
import { t } from '../../i18n/index.ts';
import { ApiError } from '../../services/api.ts';
import { tell } from '../../services/pageEvents.ts';
import { Notice } from '../controls/index.ts';

export const openTwitch = () => tell('sendaro:open-connections', { platform: 'twitch' });

/** Twitch's own refusals say little; those that the app has worded stay as they are. */
function readRefusal(error: Error) {
  // An error that is no ApiError gets status 0, so it misses the 401 and 403 case and shows its
  // own message.
  const { status, data } = error instanceof ApiError ? error : { status: 0, data: null };
  // It counts that the field is there, not that it is true: a reconnect of false also marks an
  // answer whose words are kept.
  const isWorded = own(data, 'reconnect') !== undefined;
  return (status === 401 || status === 403) && !isWorded
    ? rewardRefusal(error)
    : { error: error.message, reconnect: own(data, 'reconnect') === true };
}

interface RefusalNoticeProps {
  error: Error;
  onRetry?: () => void;
  isBusy?: boolean;
}

/** Why Twitch did not do it, and what helps. */
export function RefusalNotice({ error, onRetry, isBusy = false }: RefusalNoticeProps) {
  const { error: text, reconnect } = readRefusal(error);
  return (
    <Notice
      tone="attention"
      role="alert"
      action={
        <>
          {reconnect && (
            <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={openTwitch}>
              {t('Open Platforms')}
            </button>
          )}
          {onRetry && (
            <button type="button" className="ui-btn-secondary ui-btn-sm" disabled={isBusy} onClick={onRetry}>
              {t('Try again')}
            </button>
          )}
        </>
      }
    >
      {text}
    </Notice>
  );
}
