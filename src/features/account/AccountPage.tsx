import { CloudAccountCard } from '../../components/topbar/index.ts';
import { t } from '../../i18n/index.ts';
import { useMask } from '../streamerMode/index.ts';
import { CheckingAccount, CloudSignInCard } from './CloudSignInCard.tsx';
import { signOutOfCloud, useCloudLink } from './cloudLink.ts';

/** The streamer's way into their Sendaro account, and out of it. */
export default function AccountPage() {
  const { link, ask } = useCloudLink();
  const mask = useMask('email');
  if (!link) return <CheckingAccount />;

  async function signOut() {
    await signOutOfCloud();
    return true;
  }

  return (
    <CloudAccountCard
      account={{ cloudSignedIn: link.signedIn, cloudEmail: mask(link.email) }}
      signOut={signOut}
      onSignedOut={ask}
      form={
        <CloudSignInCard
          link={link}
          page="account"
          hint={t(
            "You're not signed in yet. With your free Sendaro account, your channel page and your settings backups work here too. The app never stores your password.",
          )}
        />
      }
    />
  );
}
