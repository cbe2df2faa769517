import { t, tp } from '../../../../i18n/index.ts';
import { PresetsLine } from '../../PresetsLine.tsx';
import type { RelayState } from '../../state/useRelay.ts';
import { SetupFooter, SetupStepBody, StepBadge } from '../frame/index.ts';
import { PlatformAppRow, placesOf } from '../pieces/index.ts';
import { SpeedLink } from './parts.tsx';

/** The relay on this PC takes as many. */
const MOST_PLATFORMS = 20;

interface PlatformsStepProps {
  relay: RelayState;
  /** Of the step that follows. */
  nextTitle: string;
  onAdd: (platform: string) => void;
  onNext: () => void;
}

export function PlatformsStep({ relay, nextTitle, onAdd, onNext }: PlatformsStepProps) {
  const { status, presets } = relay;
  const count = placesOf(status).length;
  const most = status?.maxDestinations ?? MOST_PLATFORMS;
  const isFull = (status?.destinations.length ?? 0) >= most;
  return (
    <>
      <SetupStepBody
        lead={
          count > 0 && (
            <StepBadge tone="success">
              {tp(count, '{count} platform added', '{count} platforms added')}
            </StepBadge>
          )
        }
        title={t('Where do your viewers watch you?')}
        sub={t('Add every platform. Your stream goes to all of them at once.')}
        panel={
          <>
            <PlatformAppRow
              presets={presets}
              destinations={status?.destinations ?? []}
              disabled={isFull}
              onPick={onAdd}
            />
            {isFull && (
              <p className="sd-hint">
                {t('{count} platforms is the most the relay takes.', { count: most })}
              </p>
            )}
            <PresetsLine relay={relay} />
          </>
        }
      >
        {count > 0 && (
          <p className="sd-hint">
            {tp(
              count,
              'This PC sends a copy to each platform, so your upload carries one copy.',
              'This PC sends a copy to each platform, so your upload carries {count} copies.',
            )}{' '}
            <SpeedLink>{t('Check your upload')}</SpeedLink>
          </p>
        )}
      </SetupStepBody>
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
