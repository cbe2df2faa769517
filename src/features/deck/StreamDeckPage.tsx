/*
 * Lays out the Stream Deck page in two columns: setup, key style and preview in one, actions and
 * links in the other. The status is asked for again and again, because it changes outside this
 * page, while the catalog is asked for by an effect when the page opens. In remote mode neither is
 * asked for here, and the setup card is handed 'web' instead of a status. The chosen style is read
 * from the settings and written back there, so the picker and the preview follow the same value.
 */
import './deck.css';
import { useEffect } from 'react';
import { Notice, NoticeButton } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { isRemoteMode } from '../../services/address.ts';
import { apiRequest } from '../../services/api.ts';
import { openTab } from '../../services/pageEvents.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { usePoll } from '../../services/usePoll.ts';
import { SuggestedActions, YourActions } from './ActionTiles.tsx';
import { AdvancedLinks } from './AdvancedLinks.tsx';
import { KeyStyles } from './KeyStyles.tsx';
import { PagePreview } from './PagePreview.tsx';
import { SetupCard } from './SetupCard.tsx';

/**
 * Milliseconds between two questions about the status. It sets how soon the setup card notices
 * that the plugin was installed or connected.
 */
const STATUS_MS = 3000;

/** Twitch lets each app change its own rewards only. */
const OtherAppsRewards = () => (
  <Notice
    role="note"
    stack
    action={<NoticeButton onClick={() => openTab('redeems')}>{t('Open Redeems')}</NoticeButton>}
  >
    <b>{t('Pausing redeems made by other apps')}</b>
    <p>
      {t(
        'Twitch only lets an app change channel-point rewards that app created. The Pause / Disable redeem presets above work on rewards listed under "Made in Sendaro" on the Redeems page.',
      )}
    </p>
    <p>
      {t(
        "Rewards made in Streamer.bot, Lurkbait, Streamlabs or the Twitch dashboard can't be changed from here: to control one, delete it there and make it again on the Redeems page.",
      )}
    </p>
  </Notice>
);

/** Real keys on the streamer's desk: how they get there, how they look, and what they can run. */
export default function StreamDeckPage() {
  const { updateSetting } = useAppWindow();
  const { theme } = useSetting('streamDeck');
  const { value: status, ask: askStatus } = useAnswer(() => apiRequest('GET /api/deck/status'));
  const { value: catalog, ask: askCatalog } = useAnswer(() => apiRequest('GET /api/deck/catalog'));
  // The same askStatus is given to the card as onReload, so a press there brings an answer without
  // waiting for the next round.
  usePoll(askStatus, isRemoteMode ? null : STATUS_MS);
  // Runs again whenever askCatalog is a new function, so useAnswer has to hand back the same one
  // between renders, or the catalog would be asked for over and over.
  useEffect(() => {
    if (!isRemoteMode) void askCatalog();
  }, [askCatalog]);

  // The streamer's setting wins, then the theme the app reports, then 'prism', so there is a style
  // to show even before the first status arrives.
  const style = theme || status?.theme || 'prism';
  return (
    <div className="panel-columns roomy deck-page">
      <div>
        <SetupCard status={isRemoteMode ? 'web' : status} onReload={askStatus} />
        {catalog && (
          <>
            <KeyStyles
              themes={catalog.themes}
              value={style}
              onChange={next => updateSetting('streamDeck', now => ({ ...now, theme: next }))}
            />
            <PagePreview layouts={catalog.layouts} deviceType={status?.devices[0]?.type} theme={style} />
          </>
        )}
      </div>
      <div>
        <YourActions />
        <SuggestedActions />
        <OtherAppsRewards />
        <AdvancedLinks />
      </div>
    </div>
  );
}
