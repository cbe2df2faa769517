/*
 * Shows the account page: the signed-in card or the sign-in form, and below it a list of the pages
 * that an account is good for. The link from useCloudLink decides what appears, and ask is handed
 * on to run after a sign-out. Two effects report to endAccountSignIn how the visit went.
 */
import { useEffect } from 'react';
import { sentences } from '#shared/sentences.ts';
import { SectionCard, withName } from '../../components/controls/index.ts';
import { endAccountSignIn } from '../../components/nav/accountPage.ts';
import { ICONS, placeOf } from '../../components/nav/index.ts';
import { CloudAccountCard } from '../../components/topbar/index.ts';
import { t } from '../../i18n/index.ts';
import { openTab } from '../../services/pageEvents.ts';
import { useMask } from '../streamerMode/index.ts';
import { ABOUT } from './about.ts';
import { CheckingAccount, CloudSignInCard } from './CloudSignInCard.tsx';
import { signOutOfCloud, useCloudLink } from './cloudLink.ts';

/** What the account is good for, and the way there. */
const Pages = () => (
  <SectionCard
    title={t('With your account')}
    hintInline={sentences([
      t(
        'Commands, overlays, quotes and points come along to every PC that you sign in on; how far goals, timers and counters are, and whom you have muted, stays on each one.',
      ),
      t('Custom scenes and profiles stay on the PC that you made them on.'),
    ])}
  >
    <ul className="sd-rows">
      {Object.entries(ABOUT).map(([tab, about]) => {
        // The assertion relies on each key of ABOUT having a place in the navigation. A key
        // without one would throw here and take the page down with it.
        const { icon, label } = placeOf(tab)!.item;
        const Sign = ICONS[icon];
        return (
          <li key={tab}>
            <Sign size={16} aria-hidden="true" />
            <div>
              <b>{t(label)}</b>
              <p className="sd-hint">{t(about)}</p>
            </div>
            <button
              type="button"
              className="ui-btn-secondary ui-btn-sm"
              aria-label={withName(t('Open'), t(label))}
              onClick={() => openTab(tab)}
            >
              {t('Open')}
            </button>
          </li>
        );
      })}
    </ul>
  </SectionCard>
);

/** The streamer's way into their Sendaro account, and out of it. */
export default function AccountPage() {
  const { link, ask } = useCloudLink();
  const mask = useMask('email');
  // While the link is still unknown this is false, so the effect below doesn't report a sign-in
  // too early.
  const isSignedIn = link?.signedIn ?? false;
  useEffect(() => {
    if (isSignedIn) endAccountSignIn(true);
  }, [isSignedIn]);
  // The empty dependency list makes this cleanup run when the page is left, and it passes false
  // even if a sign-in was reported before.
  useEffect(() => () => endAccountSignIn(false), []);
  // Has to stay below the hooks: React needs the same hooks in the same order on each render, and
  // this return would skip any that came after it.
  if (!link) return <CheckingAccount />;

  // True is reached only once signOutOfCloud has resolved; if it rejects, the error goes on to the
  // card that called this.
  async function signOut() {
    await signOutOfCloud();
    return true;
  }

  return (
    <>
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
      <Pages />
    </>
  );
}
