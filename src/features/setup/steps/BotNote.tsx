import { t } from '../../../i18n/index.ts';
import { useLive, useSetting } from '../../../live/index.tsx';
import { openTab } from '../../../services/pageEvents.ts';

/** The bot answers from the first sign-in on, in the streamer's name. Whoever has another one would get two answers. */
export function BotNote() {
  const mayPost = useLive('twitchAuth', ({ connected }) => connected);
  const { enabled } = useSetting('sendaroBot');
  if (!mayPost || !enabled) return null;
  return (
    <p className="sd-hint">
      {t(
        'Sendaro Bot now answers commands such as !uptime in your chat, under your name. If another bot does that, turn this one off:',
      )}{' '}
      <button type="button" className="sd-link" onClick={() => openTab('sendaroBotGeneral')}>
        {t('Open Sendaro Bot')}
      </button>
    </p>
  );
}
