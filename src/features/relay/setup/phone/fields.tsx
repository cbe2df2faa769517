/*
 * Holds the pieces and texts that the step lists for phone apps have in common, from the store
 * links and SRTLA fields to the closing go-live step. The lists put them together in their own
 * order, so the wording stays the same from app to app. Nothing here keeps state: the relay is
 * passed in, handed on to the key field and read for the protection setting.
 */
import type { SrtlaIngest } from '#shared/contract/cloudRelay.ts';
import type { PhoneApp } from '#shared/streamApps/index.ts';
import { phoneKeepOpenText } from '#shared/streamApps/index.ts';
import { BoldText, CopyField, ExternalLink } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { StreamKeyField } from '../pieces/index.ts';

/** It can send over several connections at once. */
export const takesSrtla = ({ id, bonding }: PhoneApp) => bonding || id === 'other';

/**
 * Gives plain text, so it fits into a placeholder of t: bold('Stop') is '**Stop**'. The result has
 * to be drawn inside BoldText, or the asterisks stay visible.
 */
export const bold = (name: string) => `**${name}**`;

/** A new key changes every address that carries it. */
export const phoneKeyNote = () =>
  t('New key made. Add the stream to your phone again now: the old one stopped working.');

/**
 * An app without stores gets an empty list instead of an error. The url serves as the key, so it
 * must not occur twice in one app.
 */
export const StoreLinks = ({ app: { store = [] } }: { app: PhoneApp }) => (
  <div className="sd-line">
    {store.map(({ name, url }) => (
      <ExternalLink key={url} href={url}>
        {name}
      </ExternalLink>
    ))}
  </div>
);

interface SrtlaFieldsProps {
  relay: RelayState;
  srtla: SrtlaIngest;
  /**
   * Picks the stream ID of the upright stream; server and port stay the same.
   */
  vertical?: boolean;
}

/**
 * A new key can be made from the main stream ID only. For the vertical one the button and its note
 * are switched off together.
 */
export const SrtlaFields = ({ relay, srtla, vertical = false }: SrtlaFieldsProps) => (
  <div className="sd-stack">
    <div className="guide-host">
      <CopyField label={t('Server')} value={srtla.host} copyText />
      <CopyField label={t('Port')} value={String(srtla.port)} copyText />
    </div>
    <StreamKeyField
      relay={relay}
      label={t('Stream ID')}
      name={t('stream ID')}
      value={vertical ? srtla.verticalStreamId : srtla.streamId}
      canRenew={!vertical}
      renewedNote={vertical ? undefined : phoneKeyNote()}
    />
  </div>
);

/** The last step in every app: how the stream begins. `typed`: it wasn't added by a link, and is off at first. */
export function PhoneGoLive({
  relay,
  app,
  typed = false,
}: {
  relay: RelayState;
  app: PhoneApp;
  typed?: boolean;
}) {
  // Returns before the hint about keeping the app open, because this device sends on its own.
  if (app.id === 'belabox') {
    return t("Start the stream from BELABOX's page. It keeps sending on its own while it's on.");
  }
  // "other" stands for an unknown app, so its list name wouldn't read well in a sentence.
  const name = app.id === 'other' ? t('your app') : app.name;
  const hint = phoneKeepOpenText({ phoneApp: app.id, protection: relay.status?.protection }, t);
  if (app.id !== 'moblin') {
    return (
      <>
        {t('Start the stream in {name} (its go live or record button).', { name })}
        <p className="sd-hint">{hint}</p>
      </>
    );
  }
  // The switch to look for depends on how the stream got there. The link names it Sendaro, so that
  // word must match the name in moblinLink; a typed one has whatever name it was given.
  return (
    <>
      <BoldText>
        {t(
          'To use it: in Moblin tap the {cog}, then {streams}, and turn on the switch next to {which} (it is off at first).',
          {
            cog: bold(t('cogwheel')),
            streams: bold('Streams'),
            which: typed ? t('the stream you added') : bold('Sendaro'),
          },
        )}
      </BoldText>{' '}
      <BoldText>
        {t('Go back to the camera and tap the red {button} button at the bottom right.', {
          button: bold('Go live'),
        })}
      </BoldText>
      <p className="sd-hint">{hint}</p>
    </>
  );
}

/**
 * Holds no translated text, so it can be built once on loading. The sentences around it are
 * functions, so t runs when they are drawn.
 */
const H264 = { codec: bold('H.264') };

export const codecText = () => t('Set the video codec to {codec}.', H264);

/** Where everything but the codec stands. */
export const otherSettingsText = () =>
  t("The other settings are on the test's screen, under {settings}.", {
    settings: bold(t('Recommended quality settings')),
  });
