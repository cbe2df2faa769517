/*
 * Shows where the bot's settings are kept, as a short summary and as a fuller panel that can copy
 * them to the bot in the account. Both are drawn from the same cloud answer, which the caller
 * passes in and which may be null. The panel has two faces: an invitation to sign in, or the
 * signed-in view with its notices and the copy button. It keeps only the progress and the outcome
 * of a copy itself.
 */
import { useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { SITE_HOST } from '#shared/site.ts';
import { Notice, type Told, ToldLine } from '../../../components/controls/index.ts';
import { canSignInToAccount, openAccountSignIn } from '../../../components/nav/accountPage.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useBot } from '../useBot.ts';

type Cloud = Answer<'GET /api/bot/cloud'>;

/** In a few words, where the bot's settings are kept. */
export function accountSummary(cloud: Cloud | null, mask: (email: string) => string) {
  // The order matters: nothing known gives an empty summary, and an error is told before the
  // sign-in state, so a failed connection doesn't read as "not saved yet". An account without an
  // email falls back to naming the site.
  if (!cloud) return '';
  if (cloud.error) return t("Can't reach your account right now");
  if (!cloud.signedIn) return t('Not saved yet. Sign in to keep your bot settings');
  return cloud.email ? mask(cloud.email) : t('In sync with {site}', { site: SITE_HOST });
}

/** The bot's settings in the streamer's account, and the bot that runs there. */
export function AccountCopy({ cloud }: { cloud: Cloud | null }) {
  const { saved } = useBot();
  const [told, setTold] = useState<Told | null>(null);
  const [isCopying, setCopying] = useState(false);

  async function copy() {
    setCopying(true);
    try {
      // The import starts only once saved() has come back with a yes, so that unsaved edits aren't
      // left out of the copy. On a no, copy ends without an outcome of its own.
      if (!(await saved())) return;
      await apiRequest('POST /api/bot/cloud/import');
      setTold({ ok: true, text: t('The cloud bot has these settings now.') });
    } catch (error) {
      setTold({ ok: false, text: (error as Error).message });
    } finally {
      // Runs after the early return and after a failure too; without it the button would stay
      // disabled.
      setCopying(false);
    }
  }

  // Also taken while cloud is null. Past this point cloud is known to be there, which the lines
  // below rely on when they read covers and error.
  if (!cloud?.signedIn) {
    return (
      <Notice
        action={
          canSignInToAccount() && (
            <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openAccountSignIn()}>
              {t('Sign in')}
            </button>
          )
        }
      >
        {t(
          'Sign in to your free Sendaro account to keep your commands, timers, quotes and points there. Your other PCs then have them too.',
        )}
      </Notice>
    );
  }
  // The button is disabled during a copy, so a second one can't start on top. The last outcome
  // stays beside it until another copy ends with a new one.
  return (
    <>
      <p className="sd-hint">
        {t(
          'Your commands, timers, quotes and points are kept in your Sendaro account. The website and your other PCs use the same ones. Passwords and keys stay on this PC, except those inside your commands and timers.',
        )}
      </p>
      <p className="sd-hint">
        {t(
          'With Sendaro open on two PCs, leave the bot on on one of them only: otherwise viewers get every message twice, and pay twice for what costs points.',
        )}
      </p>
      {cloud.covers.length > 0 && (
        <Notice>
          {t('The cloud bot answers on {platforms} right now, so the bot on this PC stays quiet there.', {
            platforms: formatList(cloud.covers.map(platformLabel)),
          })}
        </Notice>
      )}
      {cloud.error && <Notice tone="warning">{cloud.error}</Notice>}
      <div className="sd-line">
        <button type="button" className="ui-btn-secondary" disabled={isCopying} onClick={copy}>
          {isCopying ? t('Copying…') : t('Copy these settings to the cloud bot')}
        </button>
        <ToldLine told={told} />
      </div>
    </>
  );
}
