/*
 * Supplies the pieces that the OBS steps and those for other programs share: the line naming the
 * program, the picture of what arrives, the settings check and the optional extras. They take what
 * they show from the relay's status and settings. The local state covers no more than what is
 * unfolded or open, so losing it on a change of part does no harm to the setup.
 */
import { SlidersHorizontal, Smartphone } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { streamAppById } from '#shared/streamApps/index.ts';
import { LogoMark } from '../../../../components/motion/index.ts';
import { t } from '../../../../i18n/index.ts';
import { openTab } from '../../../../services/pageEvents.ts';
import { OffNotice } from '../../OffNotice.tsx';
import type { RelayState } from '../../state/useRelay.ts';
import type { Wording } from '../../wording/tone.ts';
import { StreamAppPicker } from '../apps/StreamAppPicker.tsx';
import { isIncoming, VideoTile } from '../frame/index.ts';
import { livePlaces, placesOf, SetupDialog } from '../pieces/index.ts';
import { sourceName } from '../steps.ts';
import { SettingsCheckRunner } from '../test/index.ts';
import { useSource } from '../useSource.ts';
import { VerticalLine } from './vertical.tsx';

export const SpeedLink = ({ children }: { children: ReactNode }) => (
  <button type="button" className="sd-link" onClick={() => openTab('sendaroSpeed')}>
    {children}
  </button>
);

/** Which program streams, with the way to another one. */
export function AppLine({ relay }: { relay: RelayState }) {
  const { status } = relay;
  const [isOpen, setOpen] = useState(false);
  // While a pick is being saved the picker is disabled, so a second one can't overlap it.
  const { isSaving, pick } = useSource(relay);
  // The name is asked for as if the source were 'obs': that field comes after the spread, so it
  // wins over the one in the status. Spreading a null status adds nothing and doesn't throw. The
  // picker stays open after a pick, until the button is pressed again.
  return (
    <div className="sd-stack">
      <p>
        {t('You stream with {app}.', { app: sourceName({ ...status, ingestSource: 'obs' } as never) })}{' '}
        <button type="button" className="sd-link" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          {t('Use another app')}
        </button>
      </p>
      {isOpen && (
        <StreamAppPicker value={streamAppById(status?.ingestApp).id} disabled={isSaving} onPick={pick} />
      )}
    </div>
  );
}

/** What arrives on this PC, the moment it does. */
export function IncomingPicture({ relay: { status } }: { relay: RelayState }) {
  // One live platform is enough to count as live, whatever the others do.
  const isLive = livePlaces(placesOf(status)).length > 0;
  // Live wins over the private test, so a testHold shows its tag just while no platform is live.
  // With neither there is no tag. The text over the tile goes away once something comes in, live
  // or not.
  return (
    <VideoTile
      status={status}
      tag={isLive ? { text: t('Live'), isLive } : status?.testHold ? { text: t('Private test') } : undefined}
    >
      {!isIncoming(status) && <b>{t('Your stream shows up here')}</b>}
    </VideoTile>
  );
}

/** The check, once there is something to check with. */
export function CheckWhenReady({ relay }: { relay: RelayState }) {
  // The conditions are tested from the outside in: a status at all, then the relay switched on,
  // then the streaming tools present. The first one that fails decides what shows, and the check
  // itself mounts when all three hold.
  const { status, settings } = relay;
  if (!status) {
    return (
      <p className="sd-hint relay-busy" role="status">
        <LogoMark size={14} />
        {t('Loading…')}
      </p>
    );
  }
  // Comes before the tools are looked at, since waiting for them would be the wrong advice while
  // the relay is off.
  if (!settings.enabled) return <OffNotice relay={relay} />;
  return status.toolsPresent ? (
    <SettingsCheckRunner relay={relay} />
  ) : (
    <p className="sd-hint" role="status">
      {t('The settings check starts once the streaming tools are ready.')}
    </p>
  );
}

interface ExtrasProps {
  /**
   * Left out by the steps for other programs; the default of null then reaches VerticalLine.
   */
  line?: Wording | null;
  vertical: ReactNode;
  quality: { title: string; content: ReactNode };
}

/** What only some need. */
export function SetupExtras({ line = null, vertical, quality }: ExtrasProps) {
  // One value for both dialogs, so they can't be open together; the empty string means that
  // neither is.
  const [open, setOpen] = useState<'' | 'vertical' | 'quality'>('');
  const close = () => setOpen('');
  // The quality dialog takes its title from the caller, which names OBS for OBS, while its button
  // keeps the general wording.
  return (
    <>
      <div className="sd-line">
        <span className="sd-hint">{t('Optional:')}</span>
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setOpen('vertical')}>
          <Smartphone size={14} aria-hidden="true" />
          {t('Vertical stream')}
        </button>
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setOpen('quality')}>
          <SlidersHorizontal size={14} aria-hidden="true" />
          {t('Recommended quality settings')}
        </button>
      </div>
      <VerticalLine line={line} />
      <SetupDialog open={open === 'vertical'} onClose={close} title={t('Vertical stream')}>
        {vertical}
      </SetupDialog>
      <SetupDialog open={open === 'quality'} onClose={close} title={quality.title}>
        {quality.content}
      </SetupDialog>
    </>
  );
}
