/*
 * Gives the streamer the instructions for each of the three ways OBS can send to the relay on this
 * PC. They read the relay's status on each render, so rows switch between "do this" and "done" as
 * the status changes, with no state kept here. Sending OBS's own stream is the one way that acts
 * from the page, by asking the relay's API to point OBS or to restore its settings. The other two
 * describe what to do in OBS itself.
 */
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { Notice, NoticeButton } from '../../../../components/controls/index.ts';
import { BoldText, CopyField } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { tell } from '../../../../services/pageEvents.ts';
import { useReadiness } from '../../state/useReadiness.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { NumberedSteps, SetupStatusLine } from '../frame/index.ts';
import { untickEnhanced } from '../obs/untickEnhanced.ts';
import { PLUGIN_DOWNLOAD } from '../plugin/manifest.ts';
import { ConnectObs } from './ConnectObs.tsx';

/**
 * For names put into a sentence that BoldText renders: bold('Twitch') gives **Twitch**. Outside
 * BoldText the asterisks would show as plain text.
 */
const bold = (name: string) => `**${name}**`;

/**
 * Opens in a new tab, and noopener keeps the opened page from reaching this window through
 * window.opener.
 */
export const GetPlugin = () => (
  <a className="ui-btn-secondary ui-btn-sm" href={PLUGIN_DOWNLOAD} target="_blank" rel="noopener noreferrer">
    {t('Get Sendaro for OBS')}
  </a>
);

/**
 * Returns the first thing that stands in the way, or an empty string when nothing does. The order
 * is that in which the streamer has to act: with the relay off and OBS not connected, the answer
 * is to turn it on, and the connection is named once that is done. PointObsSteps uses the text to
 * disable its button, as the tooltip and as the hint beside it.
 */
function whyNotPointed(status: FullRelayStatus | null) {
  if (!status) return t('Loading…');
  if (!status.enabled) return t('Turn Sendaro on first.');
  // "1 above" means the first row of PointObsSteps, so the two have to stay in step if rows are
  // moved.
  return status.obsConnected ? '' : t('Connect OBS to the app first (1 above).');
}

/** OBS went live there by itself until now, and viewers would wait in vain. */
function MissingTwitch({ relay }: { relay: RelayState }) {
  // The hook runs before the early return below, because React needs the same hooks in the same
  // order on each render.
  const { check } = useReadiness(relay);
  // Found by id, as the title and the detail are text for the streamer. While there is no check
  // yet, this is undefined and no notice shows.
  const missing = check?.items.find(({ id }) => id === 'twitch-missing');
  if (!missing) return null;
  return (
    <Notice
      tone="warning"
      stack
      action={
        <NoticeButton onClick={() => tell('sendaro:open-connections', { platform: 'twitch' })}>
          {t('Add Twitch')}
        </NoticeButton>
      }
    >
      <b>{missing.title}</b>
      <span>{missing.detail}</span>
    </Notice>
  );
}

/** OBS's own stream goes to the relay, and back when the streamer wants. */
export function PointObsSteps({ relay }: { relay: RelayState }) {
  const { status, isBusy, act } = relay;
  // Worked out anew on each render, so the button unlocks by itself once the status says that OBS
  // is connected.
  const why = whyNotPointed(status);
  // The second row has two faces. Until obsPointed is true it offers the switch, blocked while a
  // reason remains; afterwards it offers the way back and the Twitch warning, which matters only
  // once OBS no longer streams to Twitch by itself. isBusy disables both buttons, so a switch and
  // a restore can't be started over one another. The note at the end shows in either face, but not
  // when OBS is neither pointed nor connected.
  return (
    <NumberedSteps
      rows={[
        <div key="connect" className="sd-list">
          <b>{t('Connect OBS to this app.')}</b>
          {status?.obsConnected ? (
            <SetupStatusLine ok>{t('OBS is connected.')}</SetupStatusLine>
          ) : (
            <ConnectObs />
          )}
        </div>,
        <div key="send" className="sd-list">
          <b>{t("Send OBS's stream to the relay.")}</b>
          <p className="sd-hint">
            {t(
              "The app saves OBS's stream settings first, and puts them back when you turn Sendaro off. OBS allows the switch only while it isn't live.",
            )}
          </p>
          {status?.obsPointed ? (
            <>
              <SetupStatusLine ok>{t('OBS is sending to the relay.')}</SetupStatusLine>
              <p className="sd-hint">
                {t("From now on, open Sendaro before you go live: while it's closed, OBS can't stream.")}
              </p>
              <MissingTwitch relay={relay} />
              <button
                type="button"
                className="ui-btn-ghost ui-btn-sm"
                disabled={isBusy}
                onClick={() =>
                  void act('POST /api/relay/obs/restore', {
                    failMessage: t("OBS's settings weren't put back"),
                  })
                }
              >
                {t("Put OBS's settings back")}
              </button>
            </>
          ) : (
            <div className="sd-line">
              <button
                type="button"
                className="ui-btn"
                disabled={isBusy || why !== ''}
                title={why || undefined}
                onClick={() =>
                  void act('POST /api/relay/obs/point', {
                    failMessage: t("OBS wasn't switched to the relay"),
                  })
                }
              >
                {t('Send OBS to the relay')}
              </button>
              {why && <span className="sd-hint">{why}</span>}
            </div>
          )}
          {/* Switched off, OBS may keep them until its stream is over, or have to be opened anew. */}
          {status?.obsNote && (status.obsPointed || status.obsConnected) && (
            <p className="relay-tone" data-tone="attention" role="status">
              {status.obsNote}
            </p>
          )}
        </div>,
      ]}
    />
  );
}

