/*
 * Draws the install and sign-in steps for the OBS plugin, and the links and offers that lead to or
 * from it. The flow steers them: its install state picks the view of the first step, its sign-in
 * state that of the second, and its road decides which detours appear. linkOf turns the same flow
 * into what the picture needs, so both steps read the connection alike. Only the click on the
 * download is remembered here; a change of road goes back through the flow.
 */
import './plugin.css';
import { Check } from 'lucide-react';
import { useState } from 'react';
import { streamAppById } from '#shared/streamApps/index.ts';
import { Notice } from '../../../../components/controls/index.ts';
import { BoldText, ExternalLink } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useObsLink } from '../../../../live/obsLink.ts';
import { isMac } from '../../../../services/system.ts';
import { useMask } from '../../../streamerMode/index.ts';
import { NumberedSteps, SetupStatusLine, SetupStepBody, StepBadge } from '../frame/index.ts';
import type { Flow } from '../useFlow.ts';
import { ObsLinkPicture } from './ObsLinkPicture.tsx';
import { PluginDownloadButton } from './PluginDownload.tsx';

/**
 * Marks a slot's value for BoldText, so it works only in sentences that are rendered through that.
 */
const bold = (name: string) => `**${name}**`;

/**
 * Turns the flow into props for the picture. `linked` and `other` come from one sign-in state, so
 * they are never true together.
 */
function linkOf({ plugin, road, signInState }: Flow) {
  const version = plugin?.version ?? '';
  // Strictly the streamer's own account: being signed in to another one counts as not linked.
  const linked = signInState === 'signed-in';
  // This PC takes what OBS sends from anybody who uses it.
  if (road === 'here' && !linked) return { linked: null, version };
  // The account is passed on only when linked. For another account, the sign-in step shows the
  // address itself, masked, in its own sentence.
  return { linked, other: signInState === 'other', version, account: linked ? plugin?.account : '' };
}

/**
 * Fills the space under the install step until the instructions for the Mac take its place. Each
 * sentence is its own key, so no two may read the same.
 */
const Advantages = () => (
  <ul className="guide-ticks">
    {[
      t('Nothing to copy or paste: it sets OBS up for you'),
      t('A Go live button and stream checks inside OBS'),
      t('A vertical picture too, for TikTok, Shorts and Instagram'),
    ].map(text => (
      <li key={text}>
        <Check size={15} aria-hidden="true" />
        {text}
      </li>
    ))}
  </ul>
);

/** macOS opens nothing that it doesn't know, unless it is told to. */
const OpenOnMac = ({ file }: { file: string }) => (
  <>
    <NumberedSteps
      rows={[
        <BoldText key="open">
          {t('Open {file} from your downloads. Your Mac says that it was blocked: click {done}.', {
            file: bold(file),
            done: bold(t('Done')),
          })}
        </BoldText>,
        <span key="settings">
          <BoldText>
            {t('Open {privacy}, scroll down to Security and click {anyway}.', {
              privacy: bold(t('System Settings → Privacy & Security')),
              anyway: bold(t('Open Anyway')),
            })}
          </BoldText>{' '}
          <a href="x-apple.systempreferences:com.apple.preference.security">{t('Open that page')}</a>
        </span>,
        t('Confirm with your password and click through the installer. Then open OBS.'),
      ]}
    />
    <div className="guide-mac" role="img" aria-label={t('The button Open Anyway under Security')}>
      <span>{t('“{file}” was blocked to protect your Mac.', { file })}</span>
      <b>{t('Open Anyway')}</b>
    </div>
  </>
);

/**
 * Has three views: "ok" shows the finished picture, "old" offers the update, and any other install
 * state falls through to the first install. The hooks all run before the first return, because
 * React needs the same ones in the same order on each render.
 */
