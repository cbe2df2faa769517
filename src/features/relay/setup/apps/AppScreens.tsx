/*
 * Two guide screens that bring a program from its stream settings to a pasted server and key. The
 * first shows the way to the form, the second what goes into it, and both take the program from
 * the same flow because the numbering of the second goes on from the steps of the first. In the
 * cloud the second screen passes no fixed pair, so the server and key come from the relay; on this
 * PC it passes the local server with the key "main".
 */
import { capitalize } from '#shared/streamApps/index.ts';
import { t } from '../../../../i18n/index.ts';
import { OffNotice } from '../../OffNotice.tsx';
import { SetupStepBody, StepBadge } from '../frame/index.ts';
import type { Flow } from '../useFlow.ts';
import { AppOpenSteps, AppServerKeySteps } from './steps.tsx';

/** The way to the form in which a program takes a server of one's own. */
export function AppFormScreen({ flow: { app } }: { flow: Flow }) {
  // The entry "other" stands for a program that isn't listed, so the badge and title speak of
  // "your app" instead of a name.
  const isOther = app.id === 'other';
  const who = t(app.short);
  return (
    <SetupStepBody
      wide
      lead={<StepBadge tone="neutral">{isOther ? t('Your app') : who}</StepBadge>}
      title={isOther ? t("Open your app's stream settings") : t("Open {app}'s stream settings", { app: who })}
      sub={t(
        'Tell {who} once to send your stream here, as a custom RTMP server. Sendaro then sends it to all your platforms.',
        { who },
      )}
    >
      <AppOpenSteps app={app} />
    </SetupStepBody>
  );
}

/** What goes into that form. */
export const AppKeyScreen = ({ flow: { relay, status, isCloud, app } }: { flow: Flow }) => (
  <SetupStepBody
    wide
    top
    title={t('Paste the server and key')}
    sub={
      isCloud
        ? undefined
        : t(
            'This address only works on this PC, so nobody else can stream to it. {app} has to run on this PC too.',
            { app: capitalize(t(app.short)) },
          )
    }
  >
    {!isCloud && <OffNotice relay={relay} />}
    <AppServerKeySteps
      relay={relay}
      app={app}
      fixed={isCloud ? undefined : { server: status?.ingest.server ?? '', key: 'main' }}
    />
  </SetupStepBody>
);
