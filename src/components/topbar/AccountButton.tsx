import { UserRound } from 'lucide-react';
import { t } from '../../i18n/index.ts';
import { tell } from '../../services/pageEvents.ts';

const nameOf = (email: string) => email.split('@', 1)[0] ?? '';

/** Up to two letters that stand for a person. */
export const accountInitials = (name: string) =>
  nameOf(name)
    .replace(/[^\p{L}\p{N}]/gu, '')
    .slice(0, 2)
    .toUpperCase() || '?';

interface AccountButtonProps {
  /** Of the Sendaro account, and as the window may show it right now. */
  email?: string;
  shownEmail?: string;
  /** The first platform account that is signed in. */
  fallbackName?: string;
}

/** Opens the account page. */
export function AccountButton({ email = '', shownEmail = email, fallbackName = '' }: AccountButtonProps) {
  const initials = accountInitials(email || fallbackName);
  return (
    <button
      type="button"
      className="ui-topbtn bar-account"
      title={t('Account')}
      onClick={() => tell('sendaro:open-account')}
    >
      <span className="bar-initials">
        {initials === '?' ? <UserRound size={14} aria-hidden="true" /> : initials}
      </span>
      <span className="bar-account-name">{nameOf(shownEmail) || fallbackName || t('Account')}</span>
    </button>
  );
}