export function PluginInstallStep({ flow }: { flow: Flow }) {
  const { installState, manifest, plugin } = flow;
  // Set by the click on the link, not by a finished download, and forgotten when the step
  // unmounts.
  const [downloaded, setDownloaded] = useState(false);
  // Only a Mac changes its view after the click. On Windows the steps come in the download
  // button's dialog, so this stays false there.
  const isMacReady = isMac && downloaded;
  const link = linkOf(flow);
  // Silences the line about looking for the plugin on this PC, even while the install state is
  // "missing".
  const isElsewhere = Boolean(useObsLink().elsewhere);
  // Shared by the update view and the first install. It gets isMacReady and not `downloaded`, so
  // on Windows the button keeps its full look and its facts after a click.
  const button = (
    <PluginDownloadButton info={manifest} downloaded={isMacReady} onClick={() => setDownloaded(true)} />
  );
  // The road is asked before the link, because "here" needs no sign-in. Without that order,
  // somebody on this road who isn't signed in would be sent to sign in next.
  if (installState === 'ok') {
    return (
      <SetupStepBody
        lead={<StepBadge tone="success">{t('Found it')}</StepBadge>}
        title={t('Sendaro is in OBS')}
        sub={
          flow.road === 'here'
            ? t('Sendaro for OBS is installed.')
            : link.linked
              ? t('The plugin is installed and OBS is already signed in. Nothing else to do here.')
              : t('The plugin is already installed. Next, sign in from OBS: one click there.')
        }
        panel={<ObsLinkPicture {...link} />}
      />
    );
  }
  // The picture gets `old` on top of the link, and that wins over being signed in: the wire warns,
  // and the installed version stands under OBS in place of "Plugin installed".
  if (installState === 'old') {
    return (
      <SetupStepBody
        lead={<StepBadge tone="warning">{t('Update ready')}</StepBadge>}
        title={t('A newer plugin is ready')}
        sub={t(
          'You have Sendaro for OBS {version}. Version {latest} is ready: close OBS, download it and run it. Your settings stay.',
          { version: plugin?.version ?? '', latest: plugin?.latest ?? '' },
        )}
        panel={
          <>
            <ObsLinkPicture {...link} old />
            {button}
          </>
        }
      />
    );
  }
  // Reached by "missing" and any state other than the two above, so the line about looking has to
  // check for "missing" itself. After the click on a Mac, the instructions for opening the file
  // replace the advantages, and the hints about OBS go.
  return (
    <SetupStepBody
      top={isMacReady}
      lead={<StepBadge>{isMac ? t('Mac') : t('Free plugin')}</StepBadge>}
      title={t('Add Sendaro to OBS')}
      sub={t('This free plugin is how OBS sends your stream to Sendaro. Close OBS first.')}
      panel={
        <>
          {button}
          {isMac && !downloaded && (
            <p className="sd-hint">
              {t("Your Mac will block it the first time. We'll show you how to open it.")}
            </p>
          )}
          {!isMacReady && (
            <p className="sd-hint">
              {!isMac && `${t('Run the file you downloaded and click through.')} `}
              {t("Don't have OBS yet? It's free:")}{' '}
              <ExternalLink href={streamAppById('obs').site}>{t('download OBS Studio')}</ExternalLink>
            </p>
          )}
          {installState === 'missing' && !isElsewhere && (
            <SetupStatusLine>{t('Looking for it on this PC…')}</SetupStatusLine>
          )}
        </>
      }
    >
      {isMacReady ? <OpenOnMac file={manifest?.file ?? ''} /> : <Advantages />}
    </SetupStepBody>
  );
}

/**
 * Tells three cases apart: signed in returns early with the finished picture, another account
 * warns and adds the step of signing out first, and anything else invites to sign in. The line
 * about waiting shows for "signed-out" alone.
 */
