/*
 * Connects the streaming program to the relay on this PC in three parts: choose or open the
 * settings, set the program up, then check what arrives. There is one version for OBS, which needs
 * a mode before its later parts make sense, and one for any other program, which gets a server and
 * key to paste. Both work out their first part from the same status, move between parts through
 * useParts and share the footer. Leaving the step goes through the parent's onBack and onNext.
 */
import { capitalize, type StreamApp, streamAppById } from '#shared/streamApps/index.ts';
import { PickList, StatusPill } from '../../../../components/controls/index.ts';
import { ExternalLink } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { OffNotice } from '../../OffNotice.tsx';
import type { RelayState } from '../../state/useRelay.ts';
import { AppOpenSteps, AppQualitySettings, AppServerKeySteps, AppVerticalStream } from '../apps/steps.tsx';
import { forgetConnected, isAppConnected, keptCheck, wasCheckBegun } from '../connected.ts';
import { SetupStepBody, StepBadge } from '../frame/index.ts';
import { ObsQualityTips } from '../obs/quality.tsx';
import { type Part, useParts } from '../useParts.ts';
import { ConnectFooter } from './ConnectFooter.tsx';
import { PC_GUIDE } from './frame.ts';
import { ManualOutputSteps, PluginModeSteps, PointObsSteps } from './ObsModeSteps.tsx';
import { OBS_MODES, type ObsMode, pickedMode } from './obsModes.ts';
import { AppLine, CheckWhenReady, IncomingPicture, SetupExtras, SpeedLink } from './parts.tsx';
import { VerticalStreamHelp, verticalFeedLine } from './vertical.tsx';

export interface ConnectProps {
  relay: RelayState;
  /**
   * Tells the parent which part is open; the guide's stepper shows it.
   */
  onPart: (part: Part) => void;
  /** 0 begins with what is still to do. */
  startPart: Part | 0;
  onBack: () => void;
  /**
   * With skipped set, the parent records that the check was passed over before it moves on.
   */
  onNext: (options?: { skipped: boolean }) => void;
}

/**
 * The part of the logic that doesn't depend on the program: whether it is connected, the badge for
 * a kept check, and where to begin.
 */
function usePcParts({ relay: { status }, onPart, startPart }: ConnectProps) {
  const isConnected = isAppConnected(status, false);
  // A check that was begun counts as well, so a streamer who returns in the middle of one lands on
  // it again. Without a status this is falsy, which leads to part 1.
  const isBegun = isConnected || (status && wasCheckBegun(status, false));
  // A startPart of 2 wins over everything else. With 0 the status decides: 3 when connected or
  // begun, otherwise 1. Part 2 is thus never the automatic choice.
  const first = startPart || (isBegun ? 3 : 1);
  return {
    isConnected,
    /** A stream that only comes in says nothing of its settings. */
    checked: status && keptCheck(status, false) && <StepBadge tone="success">{t('Checked')}</StepBadge>,
    first,
    options: { onPart, guide: PC_GUIDE },
  };
}

/**
 * Has to cover each ObsMode, as the picked mode's value is looked up here without a check.
 */
const SETUPS = { main: PointObsSteps, plugin: PluginModeSteps, manual: ManualOutputSteps };

