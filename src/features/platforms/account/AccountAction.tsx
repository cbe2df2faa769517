import { t } from '../../../i18n/index.ts';
import type { AccountConnections } from './useAccountConnections.ts';

interface ActionProps {
  account: AccountConnections;
  /** The action's own, while it runs. */
  busyKey: string;
  label: string;
  run: () => void;
  /** Why it can't be done now. */
  why?: string;
}

/** A button for what is done with the account's sign-ins: one thing at a time. */
export const AccountAction = ({ account, busyKey, label, run, why }: ActionProps) => (
  <button
    type="button"
    className="ui-btn-secondary ui-btn-sm"
    disabled={account.busy !== '' || account.isSigningIn || Boolean(why)}
    title={why}
    onClick={run}
  >
    {account.busy === busyKey ? t('Opening…') : label}
  </button>
);
