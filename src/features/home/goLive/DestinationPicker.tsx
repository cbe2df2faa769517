/*
 * Shows on a button where the stream goes, and opens a panel with a switch for each destination.
 * The button sums up the enabled ones as logos, as a number or as none, while the panel lists them
 * all. Nothing is stored here: a switch calls `onToggle` with the id and the wanted value, and the
 * new state comes back through `destinations`.
 */
import { ChevronDown } from 'lucide-react';
import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { Switch } from '../../../components/controls/index.ts';
import { PopButton } from '../../../components/layers/index.ts';
import { fillSlots, PlatformMark } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { tell } from '../../../services/pageEvents.ts';
import { destinationName } from '../../relay/index.ts';
import { destinationNames } from './moment/index.ts';

/**
 * With more than this many enabled, the button gives their number instead, which keeps it short.
 */
const MOST_LOGOS = 3;

interface DestinationPickerProps {
  destinations: readonly RelayDestinationStatus[];
  /**
   * Whether the stream is running. It changes the heading and decides whether a destination can be
   * locked because OBS streams there.
   */
  isOn: boolean;
  /**
   * Locks all the switches, so no second change can be made from here while one is under way.
   */
  isBusy: boolean;
  onToggle: (id: string, enabled: boolean) => void;
}

/** Which platforms get the stream, also while it runs. */
export function DestinationPicker({ destinations, isOn, isBusy, onToggle }: DestinationPickerProps) {
  const enabled = destinations.filter(one => one.enabled);
  const count = enabled.length;
  // None enabled counts as no logos, so the button then says so in words.
  const hasLogos = count > 0 && count <= MOST_LOGOS;
  // Always a full text, also when logos are shown, because it is the button's title and its
  // accessible name. Two enabled destinations are named in it, while four give "On 4 platforms".
  const name = hasLogos
    ? t('On {where}', { where: destinationNames(enabled) })
    : count
      ? t('On {count} platforms', { count })
      : t('On no platforms');
  // The logos go into the translated sentence through `fillSlots`, so they stand where the
  // language puts the names and not at a fixed end.
  return (
    <PopButton
      className="ui-btn-secondary golive-where"
      label={t('Where you go live')}
      title={name}
      aria-label={name}
      gap={8}
      panelClass="golive-destinations"
      face={
        <>
          {hasLogos
            ? fillSlots(t('On {where}'), {
                where: (
                  <span className="golive-logos">
                    {enabled.map(one => (
                      <PlatformMark
                        key={one.id}
                        platform={one.platform}
                        label={destinationName(one)}
                        size={22}
                      />
                    ))}
                  </span>
                ),
              })
            : name}
          <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
        </>
      }
    >
      {close => (
        <>
          <h3>{isOn ? t('Turn a platform on or off mid-stream') : t('Go live on')}</h3>
          {destinations.length === 0 && (
            <p className="sd-hint">{t('No platforms yet. Add one to go live there.')}</p>
          )}
          <ul>
            {destinations.map(one => {
              // The destination's own name is added below only when it differs from this one, so
              // that the same word isn't shown twice.
              const platform = destinationName(one);
              // Switched off here, it would go on: only OBS can end it.
              const isByObs = isOn && one.enabled && one.state === 'by_obs';
              return (
                <li key={one.id}>
                  <PlatformMark platform={one.platform} label={platform} size={28} />
                  <span>
                    {platform}
                    {one.name && one.name !== platform && <small translate="no"> {one.name}</small>}
                    {one.state === 'needs_setup' && (
                      <span className="sd-hint">{t('Needs its stream key')}</span>
                    )}
                    {isByObs && <span className="sd-hint">{t('OBS streams here itself')}</span>}
                  </span>
                  <Switch
                    checked={one.enabled}
                    disabled={isBusy || isByObs}
                    ariaLabel={t('Go live on {platform}', { platform })}
                    onChange={on => onToggle(one.id, on)}
                  />
                </li>
              );
            })}
          </ul>
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            onClick={() => {
              // The panel is closed first, so it doesn't stay open over what the event brings up.
              close();
              tell('sendaro:open-connections');
            }}
          >
            {t('Add or edit platforms')}
          </button>
        </>
      )}
    </PopButton>
  );
}
