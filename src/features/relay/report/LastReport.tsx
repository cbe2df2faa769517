/*
 * Shows the card of one report, with a button under it that opens a dialog over the same page. The
 * open state lives here, and the dialog and its close button share one handler, so both ways out
 * reset it.
 */
import '../destinations/destinations.css';
import { useId, useState } from 'react';
import { CloseButton, Modal } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { ReportCard } from './ReportCard.tsx';
import { ReportHistory } from './ReportHistory.tsx';
import type { Report } from './report.ts';

/** How the last stream went, and the way to those before it. Nothing before the first. */
export function LastReport({ report }: { report: Report | null | undefined }) {
  const [isOpen, setOpen] = useState(false);
  const heading = useId();
  // This return has to stay below the hooks: React needs the same hooks on each render, and the
  // report may be null first and arrive later.
  if (!report) return null;
  const close = () => setOpen(false);
  return (
    <>
      <ReportCard report={report} />
      <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => setOpen(true)}>
        {t('All your streams')}
      </button>
      <Modal open={isOpen} onClose={close} labelledBy={heading} width={760}>
        <header className="relay-dialog-head">
          <h2 id={heading}>{t('Your streams')}</h2>
          <CloseButton onClose={close} />
        </header>
        <ReportHistory />
      </Modal>
    </>
  );
}