/** OBS sends to the relay on this PC, in the way that the streamer picks. */
export function ObsConnectStep(props: ConnectProps) {
  const { relay, onBack, onNext } = props;
  // Taken from the stored settings and not from local state, so a pick shows once the relay's
  // settings hold it.
  const mode = pickedMode(relay.settings.obsMode);
  const { isConnected, checked, first, options } = usePcParts(props);
  // Without a mode this begins at 1, even if the parent asks for part 3: the parts after it depend
  // on the pick.
  const [part, setPart] = useParts({ ...options, first: mode ? first : 1 });
  // Falls back on the manual steps so that there is a component to render before a pick, as mode
  // is null then.
  const Setup = SETUPS[mode?.value ?? 'manual'];
  function pick(obsMode: ObsMode) {
    // Another mode makes the remembered connection worthless, so it is dropped before the new
    // setting is sent. The same mode picked twice keeps it. The false matches the one usePcParts
    // passes when it asks whether the program is connected.
    if (obsMode !== mode?.value && relay.status) forgetConnected(relay.status, false);
    void relay.setRelay({ obsMode });
  }
  // The parts exclude one another, while the footer stays mounted below them. Its titles follow
  // the order of the parts, so titles[0] belongs to part 1; a new part needs an entry there too.
  // The footer gets a reason to show as long as no mode is picked, and none afterwards.
  return (
    <>
      {part === 1 && (
        <SetupStepBody
          panelStart
          title={t('How should OBS send to this PC?')}
          sub={t('Sendaro on this PC takes your stream from OBS and sends it to your platforms.')}
          panel={
            <PickList<ObsMode>
              label={t('How OBS sends to the relay')}
              value={mode?.value ?? null}
              choices={OBS_MODES.map(({ value, title, tag, body }) => ({
                ...{ value, title: t(title), tag: t(tag), note: t(body) },
              }))}
              onPick={pick}
            />
          }
        >
          <AppLine relay={relay} />
          <p className="sd-hint">
            {t("Don't have OBS yet? It's free:")}{' '}
            <ExternalLink href={streamAppById('obs').site}>{t('download OBS Studio')}</ExternalLink>
          </p>
        </SetupStepBody>
      )}
      {part === 2 && (
        <SetupStepBody
          wide
          top
          lead={
            mode && (
              <StatusPill size="lg" dot={false}>
                {t(mode.title)}
              </StatusPill>
            )
          }
          title={t(mode?.setUp ?? OBS_MODES[0]!.setUp)}
        >
          <OffNotice relay={relay} />
          <Setup relay={relay} />
        </SetupStepBody>
      )}
      {part === 3 && (
        <SetupStepBody
          wide
          top
          lead={checked}
          title={t('Check your OBS settings')}
          panel={<IncomingPicture relay={relay} />}
          sub={t('The check reads what {app} sends and says if anything is off.', { app: 'OBS' })}
        >
          <CheckWhenReady relay={relay} />
          <SetupExtras
            line={verticalFeedLine(relay.status)}
            vertical={<VerticalStreamHelp relay={relay} />}
            quality={{
              title: t('Recommended OBS quality settings'),
              content: <ObsQualityTips isCloud={false} speed={<SpeedLink>{t('Speed test')}</SpeedLink>} />,
            }}
          />
        </SetupStepBody>
      )}
      <ConnectFooter
        {...{ part, setPart, onBack, onNext }}
        titles={[
          t('How should OBS send to this PC?'),
          t(mode?.setUp ?? 'Set OBS up'),
          t('Check your OBS settings'),
        ]}
        ok={isConnected}
        why={mode ? undefined : t('Pick one of the three first.')}
        who="OBS"
        start={t('Start Streaming')}
      />
    </>
  );
}

/** Any other program sends to the relay on this PC. */
export function OtherAppConnectStep({ app, ...props }: ConnectProps & { app: StreamApp }) {
  // The app was split off in the signature, so the remaining props are just the ConnectProps that
  // usePcParts takes.
  const { relay, onBack, onNext } = props;
  const { isConnected, checked, first, options } = usePcParts(props);
  // There is no mode to pick here, so the first part is used as it comes, without the check
  // ObsConnectStep makes.
  const [part, setPart] = useParts({ ...options, first });
  const who = t(app.short);
  // For the entry with the id 'other' there is no name to put in the middle of a sentence, so
  // "your app" stands in. The badge capitalizes it, and the sentence in part 2 that begins with it
  // has its own translated "Your app".
  const named = app.id === 'other' ? t('your app') : who;
  const start = t(app.start);
  // Empty until the status arrives. Part 2 and the vertical stream's help share this server and
  // differ in the key: "main" for the normal stream, "vertical" for the other.
  const server = relay.status?.ingest.server ?? '';
  // The footer takes all three, and the first two also head their parts, so both places agree.
  // Part 3 has a longer heading of its own. As a fixed tuple, titles[0] and titles[1] are known to
  // exist.
  const titles = [
    t('Open the stream settings in {app}', { app: named }),
    t('Paste the server and key'),
    t('Check it'),
  ] as const;
  // The bodies change with part, while the footer is rendered for all three and gets isConnected
  // to tell whether the program has come through.
  return (
    <>
      {part === 1 && (
        <SetupStepBody
          wide
          lead={<StepBadge tone="neutral">{capitalize(named)}</StepBadge>}
          title={titles[0]}
          sub={t(
            'Sendaro on this PC takes your stream from {app} and sends it to your platforms. Add it once, as a custom RTMP server:',
            { app: who },
          )}
        >
          <AppLine relay={relay} />
          <AppOpenSteps app={app} />
        </SetupStepBody>
      )}
      {part === 2 && (
        <SetupStepBody
          wide
          top
          title={titles[1]}
          sub={t(
            'This address only works on this PC, so nobody else can stream to it. {app} has to run on this PC too.',
            { app: app.id === 'other' ? t('Your app') : who },
          )}
        >
          <OffNotice relay={relay} />
          <AppServerKeySteps relay={relay} app={app} fixed={{ server, key: 'main' }} />
        </SetupStepBody>
      )}
      {part === 3 && (
        <SetupStepBody
          wide
          top
          lead={checked}
          title={t('Check your settings')}
          panel={<IncomingPicture relay={relay} />}
          sub={t('The check reads what {app} sends and says if anything is off.', { app: who })}
        >
          <CheckWhenReady relay={relay} />
          <SetupExtras
            vertical={<AppVerticalStream app={app} server={server} verticalKey="vertical" />}
            quality={{
              title: t('Recommended quality settings'),
              content: <AppQualitySettings app={app} speed={<SpeedLink>{t('Speed test')}</SpeedLink>} />,
            }}
          />
        </SetupStepBody>
      )}
      <ConnectFooter {...{ part, setPart, titles, onBack, onNext, who, start }} ok={isConnected} />
    </>
  );
}
