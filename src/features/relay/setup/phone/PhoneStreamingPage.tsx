/*
 * Leads through the phone setup on one page in three parts: pick the app, add the stream, try it
 * in a private test. One hook holds the chosen app and passes it to the relay and the settings of
 * this PC, another holds the part. The page combines the two, so the steps of part 2 never show
 * without an app. The footer moves between the parts, and the test can lead back to part 2.
 * Vertical help and recommended settings open as dialogs from the test.
 */
import './phone.css';
import { useEffect, useState } from 'react';
import { PHONE_APPS, type PhoneApp } from '#shared/streamApps/index.ts';
import { Notice, PickList, StatusPill } from '../../../../components/controls/index.ts';
import { BoldText, SiteLink } from '../../../../components/widgets/index.ts';
import { msg, t } from '../../../../i18n/index.ts';
import { useAppWindow } from '../../../../live/index.tsx';
import { keep, recall } from '../../../../services/stored.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { ConnectPageFooter } from '../apps/ConnectPageFooter.tsx';
import { type ConnectPageProps, firstPart } from '../apps/connectPage.ts';
import { SetupStepBody } from '../frame/index.ts';
import { QualityRows, SetupDialog } from '../pieces/index.ts';
import { PrivateTestStep } from '../test/index.ts';
import { useParts } from '../useParts.ts';
import { bold } from './fields.tsx';
import { MoblinSteps } from './MoblinSteps.tsx';
import { PhoneVerticalStream, SrtAppSteps, SrtlaAppSteps } from './otherSteps.tsx';

/**
 * The key the choice is stored under on this device. The hook in usePhoneApp.ts uses the same
 * string, so both find the same choice; under another key, earlier choices would no longer be
 * found.
 */
const CHOSEN = 'sendaro.guide.phoneApp';

/**
 * The same rows stand in PhoneScreens.tsx, and the video values also in moblinLink. Keep them in
 * step, or the guide will contradict itself.
 */
const PHONE_TIPS = [
  { name: msg('Codec'), value: msg('H.264 (not HEVC): every platform takes it') },
  { name: msg('Resolution and frame rate'), value: msg('1080p at 30 fps, or 720p with a weak signal') },
  { name: msg('Bitrate'), value: msg('5,000 kbps, with adaptive bitrate on') },
  { name: msg('Keyframe interval'), value: msg('2 s') },
  { name: msg('Audio'), value: msg('AAC, 48 kHz, 128 kbps') },
];

/** The relay in the cloud knows the app by its id; for this PC it is one of the streaming apps. */
function usePhoneApp({ status, setRelay }: RelayState) {
  const { updateSetting } = useAppWindow();
  // Runs once, on mount: the relay's answer comes first, then the stored choice, then "no app".
  // With || an empty phoneApp falls through as well, so '' from the relay and a stored 'larix'
  // give 'larix'. A status that arrives later doesn't change the id.
  const [id, setId] = useState(() => status?.phoneApp || recall(CHOSEN) || '');
  // Writes to two places with different values: the relay gets the id, such as 'moblin', while the
  // setting gets the fixed word 'app'. Spreading the old value keeps the other relay settings.
  // Nothing waits for the relay's answer.
  function save(phoneApp: string) {
    void setRelay({ phoneApp });
    updateSetting('relay', old => ({ ...old, phoneApp: 'app' }));
  }
  // A choice that this device remembers and the relay lacks. A null status doesn't count, because
  // the relay may well have an app that just isn't known yet.
  const isUnsaved = status !== null && !status.phoneApp && id !== '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: a refused save isn't tried again with every status.
  useEffect(() => {
    // The empty dependency list means this runs after the first render with that render's values,
    // so a remembered choice is handed to the relay at most once per mount.
    if (isUnsaved) save(id);
  }, []);
  return {
    app: PHONE_APPS.find(one => one.id === id),
    choose(next: string) {
      // The page changes at once and doesn't wait for the relay. A refused save doesn't undo the
      // choice on screen or in storage.
      setId(next);
      keep(CHOSEN, next);
      save(next);
    },
  };
}

/**
 * "other" has to come first, whatever its bonding flag says. For a bonding app the server decides:
 * with SRTLA it bonds, without it the tag speaks of plain SRT.
 */
function connectionText({ id, bonding }: PhoneApp, hasSrtla: boolean) {
  if (id === 'other') return t('SRT or SRTLA');
  if (!bonding) return t('One connection (SRT)');
  return hasSrtla ? t('Bonds connections (SRTLA)') : t('Plain SRT on this server');
}

interface PhoneAppPickerProps {
  value: string | null;
  hasSrtla: boolean;
  onPick: (id: string) => void;
}

/**
 * Choices keep the order of PHONE_APPS, and a pick reports the app's id, which `choose` stores and
 * sends on.
 */