/** A plugin sends a copy, and OBS goes on as before. */
export function PluginModeSteps({ relay: { status } }: { relay: RelayState }) {
  // Comparing with true makes a missing status count as not installed, so the install rows show
  // until the status arrives.
  const isInstalled = status?.obsPlugin.installed === true;
  // The first two rows turn to false once the plugin is installed, which leaves the Service row as
  // the one instruction. The notice about the old tool depends on obsScript.running alone, and
  // isInstalled just changes its wording: a clash that is happening now, or one that will come
  // with the plugin.
  return (
    <div className="sd-stack">
      {isInstalled && <SetupStatusLine ok>{t('Sendaro for OBS is installed.')}</SetupStatusLine>}
      {status?.obsScript.running && (
        <Notice tone="warning" stack>
          <b>{t('Remove the old Sendaro Twitch tool.')}</b>
          <span>
            {isInstalled
              ? t('While both are in OBS, they fight over the copy and your other platforms can drop out.')
              : t(
                  'Sendaro for OBS replaces it. Remove it once the plugin is installed, or the two fight over the copy.',
                )}
          </span>
          <span>
            <BoldText>
              {t('In OBS, open {a}, select {b}, then click the minus (−) button under the list.', {
                a: bold(t('Tools → Scripts')),
                b: bold('sendaro-relay.lua'),
              })}
            </BoldText>
          </span>
        </Notice>
      )}
      <NumberedSteps
        rows={[
          !isInstalled && t('Close OBS.'),
          !isInstalled && (
            <div key="install" className="sd-list">
              {t("Install Sendaro for OBS. It's free.")}
              <GetPlugin />
            </div>
          ),
          <BoldText key="service">
            {t('Open OBS. In {a}, keep Service on {b}.', {
              a: bold(t('Settings → Stream')),
              b: bold('Twitch'),
            })}
          </BoldText>,
        ]}
      />
      <p>
        <BoldText>
          {t(
            "That's all. When you press {x}, Twitch gets OBS's stream directly and the plugin sends a copy here for your other platforms.",
            { x: bold(t('Start Streaming')) },
          )}
        </BoldText>
      </p>
    </div>
  );
}

/** The streamer knows where. */
export const ManualOutputSteps = ({ relay: { status } }: { relay: RelayState }) => (
  <NumberedSteps
    rows={[
      <div key="pick" className="sd-list">
        <p>
          <BoldText>
            {t(
              "Pick an OBS output for the relay: OBS's own ({a}, Service {b}), or an extra output from a plugin so OBS's own keeps going straight to Twitch.",
              { a: bold(t('Settings → Stream')), b: bold(t('Custom… [obs]')) },
            )}
          </BoldText>
        </p>
        <p className="sd-hint">
          <BoldText>{untickEnhanced()}</BoldText>
        </p>
      </div>,
      <div key="paste" className="sd-stack">
        {t('Paste the server and the stream key into it.')}
        <CopyField label={t('Server')} name={t('server')} value={status?.ingest.server ?? ''} copyText />
        <CopyField label={t('Stream key')} name={t('stream key')} value="main" copyText />
        <p className="sd-hint">
          <BoldText>
            {t(
              'For a vertical canvas, use the key {x}. This address only works on this PC, so nobody else can stream to it.',
              { x: bold('vertical') },
            )}
          </BoldText>
        </p>
      </div>,
    ]}
  />
);
