import { Activity, type ReactNode } from 'react';
import { sentences } from '#shared/sentences.ts';
import { SITE_HOST } from '#shared/site.ts';
import { Sample } from '../../components/page/index.ts';
import { t } from '../../i18n/index.ts';
import { CheckingAccount, CloudSignInCard } from './CloudSignInCard.tsx';
import { useCloudLink } from './cloudLink.ts';

const hostOf = (address: string) => (URL.canParse(address) ? new URL(address).host : SITE_HOST);

interface AccountTabProps {
  /** What the page is for, in one sentence. */
  about: string;
  /** How the page will look, for whoever isn't signed in. */
  sample?: ReactNode;
  children: ReactNode;
}

/** A page of the streamer's account, which the service's website has too; or the way to sign in to it. */
export function AccountTab({ about, sample, children }: AccountTabProps) {
  const { link } = useCloudLink();
  return (
    <>
      <p className="sd-hint">
        {sentences([about, t('The same as on {site}.', { site: hostOf(link?.url ?? '') })])}
      </p>
      {!link && <CheckingAccount />}
      {link && !link.signedIn && (
        <CloudSignInCard
          link={link}
          page="account"
          hint={t(
            'This is part of your free Sendaro account. Sign in here, and the app never stores your password.',
          )}
        />
      )}
      {link && !link.signedIn && sample && <Sample>{sample}</Sample>}
      {link && (
        // What was typed outlives a sign-in that ran out, but belongs to one account only.
        <Activity key={link.url + link.email} mode={link.signedIn ? 'visible' : 'hidden'}>
          {children}
        </Activity>
      )}
    </>
  );
}
