/*
 * Lays out the steps for phone apps other than Moblin, and the help for a second, upright stream.
 * The bonding list falls back to the plain SRT list when there are no SRTLA details, and that list
 * shows a warning when there is no SRT address either. Both share the install row, the codec
 * advice and the go-live step, and differ in the address they hand out. The vertical help shows
 * just the addresses that the relay reports.
 */
import { Notice } from '../../../../components/controls/index.ts';
import { BoldText } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { NumberedSteps } from '../frame/index.ts';
import { StreamKeyField } from '../pieces/index.ts';
import {
  bold,
  codecText,
  otherSettingsText,
  PhoneGoLive,
  phoneKeyNote,
  SrtlaFields,
  StoreLinks,
} from './fields.tsx';
import type { PhoneStepsProps } from './MoblinSteps.tsx';

/**
 * Called as a function and not used as a component, so an app without a store puts undefined into
 * the rows. As a component it would be an element there even with nothing to show.
 */
const install = ({ app }: PhoneStepsProps) =>
  app.store && (
    <div key="install" className="sd-list">
      {t('Install {name}.', { name: app.name })}
      <StoreLinks app={app} />
    </div>
  );

/** One connection, for an app that knows no other way. */
export function SrtAppSteps({ lead, ...props }: PhoneStepsProps & { lead?: string }) {
  // `lead` has been taken out above, so `props` is what `install` expects. SrtlaAppSteps passes a
  // lead to explain why a bonding app gets plain SRT.
  const { relay, app, srt } = props;
  // With no SRT address a warning takes the place of the field, so nobody copies an empty value;
  // the other rows stay as they are. The remark on bonding is for Larix alone.
  return (
    <NumberedSteps
      rows={[
        install(props),
        <div key="address" className="sd-list">
          <span>
            {lead && `${lead} `}
            {t(
              'Add a new connection in the app and paste this address (it carries your stream key in its stream ID):',
            )}
          </span>
          {srt?.server ? (
            <StreamKeyField
              relay={relay}
              label={t('SRT address')}
              name={t('SRT address')}
              value={srt.server}
              renewedNote={phoneKeyNote()}
            />
          ) : (
            <Notice tone="warning">{t('This server does not take SRT right now.')}</Notice>
          )}
        </div>,
        <span key="codec">
          <BoldText>{codecText()}</BoldText>{' '}
          {app.id === 'larix' && t('Larix sends over one connection; for bonding, use Moblin or IRL Pro.')}
        </span>,
        <PhoneGoLive key="live" relay={relay} app={app} />,
      ]}
    />
  );
}

/**
 * The sentence above the SRTLA fields. BELABOX has a wording of its own because its settings call
 * the server a receiver, and "other" has no name to put in; the rest get theirs, as in "In Larix's
 * connection settings".
 */
function whereToFill({ id, name }: PhoneStepsProps['app']) {
  if (id === 'belabox') {
    return t(
      "In BELABOX's server settings, fill in the SRTLA receiver's address and port, and the SRT stream ID:",
    );
  }
  return id === 'other'
    ? t("In your app's connection settings, pick SRTLA (bonding) and fill in:")
    : t("In {name}'s connection settings, pick SRTLA (bonding) and fill in:", { name });
}

/** Several connections at once. */
export function SrtlaAppSteps(props: PhoneStepsProps) {
  const { relay, app, srtla, srt } = props;
  // Has to come before the fields below, which read host, port and stream ID from srtla. All props
  // go along, so the plain list finds its srt address.
  if (!srtla) {
    return (
      <SrtAppSteps
        {...props}
        lead={t("This server doesn't take bonded SRTLA right now, so use plain SRT for now.")}
      />
    );
  }
  // An unknown app may ask for one address instead of separate fields, so "other" also gets the
  // whole SRTLA address, and the plain SRT one if the server has it. Those extra fields can't
  // renew the key; that stays with the stream ID above them, which also shows the note about
  // adding the stream again.
  return (
    <>
      <NumberedSteps
        rows={[
          install(props),
          <div key="fields" className="sd-stack">
            {whereToFill(app)}
            <SrtlaFields relay={relay} srtla={srtla} />
          </div>,
          <span key="bond">
            <BoldText>
              {t(
                'Turn on the connections to bond (mobile data, Wi-Fi, a second SIM or USB modem), and set the video codec to {codec}.',
                { codec: bold('H.264') },
              )}
            </BoldText>{' '}
            <BoldText>{otherSettingsText()}</BoldText>
          </span>,
          <PhoneGoLive key="live" relay={relay} app={app} />,
        ]}
      />
      {app.id === 'other' && (
        <details className="guide-details">
          <summary>{t('Your app wants one address, or has no SRTLA?')}</summary>
          <div className="sd-stack">
            <StreamKeyField
              relay={relay}
              label={t('SRTLA address')}
              name={t('SRTLA address')}
              value={srtla.url}
              canRenew={false}
            />
            {srt?.server && (
              <StreamKeyField
                relay={relay}
                label={t('Plain SRT address (one connection)')}
                name={t('SRT address')}
                value={srt.server}
                canRenew={false}
              />
            )}
          </div>
        </details>
      )}
    </>
  );
}

/** A second stream, upright. */
export function PhoneVerticalStream({ relay }: { relay: RelayState }) {
  // Without a status both are undefined, and just the explanation is shown.
  const { srtla, srt } = relay.status?.ingest ?? {};
  // The SRTLA and SRT parts don't depend on each other, so a server with one of them still shows
  // that one. For SRTLA there are separate fields and one whole address, as apps ask for either.
  // None of the fields here can renew the key.
  return (
    <>
      <p>
        <BoldText>
          {t(
            'For TikTok, YouTube Shorts and Instagram. A phone app sends one stream at a time, so this is a second stream in your app: hold the phone upright and stream to this address instead. Add those platforms with {canvas} (step 1).',
            { canvas: bold(t('Canvas: Vertical')) },
          )}
        </BoldText>
      </p>
      {srtla && (
        <>
          <SrtlaFields relay={relay} srtla={srtla} vertical />
          <StreamKeyField
            relay={relay}
            label={t('SRTLA address (vertical)')}
            name={t('vertical SRTLA address')}
            value={srtla.verticalUrl}
            canRenew={false}
          />
        </>
      )}
      {srt?.vertical && (
        <StreamKeyField
          relay={relay}
          label={t('Plain SRT address (vertical)')}
          name={t('vertical SRT address')}
          value={srt.vertical}
          canRenew={false}
        />
      )}
    </>
  );
}
