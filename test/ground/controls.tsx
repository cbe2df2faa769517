// Every control of the kit in every state, for whoever judges its looks and for the tests that drive it.
import { createRoot } from 'react-dom/client';
import { ConfirmDialog, keepFocus, Toaster, TooltipLayer } from '../../src/components/layers/index.ts';
import { startLanguage } from '../../src/i18n/index.ts';
import '../../src/styles/index.css';
import { Notes, Settings } from './controls/Cards.tsx';
import { Layers } from './controls/Layers.tsx';
import { Probes } from './controls/Probes.tsx';
import { States } from './controls/States.tsx';
import './controls/sheet.css';
import { SomeSwatches, Widgets } from './controls/Widgets.tsx';

document.documentElement.dataset.surface = 'app';
keepFocus();
// Has to finish before the render below, because the sections call t while they draw and would
// otherwise do so before the language has started.
await startLanguage(new URLSearchParams(location.search).get('language'), []);

// Layers calls askConfirm and toast but renders nothing for them, so their hosts stand here, once,
// beside the sheet. SomeSwatches wraps States alone; the other sections stand outside it.
createRoot(document.getElementById('root')!).render(
  <>
    <main className="sheet">
      <h1>Every control in every state</h1>
      <SomeSwatches>
        <States />
      </SomeSwatches>
      <Settings />
      <Notes />
      <Widgets />
      <Layers />
      <Probes />
    </main>
    <ConfirmDialog />
    <Toaster />
    <TooltipLayer />
  </>,
);
