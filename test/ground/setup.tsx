/*
 * Runs the onboarding checklist on facts that a test can change, and publishes its latest result
 * on the window. The same component wraps a part that can be made to fail in a SafeArea.
 */
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import type { OverlayClient } from '#shared/contract/preflight.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { useOnboardingChecklist } from '../../src/components/onboarding/useOnboardingChecklist.ts';
import { SafeArea } from '../../src/components/topbar/SafeArea.tsx';

const START = {
  loaded: true,
  platformReady: false,
  onlyTypoed: false,
  hasChat: false,
  spotifyConnected: false,
  appName: 'OBS',
  settings: DEFAULTS.settings,
};
type Checklist = ReturnType<typeof useOnboardingChecklist>;

declare global {
  interface Window {
    overlays: OverlayClient[] | null;
    checklist: Checklist;
    know(part: Partial<typeof START>): void;
    /** The sample part fails whenever it is drawn. */
    broken: boolean;
  }
}
window.overlays = [];
window.broken = false;

/**
 * The flag is read while drawing, so changing it shows only at the next render, for instance after
 * a call of know.
 */
function Fragile() {
  if (window.broken) throw new Error('broken');
  return <p>whole</p>;
}

function Setup() {
  const [facts, setFacts] = useState(START);
  // Renewed on each render, so successive calls add up.
  window.know = part => setFacts({ ...facts, ...part });
  // The overlays are read when the checklist asks for them, so a test may replace the list, or set
  // null, at any time.
  window.checklist = useOnboardingChecklist({ ...facts, loadOverlays: async () => window.overlays });
  return (
    <SafeArea name="sample" resetKey={facts.hasChat}>
      <Fragile />
    </SafeArea>
  );
}

createRoot(document.getElementById('root')!).render(<Setup />);
