import './testMode.css';
import { ChevronUp } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { useAppWindow } from '../../live/index.tsx';
import { sayAgain } from '../../services/say.ts';
import { InfoTip } from '../controls/index.ts';
import { PopButton } from '../layers/index.ts';
import { hasPreview, previewOnlyText, testLockState, testsLockedText, useTestsLocked } from './lock.ts';
import { sendTest } from './sendTest.ts';

/** More of them stand in a menu. */
const MOST_BUTTONS = 3;

/** What a page can try out. It stays in reach, however far down the edited setting is. */
export const TryBar = ({ children }: { children: ReactNode }) => <div className="try-bar">{children}</div>;

/** Says where tests go while they are locked. */
export const LockTip = () => useTestsLocked() && <InfoTip text={previewOnlyText()} />;

/** Holds more tests than the bar has room for; the first child is their grid. */
export const TryMenu = ({ children }: { children: ReactNode }) => (
  <PopButton
    className="ui-btn"
    label={t('Try it')}
    face={
      <>
        {t('Try it')}
        <ChevronUp size={14} aria-hidden="true" />
      </>
    }
    panelClass="try-menu"
    side="top"
  >
    {() => children}
  </PopButton>
);

export interface PageTest {
  label: string;
  path: string;
  previewPath: string;
  title?: string;
  /** Sent, but not shown with the page's settings. */
  dimmed?: boolean;
}

interface TestBarProps {
  tests: readonly PageTest[];
  /** What is sent, for the words of a failure. */
  what: string;
  /** Stands below the tests in their menu. */
  note?: ReactNode;
}

/** The test buttons of a page whose preview draws tests that go nowhere else. */
export function TestBar({ tests, what, note }: TestBarProps) {
  const { saved } = useAppWindow();
  const live = useTestsLocked();
  const [busy, setBusy] = useState(false);
  const isBlocked = testLockState(live, hasPreview()) === 'blocked';

  async function run({ path, previewPath }: PageTest) {
    setBusy(true);
    const call = { path, previewPath, live, hasPreview: hasPreview(), what };
    if ((await saved()) && (await sendTest(call))) sayAgain(t('Sent'));
    setBusy(false);
  }

  const buttons = tests.map(test => (
    <button
      key={test.path}
      type="button"
      className="ui-btn-secondary"
      data-dimmed={test.dimmed || undefined}
      disabled={busy || isBlocked}
      title={isBlocked ? testsLockedText() : test.title}
      onClick={() => run(test)}
    >
      {t(test.label)}
    </button>
  ));
  return (
    <TryBar>
      {tests.length > MOST_BUTTONS ? (
        <TryMenu>
          <div>{buttons}</div>
          {note}
        </TryMenu>
      ) : (
        buttons
      )}
      <LockTip />
    </TryBar>
  );
}
