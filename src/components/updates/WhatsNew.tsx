import { useEffect, useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useLive, useSetting } from '../../live/index.tsx';
import { listen } from '../../services/pageEvents.ts';
import { whenNothingIsOpen } from '../layers/index.ts';
import { NAV_ITEMS, placeOf, tabsOf } from '../nav/pages.ts';
import { useUpdates } from './useUpdates.ts';
import { WhatsNewDialog } from './WhatsNewDialog.tsx';
import {
  markWhatsNewSeen,
  NEWS,
  type NewsEntry,
  type NewsState,
  type NewsTarget,
  whatsNewForPage,
  whatsNewHighlights,
  whatsNewPopups,
} from './whatsNew.ts';

const WAIT_MS = 1500;

/** What the streamer has seen of the news. */
export function useNewsState(): NewsState {
  return {
    newsSeen: useSetting('newsSeen'),
    newsOpened: useSetting('newsOpened'),
    newsDismissed: useSetting('newsDismissed'),
  };
}

/** The badge of each entry of the navigation. A new install has none, nor has a window that doesn't know yet. */
export function useNewsBadges() {
  const state = useNewsState();
  const fresh = useSetting('newsFresh');
  return (page: string) => (fresh ? undefined : whatsNewForPage(page, state)?.kind);
}

interface WhatsNewProps {
  tab: string;
  /** Somebody has other things to do: nothing opens by itself. */
  isHeld?: boolean;
  openTab: (tab: string) => void;
}

/**
 * Keeps what the streamer has seen, and tells what's new: when asked with `sendaro:whats-new`, and by itself after an
 * update, but never on a live stream.
 */
export function WhatsNew({ tab, isHeld, openTab }: WhatsNewProps) {
  const { remember, live } = useAppWindow();
  const state = useNewsState();
  const fresh = useSetting('newsFresh');
  const loaded = useLive('loaded');
  const [updates] = useUpdates();
  // After a restart in the middle of a stream, OBS tells of it before the platforms do.
  const isLive = useLive('liveState', now => now?.session.active ?? false) || updates?.live !== false;
  const [shown, setShown] = useState<{ entries: readonly NewsEntry[]; subtitle?: string } | null>(null);

  useEffect(() => {
    // A new install has missed nothing.
    if (!loaded || !fresh) return;
    const ids = NEWS.map(({ id }) => id);
    remember({
      newsSeen: markWhatsNewSeen(live.settings.now().newsSeen, ids, 0),
      newsFresh: false,
    });
  }, [loaded, fresh, live, remember]);

  useEffect(() => {
    if (!loaded) return;
    const page = placeOf(tab)?.item.key;
    const { newsOpened } = live.settings.now();
    const ids = NEWS.filter(({ id, app }) => app.page === page && !newsOpened.includes(id)).map(
      ({ id }) => id,
    );
    if (ids.length > 0) remember({ newsOpened: [...newsOpened, ...ids] });
  }, [tab, loaded, live, remember]);

  const waiting = loaded && !fresh && !isLive && !isHeld && !shown && whatsNewPopups(state).length > 0;
  useEffect(() => {
    if (!waiting) return;
    return whenNothingIsOpen(() => setShown({ entries: whatsNewPopups(live.settings.now()) }), WAIT_MS);
  }, [waiting, live]);

  function close() {
    const ids = shown?.entries.map(({ id }) => id) ?? [];
    const { newsSeen }: Settings = live.settings.now();
    remember({ newsSeen: markWhatsNewSeen(newsSeen, ids) });
    setShown(null);
  }

  function go({ page, tab: wanted }: NewsTarget) {
    close();
    const item = NAV_ITEMS.find(({ key }) => key === page);
    if (!item) return;
    const tabs = tabsOf(item);
    openTab((tabs.find(({ key }) => key === wanted) ?? tabs[0]!).key);
  }

  useEffect(
    () =>
      listen('sendaro:whats-new', () => {
        const { entries, upToDate } = whatsNewHighlights(live.settings.now());
        setShown({
          entries,
          subtitle: upToDate
            ? t("You're up to date. These are the latest changes.")
            : t('New features and redone pages'),
        });
      }),
    [live],
  );

  return (
    <WhatsNewDialog
      entries={shown?.entries ?? []}
      subtitle={shown?.subtitle}
      go={go}
      onClose={close}
      changes={updates?.changelog}
    />
  );
}
