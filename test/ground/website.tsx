// What the service's website shows of the app's own parts, under its own address.
import '../../src/styles/index.css';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Toaster, TooltipLayer } from '../../src/components/layers/index.ts';
import { startLanguage } from '../../src/i18n/index.ts';
import { WebBugReport } from '../../src/website/bugReport/WebBugReport.tsx';
import { StaffInbox } from '../../src/website/staff/StaffInbox.tsx';
import { trackVisit } from '../../src/website/visitTracker.ts';

// Runs before the language loads and before anything is drawn, so the visit does not depend on the
// page rendering.
trackVisit('visit-1');

/**
 * Whether the bug report is open is held here: the button opens it, and it closes only through its
 * own onClose.
 */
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
// Unlike the other pages here, this one asks for the "site" texts as well.
await startLanguage('en', ['site']);
createRoot(document.getElementById('root')!).render(<Website />);
