import { openTwitch } from '../../components/rewards/index.ts';
import { t } from '../../i18n/index.ts';

/** Beside a button that works on Twitch alone, while there is no sign-in. */
export const ConnectTwitch = () => (
  <>
    <span className="sd-hint">{t('Works on Twitch only.')}</span>
    <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={openTwitch}>
      {t('Connect Twitch')}
    </button>
  </>
);
