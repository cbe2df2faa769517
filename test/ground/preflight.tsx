// The pre-stream check as a page holds it.
import '../../src/styles/index.css';
import { createRoot } from 'react-dom/client';
import { Toaster, TooltipLayer } from '../../src/components/layers/index.ts';
import { PreflightBar, PreflightResults, usePreflight } from '../../src/features/preflight/index.ts';
import { startLanguage } from '../../src/i18n/index.ts';
import { PageProvider } from '../../src/live/index.tsx';
import { createWindow } from '../../src/live/window.ts';
import './controls/sheet.css';

/**
 * The hook is called once and its result goes to both parts, so the results belong to the run that
 * the bar controls. Calling it in each part would give them separate states.
 */
function Check() {
  const check = usePreflight();
  return (
    <>
      <section className="ui-card">
        <PreflightBar check={check} trailing={<span className="sd-hint">Trailing</span>} />
      </section>
      <PreflightResults check={check} />
    </>
  );
}

document.documentElement.dataset.surface = 'app';
// Rendering waits for the language, so the first drawing already has its texts.
await startLanguage('en', []);
createRoot(document.getElementById('root')!).render(
  <PageProvider page={createWindow()}>
    <main className="sheet">
      <Check />
    </main>
    <Toaster />
    <TooltipLayer />
  </PageProvider>,
);
