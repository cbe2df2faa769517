/*
 * Lays out the viewers page and ties its parts together through two pieces of shared state: the
 * open viewer, owned by the parent, and the channel last saved, owned here. Picking somebody in
 * the list goes up through `onOpen` and comes back as `viewer`, which swaps the placeholder for
 * the history card. Saving a channel at the bottom of the page changes the keys of both list and
 * card.
 */
import './viewers.css';
import { UserSearch } from 'lucide-react';
import { useState } from 'react';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import type { NumbersAsked } from '../data.ts';
import { identifierOf, type Viewer } from '../open.ts';
import { CouldntLoad } from '../parts/Loaded.tsx';
import { MyChannel } from './MyChannel.tsx';
import type { Notes } from './notes.ts';
import { SlippingAway } from './SlippingAway.tsx';
import { RecentFollowers, TopCheerers } from './TwitchPeople.tsx';
import { ViewerCard } from './ViewerCard.tsx';
import { useViewerList, ViewerList } from './ViewerList.tsx';
import { WhoIsChatting } from './WhoIsChatting.tsx';

interface ViewersPageProps {
  numbers: NumbersAsked;
  notes: Notes;
  /** Whose history is open. */
  viewer: Viewer | null;
  /**
   * Null closes the card.
   */
  onOpen: (viewer: Viewer | null) => void;
}

/** Who is there, who has gone, and who somebody is. */
export function ViewersPage({ numbers, notes, viewer, onOpen }: ViewersPageProps) {
  const { defaultChannel } = useSetting('analytics');
  // The setting only gives the first value; later ones come from `MyChannel` through `onSaved`.
  const [savedChannel, setSavedChannel] = useState(defaultChannel);
  // Called here and not inside the list, because the placeholder beside it also depends on what
  // the list has found.
  const list = useViewerList(savedChannel);
  // While the list is loading, `value?.length` is undefined and not 0, so the text for an empty
  // channel doesn't flash up first. A search without matches or an empty gift list doesn't count
  // either.
  const isNobodyThere = !list.isSearch && list.sort === 'lastSeen' && list.viewers.value?.length === 0;
  const twitch = numbers.value?.twitch;
  // `twitch` can come in a shape without these lists; the `in` check narrows the type, and both
  // cards below depend on it.
  const known = twitch && 'topCheerers' in twitch ? twitch : null;
  return (
    <div className="stats-page">
      <div className="stats-pair">
        <WhoIsChatting />
        <SlippingAway />
      </div>
      {numbers.error && <CouldntLoad {...numbers} error={numbers.error} />}
      {known && (
        <div className="stats-pair">
          <TopCheerers twitch={known} />
          {known.recentFollowers.length > 0 && <RecentFollowers twitch={known} />}
        </div>
      )}
      <div className="viewer-columns">
        <ViewerList open={viewer} onOpen={onOpen} list={list} />
        {viewer ? (
          <ViewerCard
            key={[viewer.platform, identifierOf(viewer), savedChannel].join(':')}
            viewer={viewer}
            notes={notes}
            onClose={() => onOpen(null)}
          />
        ) : (
          <section className="ui-card viewer-none">
            <UserSearch size={28} aria-hidden="true" />
            <b>{isNobodyThere ? t("Each viewer's history shows here") : t('Pick a viewer from the list')}</b>
            <p className="sd-hint">
              {isNobodyThere
                ? t('Once people chat, pick a name to see their chats, gifts and when they first came by.')
                : t('Names anywhere in Analytics open here too.')}
            </p>
          </section>
        )}
      </div>
      <MyChannel onSaved={setSavedChannel} />
    </div>
  );
}
