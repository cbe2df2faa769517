/*
 * Shows the streamer's platforms as the first step of the guide and leads on to the next one. The
 * places come from the relay's status on each render, and two counts drive the rest: how many
 * there are chooses the button, how many are enabled chooses the upload hint. Having no platform
 * doesn't block the way, since a private test needs none.
 */
import { t, tp } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { SetupFooter } from '../frame/index.ts';
import { PlatformsBody } from '../PlatformsBody.tsx';
import { placesOf } from '../pieces/index.ts';
import { SpeedLink } from './parts.tsx';

interface PlatformsStepProps {
  relay: RelayState;
  /** Of the step that follows. */
  nextTitle: string;
  onAdd: (platform: string) => void;
  onNext: () => void;
}

export function PlatformsStep({ relay, nextTitle, onAdd, onNext }: PlatformsStepProps) {
  const places = placesOf(relay.status);
  const count = places.length;
  // Switched-off platforms cost no upload, so they are left out. With three places and one of them
  // off, count is 3 and the hint speaks of 2 copies; with all of them off the hint goes, but the
  // Next button stays.
  const copies = places.filter(({ enabled }) => enabled).length;
  return (
    <>
      <PlatformsBody relay={relay} onAdd={onAdd}>
        {copies > 0 && (
          <p className="sd-hint">
            {tp(
              copies,
              'This PC sends a copy to each platform, so your upload carries one copy.',
              'This PC sends a copy to each platform, so your upload carries {count} copies.',
            )}{' '}
            <SpeedLink>{t('Check your upload')}</SpeedLink>
          </p>
        )}
      </PlatformsBody>
      <SetupFooter hint={count === 0 && t('No platforms yet? You can still test it privately.')}>
        {count > 0 ? (
          <button type="button" className="ui-btn" onClick={onNext}>
            {t('Next: {step}', { step: nextTitle })}
          </button>
        ) : (
          <button type="button" className="ui-btn-ghost" onClick={onNext}>
            {t('Not ready? Test privately first')}
          </button>
        )}
      </SetupFooter>
    </>
  );
}
