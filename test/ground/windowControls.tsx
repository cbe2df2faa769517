// Controls of the main window that other pages mount, all on one sheet.
import '../../src/styles/index.css';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { ConfirmDialog, Toaster, TooltipLayer } from '../../src/components/layers/index.ts';
import { useOnboardingChecklist, useReadAloudPrompt } from '../../src/components/onboarding/index.ts';
import { TEST_EVENTS, TestBar } from '../../src/components/testMode/index.ts';
import {
  AccountButton,
  CloudAccountCard,
  ProblemsPopover,
  SetupChecklistPopover,
} from '../../src/components/topbar/index.ts';
import VrDashboardPanel from '../../src/features/chatWindows/VrDashboardPanel.tsx';
import { startLanguage } from '../../src/i18n/index.ts';
import { PageProvider, useFrame, useLive } from '../../src/live/index.tsx';
import { usePanel } from '../../src/live/panel.ts';
import { createWindow } from '../../src/live/window.ts';
import { apiRequest } from '../../src/services/api.ts';
import './controls/sheet.css';

/**
 * The window holds this very array, so it must only be added to; assigning a new one would leave
 * tests reading the old.
 */
const events: string[] = [];
/**
 * Drops the new length that push returns, so the function fits handlers that return nothing.
 */
const note = (text: string) => void events.push(text);
Object.assign(window, { events });
declare global {
  interface Window {
    events: string[];
  }
}
// Some controls ask for things by an event on the window instead of a callback; noting those too
// puts both kinds in one ordered list.
window.addEventListener('sendaro:open-account', () => note('account'));
window.addEventListener('sendaro:run-preflight', () => note('preflight'));

/**
 * The key comes back in the note, so fixing the problem "two" records "fix two".
 */
const problem = (key: string, title: string) => ({
  key,
  title,
  detail: "Song requests are on, but Spotify isn't connected, so !play does nothing.",
  onFix: () => note(`fix ${key}`),
});

/**
 * Shows the popover once with a single problem and once with two, and the account button both with
 * an address and with only a fallback name. The checklist takes its settings from the live page,
 * while the other facts are fixed as not yet done.
 */
function Bar() {
  const checklist = useOnboardingChecklist({
    loaded: useLive('loaded'),
    settings: useLive('settings'),
    platformReady: false,
    onlyTypoed: false,
    hasChat: false,
    spotifyConnected: false,
    appName: 'OBS',
    // Reports one chat overlay, open in OBS and not in the app.
    loadOverlays: async () => [{ kind: 'chat', obs: true, inApp: false }],
  });
  return (
    <div style={{ display: 'flex', gap: 8 }}>
      <ProblemsPopover problems={[problem('one', "Spotify isn't connected")]} />
      <ProblemsPopover problems={[problem('one', 'First'), problem('two', 'Second')]} />
      <SetupChecklistPopover
        checklist={checklist}
        onResume={() => note('resume')}
        onOpenTab={tab => note(`tab ${tab}`)}
      />
      <AccountButton email="a.b-c@example.com" shownEmail="a•••@example.com" />
      <AccountButton fallbackName="☆☆" />
    </div>
  );
}

function ReadAloud() {
  const [visiting, setVisiting] = useState(false);
  const { isOpen, close } = useReadAloudPrompt(visiting);
  // A live state of null means that it is not known yet, which differs from being offline. The
  // button stays disabled until this and the settings are there.
  const [loaded, isLiveKnown] = [useLive('loaded'), useLive('liveState') !== null];
  return (
    <p>
      {/* By then it opens at once, or never. */}
      <button type="button" disabled={!loaded || !isLiveKnown} onClick={() => setVisiting(!visiting)}>
        {visiting ? 'Leave read-aloud' : 'Visit read-aloud'}
      </button>
      {isOpen && (
        <button type="button" onClick={close}>
          Close its setup
        </button>
      )}
    </p>
  );
}

/**
 * The first attempt to sign out reports failure and the next one success, so both outcomes can be
 * seen. The card moves on to the form only when it calls onSignedOut.
 */
function Account() {
  const [cloudSignedIn, setSignedIn] = useState(true);
  const [tries, setTries] = useState(0);
  return (
    <CloudAccountCard
      account={{ cloudSignedIn, cloudEmail: 'ann@example.com' }}
      signOut={async () => {
        setTries(tries + 1);
        // Still the count from the render, before the increment above: 0 gives false at the first
        // attempt, 1 gives true at the second.
        return tries > 0;
      }}
      onSignedOut={() => setSignedIn(false)}
      form={<p>Sign in here</p>}
    />
  );
}

function Goals() {
  // The list is requested once and then kept current by frames. An updated goal is taken out and
  // appended, so it moves to the end: a, b with a new a becomes b, a.
  const { value, error } = usePanel(() => apiRequest('GET /api/goals').then(({ items }) => items), {
    goalUpdate: (goals, { goal }) => [...goals.filter(({ id }) => id !== goal.id), goal],
  });
  // Shows in the title which goal the latest frame was about, independently of the list.
  useFrame('goalUpdate', ({ goal }) => {
    document.title = goal.id;
  });
  // Only a missing value reads "nothing yet"; an empty list joins to an empty text. An error is
  // added behind whatever is shown and does not replace it.
  const shown = value?.map(({ id, current }) => `${id} ${current}`).join(', ') ?? 'nothing yet';
  return <output aria-label="Goals">{error ? `${shown} (${error.message})` : shown}</output>;
}

document.documentElement.dataset.surface = 'app';
// The language comes from the address, and without that parameter null is passed on.
await startLanguage(new URLSearchParams(location.search).get('language'), []);
createRoot(document.getElementById('root')!).render(
  <PageProvider page={createWindow()}>
    <main className="sheet">
      <Bar />
      <ReadAloud />
      <Account />
      <TestBar tests={TEST_EVENTS} what="a test" />
      <VrDashboardPanel />
      <Goals />
    </main>
    <ConfirmDialog />
    <Toaster />
    <TooltipLayer />
  </PageProvider>,
);
