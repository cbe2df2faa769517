/*
 * Draws two cards from the relay status: where the stream shows, and where the title needs
 * attention. The first copes with a status that hasn't arrived and then lists what it can; the
 * second needs one and vanishes when there is nothing to say.
 */
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { fillSlot, PlatformMark } from '../../components/widgets/index.ts';
import { t } from '../../i18n/index.ts';
import { destinationName, destinationStatusText, isWatchable } from '../relay/index.ts';
import { listed } from './session.ts';
import { titleProblems } from './titleProblems.ts';

/** Where the stream shows, and where it doesn't. */
export function PlatformsCard({ status, onOpen }: { status: FullRelayStatus | null; onOpen: () => void }) {
  const places = listed(status);
  // Counts only what viewers can watch: of three listed places with two watchable, the head says
  // "2 of 3 live".
  const live = places.filter(place => isWatchable(place, status ?? {})).length;
  // What the text of a place needs besides the place itself. A missing status counts as a relay
  // that is on, since only an explicit false turns it off.
  const where = {
    isRelayOn: status?.enabled !== false,
    ingestSource: status?.ingestSource,
    youtubeLive: status?.youtubeLive,
  };
  return (
    <section className="ui-card sd-stack">
      <div className="phone-head">
        <span className="ui-label">{t('Platforms')}</span>
        <span className="sd-hint">{t('{live} of {total} live', { live, total: places.length })}</span>
      </div>
      {places.length === 0 && (
        <p className="sd-hint">
          {fillSlot(
            t('No platforms turned on. To add them, open {x}.'),
            <button type="button" className="sd-link" onClick={onOpen}>
              {t('Platforms')}
            </button>,
          )}
        </p>
      )}
      <ul className="phone-places">
        {places.map(place => {
          // Text and tone come from one call, so the colour fits the words.
          const { text, tone } = destinationStatusText(place, where);
          return (
            <li key={place.id}>
              <PlatformMark platform={place.platform} label={place.label} size={30} />
              <div>
                <b translate={place.name ? 'no' : undefined}>{place.name || place.label}</b>
                <span className="relay-tone" data-tone={tone}>
                  {text}
                </span>
              </div>
            </li>
          );
        })}
      </ul>
    </section>
  );
}

interface TitleCardProps {
  /**
   * Can't be null, so the caller waits for a status before drawing this card.
   */
  status: FullRelayStatus;
  /** Somebody who helps the streamer is looking: the sign-ins are the streamer's. */
  isTeammate: boolean;
}

/** Platforms on which the title isn't what the streamer wants. */
export function TitleCard({ status, isTeammate }: TitleCardProps) {
  // Passes on who is looking, because the advice may differ for somebody who can't sign in for the
  // streamer.
  const problems = titleProblems(status, isTeammate);
  if (problems.length === 0) return null;
  return (
    <section className="ui-card sd-stack">
      <span className="ui-label">{t('Stream title')}</span>
      {problems.map(({ destination, text }) => (
        <p key={destination.id} className="relay-tone" data-tone="warning">
          {t('{name}: {why}', { name: destinationName(destination), why: text })}
        </p>
      ))}
    </section>
  );
}
