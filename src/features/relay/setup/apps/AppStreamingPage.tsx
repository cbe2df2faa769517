/*
 * Connects a program to the cloud in three parts: open its settings, paste the server and key,
 * then run a private test. The current part comes from useParts and is shared with the footer,
 * which moves it back and forth, while the test can send the streamer back to part 2. Two dialogs,
 * opened from the test, hold the quality settings and the vertical stream. Leaving the page at
 * either end goes through onBack and onNext.
 */
import { useState } from 'react';
import { streamAppById } from '#shared/streamApps/index.ts';
import { BoldText, SiteLink } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { SetupStepBody, StepBadge } from '../frame/index.ts';
import { SetupDialog } from '../pieces/index.ts';
import { PrivateTestStep } from '../test/index.ts';
import { useParts } from '../useParts.ts';
import { ConnectPageFooter } from './ConnectPageFooter.tsx';
import { type ConnectPageProps, firstPart } from './connectPage.ts';
import { AppOpenSteps, AppQualitySettings, AppServerKeySteps, AppVerticalStream } from './steps.tsx';

/** Points a program other than OBS at the cloud, once. */
export function AppStreamingPage(props: ConnectPageProps) {
  const { relay, isConnected, onPart, onBack, onNext } = props;
  const { status } = relay;
  // Used below without a check, so the lookup has to give a program even while there is no status
  // and the id is undefined.
  const app = streamAppById(status?.ingestApp);
  // The name contains the program's id, so parts of different programs go by different names.
  // firstPart gives 3 when the stream is connected or a check was begun before, otherwise 0, which
  // is none of the parts drawn below.
  const [part, setPart] = useParts({
    ...{ onPart, name: `sendaro.guide.appPart.${app.id}` },
    first: firstPart(props),
  });
  // One state for both dialogs, so opening one can't leave the other open.
  const [open, setOpen] = useState<'' | 'quality' | 'vertical'>('');
  const close = () => setOpen('');
  const isOther = app.id === 'other';
  const who = t(app.short);
  // The defaults keep these as strings while the status, or its ingest, isn't there yet.
  const { server = '', secureServer = '', verticalKey = '' } = status?.ingest ?? {};
  // The footer gets two labels because only parts 1 and 2 have a next part: on part 2 it shows
  // "Next: check it". The vertical stream gets the secure server only if the program supports it
  // and one is known, otherwise the plain one.
  return (
    <>
      {part === 1 && (
        <SetupStepBody
          wide
          lead={<StepBadge tone="neutral">{isOther ? t('Your app') : who}</StepBadge>}
          title={
            isOther ? t("Open your app's stream settings") : t("Open {app}'s stream settings", { app: who })
          }
          sub={t(
            'Tell {who} once to send your stream here, as a custom RTMP server. Sendaro then sends it to all your platforms.',
            { who },
          )}
        >
          <AppOpenSteps app={app} />
        </SetupStepBody>
      )}
      {part === 2 && (
        <SetupStepBody wide top title={t('Paste the server and key')}>
          <AppServerKeySteps relay={relay} app={app} />
        </SetupStepBody>
      )}
      {part === 3 && (
        <PrivateTestStep
          relay={relay}
          how="paste"
          goTo={() => setPart(2)}
          extra={
            <div className="sd-line">
              <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setOpen('quality')}>
                {t('Recommended quality settings')}
              </button>
              <button
                type="button"
                className="ui-btn-secondary ui-btn-sm"
                onClick={() => setOpen('vertical')}
              >
                {t('Vertical stream')}
              </button>
            </div>
          }
        />
      )}
      <ConnectPageFooter
        {...{ part, setPart, isConnected, onBack, onNext }}
        next={[t('Next: paste the server and key'), t('Next: check it')]}
        skipHint={
          <BoldText>
            {t('Skip it, and pressing {start} in {who} goes live on your platforms.', {
              start: `**${t(app.start)}**`,
              who,
            })}
          </BoldText>
        }
      />
      <SetupDialog
        open={open === 'quality'}
        onClose={close}
        title={
          isOther ? t('Recommended quality settings') : t('Recommended {app} quality settings', { app: who })
        }
      >
        <AppQualitySettings app={app} speed={<SiteLink to="/dashboard/speed">{t('Speed test')}</SiteLink>} />
      </SetupDialog>
      <SetupDialog open={open === 'vertical'} onClose={close} title={t('Vertical stream')}>
        <AppVerticalStream
          app={app}
          server={(app.secure && secureServer) || server}
          verticalKey={verticalKey}
        />
      </SetupDialog>
    </>
  );
}
