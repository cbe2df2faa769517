/*
 * Shows one row for each platform that the streaming query returns, in its chat order. Two live
 * sources are joined by platform id: a status with an optional error, and an account name. The
 * state becomes a tone and a word for the pill. Under the label stands the account, or a hint when
 * the platform is idle and has none, and then the error if there is one.
 */
import { queryPlatforms } from '#shared/platforms/list.ts';
import { PlatformIcon, StatusPill } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { connectionState } from '../../../live/connectionState.ts';
import { useLive } from '../../../live/index.tsx';
import { useAccounts } from '../../../live/useAccounts.ts';

/** How each platform's chat is doing. */
export function ConnectionsDock() {
  const statuses = useLive('statuses');
  const accounts = useAccounts();
  return (
    <ul>
      {queryPlatforms({ kind: 'streaming', order: 'chat' }).map(({ id, label }) => {
        // A platform without a status entry falls back to the empty object, so it counts as 'idle'
        // and has no error.
        const { state = 'idle', error } = statuses[id] ?? {};
        const { tone, word } = connectionState(state);
        const account = accounts[id];
        return (
          <li key={id} className="dock-connection" data-failed={state === 'error' || undefined}>
            <PlatformIcon platform={id} size={22} isNamed />
            <div>
              {label}
              {account ? (
                <small translate="no">@{account}</small>
              ) : (
                state === 'idle' && <small>{t('Not configured')}</small>
              )}
              {error && <small className="dock-problem">{error}</small>}
            </div>
            <StatusPill tone={tone} dot={state !== 'error'}>
              {word}
            </StatusPill>
          </li>
        );
      })}
    </ul>
  );
}