export function PluginSignInStep({ flow }: { flow: Flow }) {
  const { signInState, plugin } = flow;
  // Called ahead of the early return although only the later view uses it, since a hook mustn't be
  // skipped on some renders.
  const mask = useMask('email');
  const link = linkOf(flow);
  if (signInState === 'signed-in') {
    return (
      <SetupStepBody
        lead={<StepBadge tone="success">{t('Connected')}</StepBadge>}
        title={t('OBS is ready to stream')}
        sub={t('OBS sends your stream to Sendaro by itself. Nothing to copy, nothing to paste.')}
        panel={<ObsLinkPicture {...link} />}
      />
    );
  }
  // Switches the badge, the title, the text and the picture together, so that they can't
  // contradict each other.
  const isOther = signInState === 'other';
  return (
    <SetupStepBody
      lead={
        isOther ? (
          <StepBadge tone="warning">{t('Wrong account')}</StepBadge>
        ) : (
          <StepBadge>{t('One click left')}</StepBadge>
        )
      }
      title={isOther ? t('OBS is signed in to another account') : t('Open OBS and sign in')}
      sub={
        isOther
          ? t('OBS is signed in as {account}, another Sendaro account, so your stream would go there.', {
              account: mask(plugin?.account ?? ''),
            })
          : t('One click in OBS, one click here.')
      }
      panel={
        <>
          <ObsLinkPicture version={link.version} other={isOther} />
          {signInState === 'signed-out' && (
            <SetupStatusLine>{t('Waiting for OBS. This updates by itself.')}</SetupStatusLine>
          )}
        </>
      }
    >
      <NumberedSteps
        rows={[
          <BoldText key="open">
            {t('Open OBS. The {dock} dock is there (if not: {menu}).', {
              dock: bold('Sendaro'),
              menu: bold('Docks → Sendaro'),
            })}
          </BoldText>,
          isOther && (
            <BoldText key="out">
              {t('Press {button} in that dock.', { button: bold(t('Sign out')) })}
            </BoldText>
          ),
          <BoldText key="in">
            {t('Press {button}, then approve it there.', { button: bold(t('Sign in with your browser')) })}
          </BoldText>,
        ]}
      />
      <p className="sd-hint">{t("That's it: the plugin sets OBS up for you. Nothing to copy.")}</p>
    </SetupStepBody>
  );
}

/** The way around the plugin. */
export function PluginHelpLinks({ flow: { road, installState, setRoad } }: { flow: Flow }) {
  // Only the plugin's own road needs a way around it. The link moves the flow to "paste", where
  // couldUsePlugin can offer the way back.
  if (road !== 'plugin') return null;
  return (
    <>
      {installState === 'ok' ? t("Can't sign in?") : t("The plugin won't install?")}{' '}
      <button type="button" className="sd-link" onClick={() => setRoad('paste')}>
        {t('Set OBS up without it')}
      </button>
    </>
  );
}

/**
 * The way back that both offers below share. Once the road is "plugin", couldUsePlugin turns false
 * and they disappear by themselves.
 */
const UsePlugin = ({ flow }: { flow: Flow }) => (
  <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => flow.setRoad('plugin')}>
    {t('Use the plugin')}
  </button>
);

/**
 * Both parts have to hold: the plugin is offered, and the streamer is pasting the key by hand. On
 * the road "here" it is false even when the plugin is offered.
 */
export const couldUsePlugin = ({ isPluginOffered, road }: Flow) => isPluginOffered && road === 'paste';

/**
 * Gives false when there is nothing to offer, which React renders as nothing.
 */
export const UsePluginNotice = ({ flow }: { flow: Flow }) =>
  couldUsePlugin(flow) && (
    <Notice action={<UsePlugin flow={flow} />}>
      {t(
        'Without the Sendaro plugin, OBS has no Go live button or stream checks. It takes a minute to install.',
      )}
    </Notice>
  );

/**
 * Hangs on the same condition as the notice above, so wherever one would show, the other would
 * too. Which of them fits a page is up to whoever renders it.
 */
export const VerticalPluginOffer = ({ flow }: { flow: Flow }) =>
  couldUsePlugin(flow) && (
    <div className="guide-offer">
      <div>
        <b>{t('A vertical version too?')}</b>
        <p className="sd-hint">
          {t(
            'For TikTok, YouTube Shorts and Instagram. The Sendaro plugin adds vertical scenes to OBS and sends both pictures at once.',
          )}
        </p>
      </div>
      <UsePlugin flow={flow} />
    </div>
  );
