/*
 * Shows what a visitor without an account sees in place of a conversation: a greeting drawn like a
 * message from the team, links to other help, and the way to sign in. Greeting stands apart
 * because an empty conversation opens with it too; it draws no scrolling container, so whoever
 * uses it must supply one.
 */
import { LogoTile } from '../../../components/motion/index.ts';
import { openAccountSignIn } from '../../../components/nav/accountPage.ts';
import { SiteLink } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { HelpChips } from './cards.tsx';

/** Words of the team that stand in no conversation. */
export const Greeting = ({ text }: { text: string }) => (
  <>
    <div className="help-message" data-last>
      <LogoTile size={28} />
      <div>
        <p className="help-bubble">{text}</p>
      </div>
    </div>
    <HelpChips />
  </>
);

/** Questions belong to an account: without one, nobody could answer them. */
export const SignInPrompt = ({ onClose }: { onClose: () => void }) => (
  <>
    <div className="help-messages">
      <Greeting
        text={t(
          "Hi! Sign in first so your question and our answer stay with you, here and by email. No account yet? It's free, and the button below gets you one.",
        )}
      />
    </div>
    <div className="help-foot-room">
      <button
        type="button"
        className="ui-btn"
        title={t('Opens the Account page, where you sign in')}
        onClick={() => {
          // Closes the sheet before asking for the account page, so the sheet isn't left lying
          // over it.
          onClose();
          openAccountSignIn();
        }}
      >
        {t('Sign in or make a free account')}
      </button>
      <p className="sd-hint">
        {t("Can't sign in?")} <SiteLink to="/contact">{t('Use the contact form')}</SiteLink>
      </p>
    </div>
  </>
);
