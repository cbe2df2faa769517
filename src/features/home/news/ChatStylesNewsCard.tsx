/*
 * Shows a card with pictures of the new chat styles and a way to the page where they are set. It
 * appears only if the newest entry for the overlay page is this one, the settings aren't fresh and
 * the card wasn't dismissed. Closing it records that in two settings; opening the page from here
 * records nothing.
 */
import { X } from 'lucide-react';
import { Suspense } from 'react';
import { IconButton } from '../../../components/controls/index.ts';
import { placeOf } from '../../../components/nav/index.ts';
import { markWhatsNewSeen, useNewsState, whatsNewForPage } from '../../../components/updates/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { onDemand } from '../../../services/onDemand.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { useDismissedNews } from './useNews.ts';

const NEWS_ID = 'chat-styles';
/**
 * The pictures are a module of their own, asked for only after the card has passed its checks.
 */
const loadTiles = onDemand('chat style pictures', () => import('./StyleTiles.tsx'));

/** New looks of the chat, until the streamer has seen them. */
export function ChatStylesNewsCard() {
  const { updateGlobalSettings, live } = useAppWindow();
  const { isDismissed, dismiss } = useDismissedNews(NEWS_ID);
  const isFresh = useSetting('newsFresh');
  const entry = whatsNewForPage('overlay', useNewsState());
  // Stands below the hooks, which React needs in the same order on each render.
  if (isFresh || isDismissed || entry?.id !== NEWS_ID) return null;

  const { page, tab = page } = entry.app;
  const StyleTiles = loadTiles();
  // An entry without a tab uses its page; a tab that has no place in the navigation falls back to
  // the page too.
  const open = () => openTab(placeOf(tab) ? tab : page);
  function close() {
    dismiss();
    // Reads the settings at the click, not those of the last render, so newer entries in newsSeen
    // are kept.
    updateGlobalSettings({ newsSeen: markWhatsNewSeen(live.settings.now().newsSeen, [NEWS_ID]) });
  }
  return (
    <section className="ui-card home-notice">
      <div>
        <h2 className="ui-section-title">{t('New: 3 chat styles')}</h2>
        <p className="sd-hint">{t('Give your chat a new look.')}</p>
      </div>
      <Suspense>
        <StyleTiles onOpen={open} />
      </Suspense>
      <button type="button" className="ui-btn" onClick={open}>
        {t('Try them')}
      </button>
      <IconButton small icon={X} title={t('Close')} onClick={close} />
    </section>
  );
}
