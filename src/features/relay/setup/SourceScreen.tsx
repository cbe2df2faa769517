/*
 * Asks what the streamer streams with and hands the answer to the flow's source. SourceScreen sets
 * the question and its hints, and SourcePicker fills the panel. The picker has up to two lists
 * that end in the same pick: the kind of source first, then, for another app, which one it is.
 */
import { MonitorPlay, Shapes, Smartphone } from 'lucide-react';
import { STREAM_APPS, streamAppById } from '#shared/streamApps/index.ts';
import { PickList } from '../../../components/controls/index.ts';
import { ExternalLink } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { StreamAppPicker } from './apps/StreamAppPicker.tsx';
import { SetupStepBody } from './frame/index.ts';
import type { Flow } from './useFlow.ts';

/** What "another app" means until the streamer says which. */
const FIRST_APP = STREAM_APPS.find(({ id }) => id !== 'obs')!.id;

function SourcePicker({ flow: { road, kind, takePhones, app, source } }: { flow: Flow }) {
  const { isSaving, pick } = source;
  // Kept apart so that it can be spread into the choices only where the flow takes phones. The
  // const value keeps its type narrow enough to count as a kind.
  const phone = {
    value: 'phone' as const,
    icon: Smartphone,
    title: t('A phone'),
    note: t('From anywhere, over mobile data.'),
  };
  // No kind is marked as long as road is unset, even though kind already has a value. "app" is a
  // kind and not the id of a program, so picking it passes on FIRST_APP; "obs" and "phone" go to
  // pick as they are. The second list passes real ids, which replace that first guess.
  return (
    <>
      <PickList<Flow['kind']>
        label={t('What you stream with')}
        value={road && kind}
        disabled={isSaving}
        choices={[
          {
            value: 'obs',
            icon: MonitorPlay,
            title: 'OBS Studio',
            note: t('Free. Most streamers use it.'),
          },
          {
            value: 'app',
            icon: Shapes,
            title: t('Another app on my computer'),
            note: t('Streamlabs, Meld, PRISM and more.'),
          },
          ...(takePhones ? [phone] : []),
        ]}
        onPick={picked => pick(picked === 'app' ? FIRST_APP : picked)}
      />
      {kind === 'app' && (
        <div className="sd-list">
          <span className="ui-label">{t('Which app?')}</span>
          <StreamAppPicker value={app.id} disabled={isSaving} onPick={pick} />
        </div>
      )}
    </>
  );
}

/**
 * The top layout goes with the second list, which makes the panel longer. The subtitle mentions
 * phones under the same condition as the picker offers them.
 */
export const SourceScreen = ({ flow }: { flow: Flow }) => (
  <SetupStepBody
    panelStart
    top={flow.kind === 'app'}
    title={t('What do you stream with?')}
    sub={
      flow.takePhones
        ? t('Pick the app on your computer, or your phone.')
        : t('Pick the app on your computer.')
    }
    panel={<SourcePicker flow={flow} />}
  >
    <p className="sd-hint">{t('Not sure? Most streamers use OBS Studio. You can change this later.')}</p>
    <p className="sd-hint">
      {t("Don't have OBS yet? It's free:")}{' '}
      <ExternalLink href={streamAppById('obs').site}>{t('download OBS Studio')}</ExternalLink>
    </p>
  </SetupStepBody>
);
