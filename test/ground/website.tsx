// What the service's website shows of the app's own parts, under its own address.
import '../../src/styles/index.css';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Toaster, TooltipLayer } from '../../src/components/layers/index.ts';
import { trackVisit } from '../../src/features/account/website/visitTracker.ts';
import { WebBugReport } from '../../src/features/bugReport/website/WebBugReport.tsx';
import { StaffInbox } from '../../src/features/help/staff/StaffInbox.tsx';
import { startLanguage } from '../../src/i18n/index.ts';

trackVisit('visit-1');

function Website() {
  const [reports, setReports] = useState(false);
  return (
    <main>
      <button type="button" onClick={() => setReports(true)}>
        Report a bug
      </button>
      <a href="/download/windows">Get Sendaro</a>
      <WebBugReport open={reports} onClose={() => setReports(false)} signedIn={false} />
      <StaffInbox waiting={2} />
      <Toaster />
      <TooltipLayer />
    </main>
  );
}

document.documentElement.dataset.surface = 'app';
await startLanguage('en', ['site']);
createRoot(document.getElementById('root')!).render(<Website />);
