/*
 * Draws the phone part of the setup flow: a screen for picking the app, one for adding the stream
 * to it, and the recommended quality settings. The choice isn't held here: a pick goes to the
 * flow's `phone.choose`, and the app comes back as `phone.app`. That app decides which step list
 * the second screen shows, and the status supplies the addresses for it.
 */
import './phone.css';
import { PHONE_APPS, type PhoneApp } from '#shared/streamApps/index.ts';
import { PickList, StatusPill } from '../../../../components/controls/index.ts';
import { BoldText } from '../../../../components/widgets/index.ts';
import { msg, t } from '../../../../i18n/index.ts';
import { SetupStepBody } from '../frame/index.ts';
import { QualityRows } from '../pieces/index.ts';
import type { Flow } from '../useFlow.ts';
import { bold, takesSrtla } from './fields.tsx';
import { MoblinSteps } from './MoblinSteps.tsx';
import { SrtAppSteps, SrtlaAppSteps } from './otherSteps.tsx';

/**
 * Video values agree with what moblinLink sets for Moblin, so a change to the codec, frame rate,
 * bitrate or keyframes belongs in both. The link has no audio settings.
 */
const PHONE_TIPS = [
  { name: msg('Codec'), value: msg('H.264 (not HEVC): every platform takes it') },
  { name: msg('Resolution and frame rate'), value: msg('1080p at 30 fps, or 720p with a weak signal') },
  { name: msg('Bitrate'), value: msg('5,000 kbps, with adaptive bitrate on') },
  { name: msg('Keyframe interval'), value: msg('2 s') },
  { name: msg('Audio'), value: msg('AAC, 48 kHz, 128 kbps') },
];

/**
 * The order counts: "other" is answered before its bonding flag is looked at, since nobody knows
 * which app it stands for. A bonding app on a server without SRTLA reads "Plain SRT on this
 * server", which matches the steps it then gets.
 */
function connectionText({ id, bonding }: PhoneApp, hasSrtla: boolean) {
  if (id === 'other') return t('SRT or SRTLA');
  if (!bonding) return t('One connection (SRT)');
  return hasSrtla ? t('Bonds connections (SRTLA)') : t('Plain SRT on this server');
}

interface PhoneAppPickerProps {
  /**
   * The id of the picked app, or null before a pick.
   */
  value: string | null;
  /**
   * Changes the tags and nothing else: bonding apps can still be picked without SRTLA, as their
   * steps fall back to SRT.
   */
  hasSrtla: boolean;
  onPick: (id: string) => void;
}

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

/** Which app sends the stream. */
export const PhoneAppScreen = ({ flow: { phone, status } }: { flow: Flow }) => (
  <SetupStepBody
    wide
    title={t('Pick your streaming app')}
    sub={
      <BoldText>
        {t(
          'Stream from your phone over mobile data. Apps that {bond} connections (mobile data and Wi-Fi, or two SIMs, at once) keep the stream up where one connection would drop.',
          { bond: bold(t('bond')) },
        )}
      </BoldText>
    }
  >
    <PhoneAppPicker
      value={phone.app?.id ?? null}
      hasSrtla={status?.ingest.srtla !== undefined}
      onPick={phone.choose}
    />
  </SetupStepBody>
);

/** The address of the cloud goes into it. */
export function PhoneStreamScreen({ flow }: { flow: Flow }) {
  const { relay, status, isConnected } = flow;
  const { app } = flow.phone;
  // The steps need an app for their names and links, so nothing is drawn before one is picked.
  if (!app) return null;
  // The empty object keeps the destructuring from throwing while there is no status; both values
  // are then undefined.
  const { srtla, srt } = status?.ingest ?? {};
  // Moblin is asked for by id first because its steps use a link of its own. Of the rest, bonding
  // apps and "other" get the SRTLA list, and what remains gets SRT. The name has a capital because
  // JSX would take a lowercase one for an HTML tag.
  const Steps = app.id === 'moblin' ? MoblinSteps : takesSrtla(app) ? SrtlaAppSteps : SrtAppSteps;
  return (
    <SetupStepBody
      wide
      top
      title={t('Add your stream to the app')}
      // Viewers would see whatever is started before the test holds it back.
      sub={
        isConnected ? undefined : t('Start it only when the next part asks for it: that is a private test.')
      }
    >
      <Steps relay={relay} app={app} srtla={srtla} srt={srt} />
    </SetupStepBody>
  );
}

export const PhoneQuality = () => (
  <>
    <p>
      {t(
        'Sendaro Cloud passes your stream through as it is, so every platform gets exactly these settings. The settings check tells you if anything is off.',
      )}
    </p>
    <QualityRows rows={PHONE_TIPS} />
  </>
);
