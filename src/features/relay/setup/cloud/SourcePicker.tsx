/*
 * Shows what the streamer can stream with and passes on the pick. Both components read the current
 * source from flow and change it through pickSource, which useFlow supplies, so they hold no state
 * of their own and follow the relay's status. Their controls are disabled while a pick is being
 * saved.
 */
import { MonitorPlay, Shapes, Smartphone } from 'lucide-react';
import { STREAM_APPS } from '#shared/streamApps/index.ts';
import { Notice, NoticeButton, PickList } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { isPhone } from '../../../../services/system.ts';
import { StreamAppPicker } from '../apps/StreamAppPicker.tsx';
import type { SourceKind } from './cloudFlow.ts';
import type { Flow } from './useFlow.ts';

/** What "another app" means until the streamer says which. */
const FIRST_APP = STREAM_APPS.find(({ id }) => id !== 'obs')!.id;

/**
 * 'obs' and 'phone' go to pickSource as they stand, but 'app' is a kind and not an app's id, so
 * FIRST_APP is sent for it. Once flow comes back with kind 'app', the second list appears to name
 * the real one.
 */
export function SourcePicker({ flow: { kind, app, isSaving, pickSource } }: { flow: Flow }) {
  return (
    <>
      <PickList<SourceKind>
        label={t('What you stream with')}
        value={kind}
        disabled={isSaving}
        choices={[
          {
            ...{ value: 'obs', icon: MonitorPlay, title: 'OBS Studio' },
            note: t('Free. Most streamers use it.'),
          },
          {
            ...{ value: 'app', icon: Shapes, title: t('Another app on my computer') },
            note: t('Streamlabs, Meld, PRISM and more.'),
          },
          {
            ...{ value: 'phone', icon: Smartphone, title: t('A phone') },
            note: t('From anywhere, over mobile data.'),
          },
        ]}
        onPick={picked => pickSource(picked === 'app' ? FIRST_APP : picked)}
      />
      {kind === 'app' && (
        <div className="sd-list">
          <span className="ui-label">{t('Which app?')}</span>
          <StreamAppPicker othersOnly value={app.id} disabled={isSaving} onPick={pickSource} />
        </div>
      )}
    </>
  );
}

/** For whoever reads the guide on a phone, while the stream comes from a computer. */
export function PhoneHandOffNotice({ flow: { kind, app, isSaving, pickSource } }: { flow: Flow }) {
  // Nothing to hand off on a computer, or once the phone itself is the source.
  if (!isPhone || kind === 'phone') return null;
  return (
    <Notice
      action={
        <NoticeButton disabled={isSaving} onClick={() => pickSource('phone')}>
          {t('Stream from this phone')}
        </NoticeButton>
      }
    >
      {t(
        "{who} runs on your computer, so do this part there: open Sendaro's website on that computer and sign in. Or stream from this phone instead.",
        { who: t(app.short) },
      )}
    </Notice>
  );
}
