/*
 * Lists destinations, one row each, with the platform's mark and a wording that avoids saying the
 * same thing twice.
 */
import './pieces.css';
import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { fillSlots, PlatformMark } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';

function Words({ place }: { place: RelayDestinationStatus }) {
  const { platform, name, label } = place;
  const title = platform === 'custom' ? t('Custom server') : t(label);
  // Without a name, or with one that only repeats the platform in other capitals, the title is
  // enough: "twitch" on Twitch gives "Twitch".
  if (!name || name.toLowerCase() === title.toLowerCase()) return title;
  if (platform === 'custom') return name;
  // The name and the dimmed platform fill slots, so that each translation can order them its own
  // way: "Main" gives "Main on Twitch".
  return fillSlots(t('{name} on {platform}'), { name, platform: <span className="guide-dim">{title}</span> });
}

/** Who gets the stream, one line each. */
export const GoesTo = ({ places }: { places: readonly RelayDestinationStatus[] }) => (
  <ul className="guide-places" aria-label={t('Where your stream goes')}>
    {places.map(place => (
      <li key={place.id}>
        <PlatformMark platform={place.platform} label={t(place.label)} size={26} />
        <span>
          <Words place={place} />
        </span>
      </li>
    ))}
  </ul>
);
