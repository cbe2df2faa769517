/*
 * Shows a dialog that holds either the report form or the thanks for a report just sent. Frame,
 * heading and close button stay put, while the body keeps one piece of state, the answer to the
 * last report, and picks its view by it. A successful send stores that answer, then calls the
 * parent's callback, then announces itself to the page as an event. Asking for another report
 * clears the answer, which mounts a fresh form.
 */
import './bugReport.css';
import { CircleCheck } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { CloseButton, Modal } from '../../components/layers/index.ts';
import { CommunityHelpLink } from '../../components/widgets/index.ts';
import { t } from '../../i18n/index.ts';
import { tell } from '../../services/pageEvents.ts';
import { BugReportFields, type BugReportFieldsProps } from './BugReportFields.tsx';

interface BugReportThanksProps {
  /**
   * Undefined when the answer carried no id; the thanks then leave out the number.
   */
  id: number | undefined;
  /** What becomes of it. */
  after: ReactNode;
  onDone: () => void;
  onAnother: () => void;
}

const BugReportThanks = ({ id, after, onDone, onAnother }: BugReportThanksProps) => (
  <div className="bug-thanks" role="status">
    <CircleCheck size={32} aria-hidden="true" />
    <b>{id ? t("Thanks, we've got it (report {id}).", { id }) : t("Thanks, we've got it.")}</b>
    {after}
    <div className="sd-line">
      <button type="button" className="ui-btn" onClick={onDone}>
        {t('Done')}
      </button>
      <button type="button" className="ui-btn-secondary" onClick={onAnother}>
        {t('Report another')}
      </button>
    </div>
    <CommunityHelpLink
      lead={t('Want to follow along or talk to other streamers?')}
      text={t('Join our Discord')}
    />
  </div>
);

export interface BugReportModalProps extends Omit<BugReportFieldsProps, 'onSent'> {
  open: boolean;
  onClose: () => void;
  onSent?: () => void;
  /** What the thanks say of the way on. */
  after: ReactNode;
  below?: ReactNode;
}

/** The report, and the thanks for it. */
export function BugReportModal({ open, onClose, onSent, after, below, ...fields }: BugReportModalProps) {
  // Ties the dialog to its heading for screen readers, with an id that no other component on the
  // page gets.
  const heading = useId();
  return (
    <Modal open={open} onClose={onClose} labelledBy={heading} width={600}>
      <div className="sd-stack bug-report">
        <header>
          <div>
            <h2 id={heading}>{t('Report a bug')}</h2>
            <p className="sd-hint">{t('Tell us what went wrong. A screenshot helps.')}</p>
          </div>
          <CloseButton onClose={onClose} />
        </header>
        <Body after={after} onClose={onClose} onSent={onSent} fields={fields} />
        {below}
      </div>
    </Modal>
  );
}

interface BodyProps extends Pick<BugReportModalProps, 'after' | 'onClose' | 'onSent'> {
  /**
   * The form's own onSent is left out, because Body passes one that wraps the caller's.
   */
  fields: Omit<BugReportFieldsProps, 'onSent'>;
}

/** Made anew with each opening, and with it the form. */
function Body({ after, onClose, onSent, fields }: BodyProps) {
  // Null while the form shows. The answer is an object, so even one without an id counts as sent.
  const [sent, setSent] = useState<{ id?: number } | null>(null);
  if (sent) {
    return <BugReportThanks id={sent.id} after={after} onDone={onClose} onAnother={() => setSent(null)} />;
  }
  return (
    <BugReportFields
      {...fields}
      onSent={answer => {
        setSent(answer);
        onSent?.();
        tell('sd-bug-sent');
      }}
    />
  );
}
