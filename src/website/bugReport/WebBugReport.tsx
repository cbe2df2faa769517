/*
 * Wraps the shared bug report dialog for the website. `page` goes to the transport that posts the
 * report, and the other props pass through to the dialog. `signedIn` also decides the closing
 * text: only signed-in users are told of the Inbox and get a link to their reports, which closes
 * the dialog as it is followed.
 */
import { SiteLink } from '../../components/widgets/index.ts';
import { BugReportModal, type BugReportModalProps } from '../../features/bugReport/BugReportModal.tsx';
import { t } from '../../i18n/index.ts';
import { webBugTransport } from './webTransport.ts';

interface WebBugReportProps extends Pick<BugReportModalProps, 'open' | 'onClose' | 'signedIn'> {
  /** Where the bug is, unless it is on this page. */
  page?: string;
}

/** The same report on the service's website. */
export const WebBugReport = ({ page, ...props }: WebBugReportProps) => (
  <BugReportModal
    {...props}
    transport={webBugTransport(page)}
    after={
      <>
        <p>
          {props.signedIn
            ? t(
                "If we have a question, we email you. When it's fixed, we tell you in your Inbox and by email.",
              )
            : t("If we have a question, or when it's fixed, we email you.")}
        </p>
        {props.signedIn && (
          <SiteLink to="/dashboard/bugs" onClick={props.onClose}>
            {t('See your reports')}
          </SiteLink>
        )}
      </>
    }
  />
);
