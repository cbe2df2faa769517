/*
 * Holds the instructions for pointing a program at a server: opening its form, pasting the server
 * and key, setting the quality and sending a second, vertical stream. What differs between
 * programs is read from the StreamApp passed in; addresses and keys come from the relay's status
 * or from the caller. AppOpenSteps and AppServerKeySteps make up one numbered list in two pieces,
 * so they need the same program and belong in that order.
 */
import type { ReactNode } from 'react';
import { capitalize, type StreamApp, streamAppById } from '#shared/streamApps/index.ts';
import { BoldText, CopyField, ExternalLink } from '../../../../components/widgets/index.ts';
import { msg, t } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { NumberedSteps } from '../frame/index.ts';
import { QualityRows, StreamKeyField } from '../pieces/index.ts';

/**
 * The marks only turn bold inside BoldText; anywhere else the asterisks would show.
 */
const bold = (name: string) => `**${name}**`;

/** The way to a program's form for a server of one's own. */
export const AppOpenSteps = ({ app }: { app: StreamApp }) => (
  <>
    <NumberedSteps rows={(app.open ?? []).map(step => <BoldText key={step}>{t(step)}</BoldText>)} />
    {app.site && (
      <p className="sd-hint">
        {t("Don't have it yet?")}{' '}
        <ExternalLink href={app.site}>{t('Get {name}', { name: app.name })}</ExternalLink>
      </p>
    )}
    {app.id === 'other' && (
      <p className="sd-hint">
        {t(
          "No custom server option? Some apps only stream to their own platform, so they can't send to Sendaro.",
        )}{' '}
        <ExternalLink href={streamAppById('obs').site}>
          {t('OBS Studio is free and works with everything here.')}
        </ExternalLink>
      </p>
    )}
  </>
);

/**
 * Whether fixed is given decides more than the two values: without it the steps also show the
 * secrecy hints, the plain server as a way out and a key field that can renew the key.
 */
interface AppServerKeyStepsProps {
  relay: RelayState;
  app: StreamApp;
  /** Those of the relay on this PC, which are no secret: nobody else can reach it. */
  fixed?: { server: string; key: string };
}

/** Goes on counting where the steps to the form end. */
export function AppServerKeySteps({ relay, app, fixed }: AppServerKeyStepsProps) {
  const { server = '', secureServer = '' } = relay.status?.ingest ?? {};
  // Takes both a program marked as secure and a known secure server. A program without that mark
  // gets the plain server even if the relay has both.
  const isSecure = app.secure === true && secureServer !== '';
  const who = t(app.short);
  // The name of the field is translated first and made bold afterwards, so the marks don't depend
  // on the translation.
  const serverField = { field: bold(t(app.serverField ?? '')) };
  const keyField = { field: bold(t(app.keyField ?? '')) };
  // With three opening steps the count starts at 4 and these rows become 4, 5 and 6; with none it
  // starts at 1. A fixed server is shown as given, even when empty, because ?? only passes over
  // null and undefined. Where the secure server is shown and a plain one exists too, the plain one
  // waits in a fold for programs that can't connect.
  return (
    <NumberedSteps
      start={(app.open?.length ?? 0) + 1}
      rows={[
        <div key="server" className="sd-list">
          <p>
            <BoldText>{t('Copy the server and paste it into {field}.', serverField)}</BoldText>
          </p>
          {!fixed && <p className="sd-hint">{t('Paste it whole, over whatever is there now.')}</p>}
          <CopyField
            value={fixed?.server ?? (isSecure ? secureServer : server)}
            name={t('server')}
            copyText
          />
          {!fixed && isSecure && server && (
            <details className="guide-details">
              <summary>{t("{app} can't connect?", { app: capitalize(who) })}</summary>
              <p className="sd-hint">
                {t("Use this plain RTMP server instead (it isn't encrypted, but works everywhere).")}
              </p>
              <CopyField value={server} name={t('server')} copyText />
            </details>
          )}
        </div>,
        <div key="key" className="sd-list">
          <p>
            <BoldText>{t('Copy your stream key and paste it into {field}.', keyField)}</BoldText>
          </p>
          {fixed ? (
            <CopyField value={fixed.key} name={t('stream key')} copyText />
          ) : (
            <StreamKeyField
              relay={relay}
              renewedNote={
                <BoldText>
                  {t(
                    "New key made. Paste it into {field} in {who} now, or it won't connect (the old one stopped working).",
                    { ...keyField, who },
                  )}
                </BoldText>
              }
            />
          )}
        </div>,
        <div key="save" className="sd-list">
          <p>
            <BoldText>{t(app.save ?? '')}</BoldText>
          </p>
          {!fixed && (
            <p className="sd-hint">
              {t(
                'Your stream key works like a password: anyone who has it can stream to your platforms. Never show it on stream.',
              )}
            </p>
          )}
        </div>,
      ]}
    />
  );
}

