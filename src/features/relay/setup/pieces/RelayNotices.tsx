/*
 * Picks the notice that explains why a stream reaches nobody, or not everybody. The cases are
 * tried in order, and the first that fits is the one shown: the relay is off, some places receive,
 * all places are switched off, and last a general word on who can watch.
 */
import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { Notice, NoticeButton } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { tell } from '../../../../services/pageEvents.ts';
import { destinationName } from '../../destinations/destinationName.ts';
import { OffNotice } from '../../OffNotice.tsx';
import type { RelayState } from '../../state/useRelay.ts';
import { platformlessAudience } from '../../wording/audience.ts';
import { YoutubeGoLiveNotice } from '../../youtube/YoutubeGoLiveNotice.tsx';
import { isFed } from '../knownSource.ts';
import { isTurnedAway, placesOf, receivingPlaces } from './places.ts';

/**
 * Prefers the error message that came with the status and falls back to a general sentence. The
 * button raises a page event with the platform's id, so whoever listens opens the connections.
 */
function TurnedAway({ place }: { place: RelayDestinationStatus }) {
  const platform = destinationName(place);
  return (
    <Notice
      tone="warning"
      action={
        <NoticeButton onClick={() => tell('sendaro:open-connections', { platform: place.platform })}>
          {t('Fix {platform}', { platform })}
        </NoticeButton>
      }
    >
      {place.error?.message ?? t('{platform} refused the stream.', { platform })}
    </Notice>
  );
}

/** Why the stream wouldn't reach anybody, or not all of them. */
export function RelayNotices({ relay }: { relay: RelayState }) {
  // Retired platforms are left out, so somebody who has only those is treated like somebody with
  // none.
  const places = placesOf(relay.status);
  if (!relay.settings.enabled) return <OffNotice relay={relay} />;
  const receiving = receivingPlaces(relay.status);
  // Once one place receives, the general notices below are passed over. Of three such places with
  // one turned away, only that one gets a warning.
  if (receiving.length > 0) {
    return (
      <>
        {receiving.filter(isTurnedAway).map(place => (
          <TurnedAway key={place.id} place={place} />
        ))}
        <YoutubeGoLiveNotice relay={relay} />
      </>
    );
  }
  if (places.length > 0 && !places.some(({ enabled }) => enabled)) {
    return <Notice>{t('No platform is on. Switch one on, and it gets your stream at once.')}</Notice>;
  }
  // Nobody knows who sees a stream that doesn't come here.
  const isComing = relay.status !== null && isFed(relay.status);
  // isComing includes the null check, so the audience wording is asked for only with a status at
  // hand.
  return (
    <Notice>{isComing ? platformlessAudience(relay.status) : t("You haven't added a platform yet.")}</Notice>
  );
}
