/*
 * Draws the channels that the account holds on one platform, with a button to add another.
 * `AccountChannelList` gives each connection a `Channel` row, which shows either a sign-in button
 * or an on/off switch, depending on whether the app can use that connection. Presses go to `begin`
 * or `setOn` of the shared `account` object, and its `busy` key decides which control shows
 * progress and which are disabled.
 */
import { TriangleAlert } from 'lucide-react';
import type { AccountConnectionRow, AccountPlatform } from '#shared/contract/accountConnections.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { Switch } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { AccountAction } from './AccountAction.tsx';
import type { AccountConnections } from './useAccountConnections.ts';

interface ListProps {
  account: AccountConnections;
  platform: AccountPlatform;
  rows: readonly AccountConnectionRow[];
}

/**
 * The first match wins, from the most pressing down: a row that is both lost and not allowed says
 * "Needs signing in again". The empty string means there is nothing to tell, and the row then has
 * no hint.
 */
function stateWords({ lost, appAllowed, on, running }: AccountConnectionRow, isFailing: boolean) {
  if (lost) return t('Needs signing in again');
  if (!appAllowed) return t('Website only for now');
  if (isFailing) return t("Chat isn't coming in.");
  return on && !running ? t('Starting…') : '';
}

function Channel({ account, platform, row }: Omit<ListProps, 'rows'> & { row: AccountConnectionRow }) {
  const { id, name, lost, appAllowed, on, error } = row;
  const { busy, begin, setOn } = account;
  // Either reason makes the switch pointless, so the row shows a sign-in button in its place.
  const needsSignIn = lost || !appAllowed;
  // An error counts only for a channel that is switched on and usable. Such a row keeps its switch
  // and gets a sign-in button besides, so it can be turned off or repaired.
  const isFailing = !needsSignIn && on && error !== '';
  const words = stateWords(row, isFailing);
  // `begin` takes a platform and not a row, so the rows of one platform share the key. While a
  // sign-in for "kick" is being started, each of these buttons reads "Opening…".
  const signIn = (label: string) => (
    <AccountAction
      account={account}
      busyKey={`begin:${platform}`}
      label={label}
      run={() => begin(platform)}
    />
  );
  // The switch tells its own action from others: with `busy` at "on:7", the row with id 7 shows
  // loading and the other switches are disabled.
  return (
    <li data-failing={isFailing || undefined}>
      {isFailing && <TriangleAlert size={14} aria-hidden="true" />}
      <div>
        <span>{name}</span>
        {words && (
          <span className="sd-hint" title={error || undefined}>
            {words}
          </span>
        )}
      </div>
      {isFailing && signIn(t('Sign in again'))}
      {needsSignIn ? (
        signIn(lost ? t('Reconnect') : t('Allow the app'))
      ) : (
        <Switch
          checked={on}
          loading={busy === `on:${id}`}
          disabled={busy !== '' && busy !== `on:${id}`}
          ariaLabel={t('{name} chat and alerts', { name })}
          title={on ? t('Turn off {name}', { name }) : t('Turn on {name}', { name })}
          onChange={next => setOn(id, next)}
        />
      )}
    </li>
  );
}

/** The streamer's channels on one platform: several can be on at once. */
export function AccountChannelList({ account, platform, rows }: ListProps) {
  const label = platformLabel(platform);
  // With a single channel the list is left out and just the button to add another remains.
  return (
    <div className="platforms-channels">
      {rows.length > 1 && (
        <>
          <h4 className="ui-label">{t('Your {platform} channels', { platform: label })}</h4>
          <ul className="sd-rows">
            {rows.map(row => (
              <Channel key={row.id} account={account} platform={platform} row={row} />
            ))}
          </ul>
        </>
      )}
      <AccountAction
        account={account}
        busyKey={`begin:${platform}`}
        label={t('+ Add another {platform} channel', { platform: label })}
        run={() => account.begin(platform)}
      />
    </div>
  );
}
