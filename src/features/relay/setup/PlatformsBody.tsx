/*
 * Lets the streamer pick the platforms that get the stream, and tells what that costs in upload.
 * PlatformsBody takes the places and presets from the flow and passes a picked platform to onAdd,
 * so adding itself is left to the caller. Upload adds its line only where this PC has to send a
 * copy to each platform.
 */
import { fillSlot } from '../../../components/widgets/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { tell } from '../../../services/pageEvents.ts';
import { isFull, mostDestinations } from '../dialog/PlatformStream.tsx';
import { PresetsLine } from '../PresetsLine.tsx';
import { SpeedLink } from '../speed/SpeedLink.tsx';
import { SetupStepBody, StepBadge } from './frame/index.ts';
import { PlatformAppRow, receivingPlaces } from './pieces/index.ts';
import type { Flow } from './useFlow.ts';

interface PlatformsBodyProps {
  flow: Flow;
  onAdd: (platform: string) => void;
}

/** What the streamer's upload has to carry. */
function Upload({ flow: { status } }: Pick<PlatformsBodyProps, 'flow'>) {
  const copies = receivingPlaces(status).length;
  // No line where one copy is enough or no place receives anything. With three receiving places
  // and no sendOneCopy, the text speaks of 3 copies.
  if (status?.can.sendOneCopy || copies === 0) return null;
  return (
    <p className="sd-hint">
      {tp(
        copies,
        'This PC sends a copy to each platform, so your upload carries one copy.',
        'This PC sends a copy to each platform, so your upload carries {count} copies.',
      )}{' '}
      <SpeedLink>{t('Check your upload')}</SpeedLink>
    </p>
  );
}

/** Where the stream goes. */
export function PlatformsBody({ flow, onAdd }: PlatformsBodyProps) {
  const { relay, status, places } = flow;
  const { presets } = relay;
  // The length has to be asked too: some() is false for an empty list, and a newcomer without
  // platforms would read that all of them are turned off.
  const isAllOff = places.length > 0 && !places.some(({ enabled }) => enabled);
  // The badge has three cases: a warning when all are off, the number added when at least one is
  // on, and none for an empty list. The number counts turned off platforms as well. At the limit
  // the row of platforms is disabled and a line below it says how many the relay takes.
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
      <Upload flow={flow} />
    </SetupStepBody>
  );
}