/**
 * Built once when the module loads, so the texts are wrapped in msg here. Calling t at this point
 * would settle the wording at load time instead of when the rows are drawn. The same rows serve
 * every program.
 */
const APP_TIPS = [
  { name: msg('Encoder'), value: msg('H.264, on your graphics card if it can') },
  { name: msg('Rate control'), value: msg('CBR') },
  { name: msg('Bitrate'), value: msg('Up to 6,000 kbps if Twitch is one of your platforms') },
  { name: msg('Keyframe interval'), value: msg('2 s') },
  { name: msg('Resolution and frame rate'), value: msg('1920×1080 or 1280×720, at 30 or 60 fps') },
  { name: msg('Audio'), value: msg('AAC, 48 kHz, 160 kbps') },
];

/**
 * Only the place where the settings are found differs by program; the values stay the same. The
 * speed node comes from the caller and is passed on to the rows.
 */
export function AppQualitySettings({ app, speed }: { app: StreamApp; speed?: ReactNode }) {
  // Left without bold marks, because the text for "other" is drawn without BoldText. The branch
  // for a named program adds them itself.
  const where = t(app.output);
  return (
    <>
      <p>
        {app.id === 'other' ? (
          t('Set these in {where}. The settings check tells you if anything is off.', { where })
        ) : (
          <BoldText>
            {t('Set these in {app}: {where}. The settings check tells you if anything is off.', {
              app: t(app.short),
              where: bold(where),
            })}
          </BoldText>
        )}
      </p>
      <QualityRows rows={APP_TIPS} speed={speed} />
      <p className="sd-hint">
        {t(
          'Sendaro passes your stream through as it is, so every platform gets exactly these settings. Set {who} for the strictest platform you stream to.',
          { who: t(app.short) },
        )}
      </p>
    </>
  );
}

/**
 * The caller has already chosen between the secure and the plain server, so this one is shown as
 * it comes.
 */
interface AppVerticalStreamProps {
  app: StreamApp;
  server: string;
  verticalKey: string;
}

/**
 * Both streams go to the same server and the key alone tells them apart, which is why the vertical
 * key can also replace the normal one in a program that sends a single stream. The key field is
 * marked secret, the server isn't.
 */
export const AppVerticalStream = ({ app, server, verticalKey }: AppVerticalStreamProps) => (
  <>
    <p>
      <BoldText>
        {t(
          'For TikTok, YouTube Shorts and Instagram. If {who} can send a second, vertical (9:16) stream, give it the same server and this vertical stream key. Then add TikTok, Shorts or Instagram as a platform (step 1) with {canvas}.',
          { who: t(app.short), canvas: bold(t('Canvas: Vertical')) },
        )}
      </BoldText>
    </p>
    <CopyField label={t('Server')} value={server} copyText />
    <CopyField
      label={t('Vertical stream key')}
      name={t('vertical stream key')}
      value={verticalKey}
      secret
      copyText
    />
    <p className="sd-hint">
      {t(
        "Can't send two streams? Pick a vertical canvas and send it with the vertical key instead of your normal one.",
      )}
    </p>
  </>
);
