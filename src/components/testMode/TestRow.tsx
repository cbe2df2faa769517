/*
 * A row of test buttons for a page, which obeys the lock of the tests. While they are locked, the
 * row either stays usable for the page's own preview or is blocked, with a line below that says
 * which. A press first waits for saved and then sends the test, and the whole row is disabled
 * meanwhile.
 */
import './testMode.css';
import { useState } from 'react';
import { t } from '../../i18n/index.ts';
import { useAppWindow } from '../../live/index.tsx';
import { previewOnlyText, testLockState, testsLockedText, useTestsLocked } from './lock.ts';
import { sendTest } from './sendTest.ts';

export interface RowTest {
  label: string;
  path: string;
  previewPath?: string;
  title?: string;
  /** Sent, but not shown with the page's settings. */
  dimmed?: boolean;
}

interface TestRowProps {
  tests: readonly RowTest[];
  /** The page draws tests that go nowhere else. */
  hasPreview?: boolean;
  /** What is sent, for the words of a failure. */
  what?: string;
}

/** Test buttons of a page. */
export function TestRow({ tests, hasPreview = false, what }: TestRowProps) {
  const { saved } = useAppWindow();
  // True means locked.
  const live = useTestsLocked();
  const [busy, setBusy] = useState(false);
  // One test without a previewPath takes the preview from the whole row, so its buttons share one
  // state and one hint.
  const allowed = hasPreview && tests.every(({ previewPath }) => previewPath);
  const state = testLockState(live, allowed);

  async function run({ path, previewPath }: RowTest) {
    setBusy(true);
    // Nothing is sent unless saved yields a true value. The path and previewPath both go along,
    // with live and allowed to choose by.
    if (await saved()) await sendTest({ path, previewPath, live, hasPreview: allowed, what });
    setBusy(false);
  }

  return (
    <div className="test-row">
      <div className="test-row-buttons">
        {tests.map(test => (
          <button
            key={test.path}
            type="button"
            className="ui-btn-secondary"
            data-dimmed={test.dimmed || undefined}
            disabled={busy || state === 'blocked'}
            title={state === 'blocked' ? testsLockedText() : test.title}
            onClick={() => run(test)}
          >
            {t(test.label)}
          </button>
        ))}
      </div>
      {state !== 'ready' && (
        <p className="sd-hint">{state === 'blocked' ? testsLockedText() : previewOnlyText()}</p>
      )}
    </div>
  );
}
