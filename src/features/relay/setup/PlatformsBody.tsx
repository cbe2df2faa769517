import type { ReactNode } from 'react';
import { fillSlot } from '../../../components/widgets/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { tell } from '../../../services/pageEvents.ts';
import { isFull, mostDestinations } from '../dialog/PlatformStream.tsx';
import { PresetsLine } from '../PresetsLine.tsx';
import type { RelayState } from '../state/useRelay.ts';
import { SetupStepBody, StepBadge } from './frame/index.ts';
import { PlatformAppRow, placesOf } from './pieces/index.ts';

interface PlatformsBodyProps {
  relay: RelayState;
  onAdd: (platform: string) => void;
  children?: ReactNode;
}

/** Where the stream goes: the first step of every guide. */
export function PlatformsBody({ relay, onAdd, children }: PlatformsBodyProps) {
  const { status, presets } = relay;
  const places = placesOf(status);
  const isAllOff = places.length > 0 && !places.some(({ enabled }) => enabled);
  return (
    <SetupStepBody
      panelStart
      lead={
        isAllOff ? (
          <StepBadge tone="warning">{t('All turned off')}</StepBadge>
        ) : (
          places.length > 0 && (
            <StepBadge tone="success">
              {tp(places.length, '{count} platform added', '{count} platforms added')}
            </StepBadge>
          )
        )
      }
      title={t('Where do your viewers watch you?')}
      sub={
        isAllOff
          ? fillSlot(
              t('Every platform here is turned off, so nobody would see your stream. Turn one on in {x}.'),
              <button type="button" className="sd-link" onClick={() => tell('sendaro:open-connections')}>
                {t('Platforms')}
              </button>,
            )
          : t('Add every platform. Your stream goes to all of them at once.')
      }
      panel={
        <>
          <PlatformAppRow
            presets={presets}
            destinations={status?.destinations ?? []}
            disabled={isFull(relay)}
            onPick={onAdd}
          />
          {isFull(relay) && (
            <p className="sd-hint">
              {t('{count} platforms is the most the relay takes.', { count: mostDestinations(relay) })}
            </p>
          )}
          <PresetsLine relay={relay} />
        </>
      }
    >
      {children}
    </SetupStepBody>
  );
}
