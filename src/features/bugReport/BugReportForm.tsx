/*
 * Fits the bug report dialog to the app: it supplies the transport, the screenshot function, the
 * account's state and the list of earlier reports. That list is asked for at each opening and
 * again after a report is sent, so a new one can show up without closing the dialog. Changes made
 * within the list are laid over the answer already held, without asking anew.
 */
import { useEffect, useState } from 'react';
import { Tick } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { useCloudLink } from '../account/index.ts';
import { useMask } from '../streamerMode/index.ts';
import { BugReportModal } from './BugReportModal.tsx';
import { takeAppScreenshot } from './screenshot.ts';
import { SentReportsList } from './sent/SentReportsList.tsx';
import { appBugTransport } from './transport.ts';

/**
 * The component can stay mounted while open changes; it is the change to open that sets off the
 * asking.
 */
interface BugReportFormProps {
  open: boolean;
  onClose: () => void;
}

/** Reports a bug from the app, and shows what became of the earlier ones. */
export default function BugReportForm({ open, onClose }: BugReportFormProps) {
  // The list asks the service first, which may take half a minute: whoever is signed in is known at once.
  const { link } = useCloudLink();
  // The account's address goes through this before it is put in the hint, as the screen may be on
  // stream.
  const mask = useMask('email');
  // The choice is passed to appBugTransport at each draw, so the transport matches the tick as it
  // stands when the report is sent.
  const [includeLog, setIncludeLog] = useState(true);
  const { value, ask, change } = useAnswer(() => apiRequest('GET /api/bug-report'));
  useEffect(() => {
    if (open) void ask();
  }, [open, ask]);
  // While the link isn't known yet this is false, so the form asks for an email until the account
  // turns out to be signed in.
  const signedIn = link?.signedIn === true;

  return (
    <BugReportModal
      open={open}
      onClose={onClose}
      signedIn={signedIn}
      transport={appBugTransport(includeLog)}
      takeScreenshot={takeAppScreenshot}
      onSent={ask}
      after={
        <p>
          {t(
            "If we have a question, we email you and it shows up here too. When it's fixed, the app tells you.",
          )}
        </p>
      }
      extras={
        <>
          <Tick
            label={t(
              "Send the app's recent log and version too. It helps us find the problem fast; anything that looks like a key or password is taken out first.",
            )}
            checked={includeLog}
            onChange={setIncludeLog}
          />
          {signedIn && (
            <p className="sd-hint">
              {t("Sent from your Sendaro account ({email}), so you'll also see it on your dashboard.", {
                email: mask(link.email),
              })}
            </p>
          )}
        </>
      }
      below={
        value && (
          <SentReportsList
            reports={value.reports}
            onReports={reports => change(old => ({ ...old, reports }))}
          />
        )
      }
    />
  );
}
