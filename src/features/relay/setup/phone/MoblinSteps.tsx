/*
 * Lays out the numbered steps for streaming from an iPhone with Moblin. With SRTLA details the
 * stream travels in one link, shown as a QR code; without them the steps fall back to a plain SRT
 * address that is pasted by hand. Both lists start with the same install row and end with the same
 * go-live row, which is told whether the stream was typed in. The link carries the stream key, so
 * its code stays hidden until someone asks for it.
 */
import { useState } from 'react';
import type { CloudIngest, SrtlaIngest } from '#shared/contract/cloudRelay.ts';
import { sentences } from '#shared/sentences.ts';
import type { PhoneApp } from '#shared/streamApps/index.ts';
import { QrCode } from '../../../../components/qrCode/index.ts';
import { BoldText } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { NumberedSteps } from '../frame/index.ts';
import { StreamKeyField } from '../pieces/index.ts';
import { bold, otherSettingsText, PhoneGoLive, phoneKeyNote, StoreLinks } from './fields.tsx';
import { moblinLink } from './moblinLink.ts';

/**
 * What a list of phone steps gets. The lists for other apps take the same props, so the screens
 * can swap one list for another without knowing which it is.
 */
export interface PhoneStepsProps {
  relay: RelayState;
  app: PhoneApp;
  /**
   * Undefined without a status too, as the screens read it from status?.ingest. Each list has to
   * cope with that.
   */
  srtla: SrtlaIngest | undefined;
  srt: CloudIngest['srt'] | undefined;
}

const Install = ({ app }: { app: PhoneApp }) => (
  <div className="sd-list">
    {t('Install Moblin on your iPhone.')}
    <StoreLinks app={app} />
  </div>
);

/** Whoever sees the code can stream to the streamer's platforms. */
function MoblinCode({ link }: { link: string }) {
  // Lives in this component alone, so the code is hidden again whenever the step is mounted anew.
  // QrCode isn't rendered at all while this is false, so the key isn't merely covered up.
  const [isShown, setShown] = useState(false);
  return (
    <div className="sd-stack">
      {isShown ? (
        <div className="guide-code">
          <QrCode text={link} size={260} label={t('QR code that adds the Sendaro stream to Moblin')} />
          <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setShown(false)}>
            {t('Hide the code')}
          </button>
        </div>
      ) : (
        <button type="button" className="ui-btn" onClick={() => setShown(true)}>
          {t('Show the QR code')}
        </button>
      )}
      <p className="sd-hint">
        {t('The code holds your stream key: never show it on stream or share a picture of it.')}
      </p>
    </div>
  );
}

/**
 * Reached only without SRTLA details, so it offers the plain SRT address. No link sets the codec
 * here, which is why it has a step of its own. `typed` makes the last step speak of "the stream
 * you added", as a stream made by hand needn't be called Sendaro.
 */
function TypedMoblinSteps({ relay, app, srt }: PhoneStepsProps) {
  return (
    <NumberedSteps
      rows={[
        <Install key="install" app={app} />,
        <div key="url" className="sd-list">
          {t(
            "In Moblin, add a new stream and paste this as its URL. (This server doesn't take bonded SRTLA right now, so it's plain SRT.)",
          )}
          <StreamKeyField
            relay={relay}
            label={t('URL')}
            name={t('SRT address')}
            value={srt?.server ?? ''}
            renewedNote={phoneKeyNote()}
          />
        </div>,
        <BoldText key="codec">
          {sentences([
            t("In the stream's video settings, set the codec to {codec}.", { codec: bold('H.264') }),
            otherSettingsText(),
          ])}
        </BoldText>,
        <PhoneGoLive key="live" relay={relay} app={app} typed />,
      ]}
    />
  );
}

/** Moblin takes the whole stream from one link. */
export function MoblinSteps(props: PhoneStepsProps) {
  const { relay, app, srtla } = props;
  // The link is built from srtla, so without it there is nothing to put in a code. All props go
  // along because the typed steps need srt instead.
  if (!srtla) return <TypedMoblinSteps {...props} />;
  // Comparing with true turns a missing status or a missing moblinRemote into false, so the line
  // below shows the muted hint until a connection is reported.
  const isRemote = relay.status?.moblinRemote?.connected === true;
  // The text in the "pick" row repeats what moblinLink writes into the link: 1920x1080, 30 fps,
  // 5_000_000 as 5,000 kbps and a keyframe every 2 seconds. Change the two together. The remote
  // control part depends on srtla.remote here and in the link alike, so the hint about Stop shows
  // up exactly when the link sets it up.
  return (
    <NumberedSteps
      rows={[
        <Install key="install" app={app} />,
        <div key="add" className="sd-stack">
          {t(
            "Scan the code with your iPhone's camera and tap the Moblin link: it adds a stream called Sendaro.",
          )}
          <MoblinCode link={moblinLink(srtla)} />
        </div>,
        <div key="pick" className="sd-list">
          <span>
            <BoldText>{t('In Moblin, pick the {stream} stream.', { stream: bold('Sendaro') })}</BoldText>{' '}
            {t(
              "It's already set: H.264, 1080p at 30 fps, 5,000 kbps with adaptive bitrate, and keyframes every 2 seconds. Moblin bonds your phone's connections over SRTLA.",
            )}
          </span>
          {srtla.remote && (
            <>
              <p className="sd-hint">
                <BoldText>
                  {t(
                    'The link also connects Moblin to Sendaro, so {stop} in Moblin ends your stream at once instead of showing your BRB screen.',
                    { stop: bold('Stop') },
                  )}
                </BoldText>
              </p>
              <p className="relay-tone" data-tone={isRemote ? 'success' : 'muted'}>
                {isRemote
                  ? t('Moblin is connected.')
                  : t(
                      "Added Sendaro to Moblin before? Scan the code again to get this (it replaces Moblin's remote control setting).",
                    )}
              </p>
            </>
          )}
        </div>,
        <div key="live" className="sd-stack">
          <div>
            <PhoneGoLive relay={relay} app={app} />
          </div>
          <details className="guide-details">
            <summary>{t('Rather type it in?')}</summary>
            <div className="sd-list">
              {t('Add a new stream in Moblin and paste this as its URL, then set the codec to H.264.')}
              <StreamKeyField
                relay={relay}
                label={t('URL')}
                name={t('SRTLA address')}
                value={srtla.url}
                renewedNote={phoneKeyNote()}
              />
            </div>
          </details>
        </div>,
      ]}
    />
  );
}