const PhoneAppPicker = ({ value, hasSrtla, onPick }: PhoneAppPickerProps) => (
  <PickList
    label={t('Your streaming app')}
    value={value}
    column={250}
    choices={PHONE_APPS.map(app => ({
      value: app.id,
      title: t(app.name),
      badge: (
        <>
          {app.recommended && (
            <StatusPill tone="accent" dot={false}>
              {t('Recommended')}
            </StatusPill>
          )}
          <small className="guide-dim">{t(app.where)}</small>
        </>
      ),
      tag: connectionText(app, hasSrtla),
      note: t(app.note),
    }))}
    onPick={onPick}
  />
);

function Extras({ relay }: { relay: RelayState }) {
  // One value for both dialogs, so they can't be open together; '' means both are closed.
  const [open, setOpen] = useState<'' | 'vertical' | 'quality'>('');
  const close = () => setOpen('');
  // The strict comparison keeps the notice away while the status is missing: undefined isn't
  // false, so nobody is told to turn on what may already be on.
  return (
    <>
      {relay.status?.protection === false && (
        <Notice
          action={
            <SiteLink className="ui-btn-secondary ui-btn-sm" to="/dashboard/protection">
              {t('Set it up')}
            </SiteLink>
          }
        >
          {t(
            'Turn on Disconnect protection: when your phone loses signal, your platforms show your BRB screen and the same broadcast carries on when the signal is back, instead of ending.',
          )}
        </Notice>
      )}
      <div className="sd-line">
        <span className="sd-hint">{t('Optional:')}</span>
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setOpen('vertical')}>
          {t('Vertical stream')}
        </button>
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setOpen('quality')}>
          {t('Recommended settings')}
        </button>
        <SiteLink to="/dashboard/go">{t('Phone streaming page')}</SiteLink>
      </div>
      <SetupDialog open={open === 'vertical'} onClose={close} title={t('Vertical stream from a phone')}>
        <PhoneVerticalStream relay={relay} />
      </SetupDialog>
      <SetupDialog open={open === 'quality'} onClose={close} title={t('Recommended phone settings')}>
        <p>
          {t(
            'Sendaro Cloud passes your stream through as it is, so every platform gets exactly these settings. The settings check tells you if anything is off.',
          )}
        </p>
        <QualityRows rows={PHONE_TIPS} />
      </SetupDialog>
    </>
  );
}

/** Adds the stream to an app on a phone, and tries it. */
export function PhoneStreamingPage(props: ConnectPageProps) {
  const { relay, isConnected, onPart, onBack, onNext } = props;
  const { status } = relay;
  const { app, choose } = usePhoneApp(relay);
  // `kept` is the part that was asked for, `part` below is the one that can be shown. Without an
  // app, 2 becomes 1, while 3 stays 3 because the test needs no app. Use `part` for drawing;
  // `kept` isn't corrected, so it counts again as soon as there is an app.
  const [kept, setPart] = useParts({
    ...{ onPart, name: 'sendaro.guide.phonePart' },
    first: firstPart(props),
  });
  // Without an app there are no steps to show.
  const part = app ? kept : kept === 3 ? 3 : 1;
  const { srtla, srt } = status?.ingest ?? {};
  // Follows the same rule as takesSrtla, written out because `app` may be undefined here. In that
  // case SrtAppSteps is chosen but not drawn, since part 2 also asks for an app.
  const Steps =
    app?.id === 'moblin' ? MoblinSteps : app?.bonding || app?.id === 'other' ? SrtlaAppSteps : SrtAppSteps;
  // The footer gets `part`, not `kept`, so its buttons fit what is on screen. `why` is filled just
  // for part 1 without an app.
  return (
    <>
      {part === 1 && (
        <SetupStepBody
          wide
          title={t('Pick your streaming app')}
          sub={
            <BoldText>
              {t(
                'Stream from your phone over mobile data. Apps that {bond} connections (mobile data and Wi-Fi, or two SIMs, at once) keep the stream up where one connection would drop.',
                { bond: bold('bond') },
              )}
            </BoldText>
          }
        >
          <PhoneAppPicker value={app?.id ?? null} hasSrtla={srtla !== undefined} onPick={choose} />
        </SetupStepBody>
      )}
      {part === 2 && app && (
        <SetupStepBody
          wide
          top
          title={t('Add your stream to the app')}
          // Viewers would see whatever is started before the test holds it back.
          sub={
            isConnected
              ? undefined
              : t('Start it only when the next part asks for it: that is a private test.')
          }
        >
          <Steps relay={relay} app={app} srtla={srtla} srt={srt} />
        </SetupStepBody>
      )}
      {part === 3 && (
        <PrivateTestStep relay={relay} how="paste" goTo={() => setPart(2)} extra={<Extras relay={relay} />} />
      )}
      <ConnectPageFooter
        {...{ part, setPart, isConnected, onBack, onNext }}
        next={[t('Next: add your stream'), t('Next: test it')]}
        why={part === 1 && !app ? t('Pick your app first') : undefined}
        skipHint={t('Skip it, and starting the stream in your app goes live on your platforms.')}
      />
    </>
  );
}
