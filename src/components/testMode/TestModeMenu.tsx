/*
 * The menu that stands in the top bar while tests are unlocked. It starts and pauses the auto-sim,
 * lists the tests by platform, holds the form for a custom line and, at its foot, clears the
 * overlay or locks the tests again. Its state comes from TestMode, so closing the menu loses
 * neither the draft nor the auto-sim. Test buttons and the clear button share run, which sends and
 * then confirms.
 */
import './testMode.css';
import { ChevronDown, Eraser, FlaskConical, Lock, Pause, Play } from 'lucide-react';
import { platformLabel } from '#shared/platforms/list.ts';
import { t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { openTab } from '../../services/pageEvents.ts';
import { sayAgain } from '../../services/say.ts';
import { PlatformIcon, StatusPill } from '../controls/index.ts';
import { BarPopover } from '../topbar/BarPopover.tsx';
import { CustomMessage, type CustomMessageProps } from './CustomMessage.tsx';
import { sendTest } from './sendTest.ts';
import { type MenuTest, TEST_GROUPS } from './tests.ts';

/**
 * Takes the draft and its setter along from CustomMessageProps, only to hand them on to the form.
 */
interface TestModeMenuProps extends CustomMessageProps {
  autoSim: boolean;
  setAutoSim: (on: boolean) => void;
  onLock: () => void;
}

/**
 * Passes live as false, since TestMode draws this menu only while productionMode is off. Without a
 * what, as when the overlay is cleared, the words fall back to 'the test event'. The confirmation
 * appears only if sendTest reports success.
 */
async function run({ path, what }: Pick<MenuTest, 'path' | 'what'>) {
  if (await sendTest({ path, live: false, what: what ? t(what) : t('the test event') })) sayAgain(t('Sent'));
}

/**
 * One button with two uses. If the test needs a setting that is off, the button shows the hint of
 * that need and leads to the tab named in it; otherwise it sends the test.
 */
function TestButton({ test, close }: { test: MenuTest; close: () => void }) {
  const { label, hint, needs } = test;
  // Follows the live settings, so the button changes by itself once the setting is turned on. A
  // test without needs is never missing anything.
  const isMissing = useLive('settings', settings => needs !== undefined && !needs.isOn(settings));
  function press() {
    // The check of needs comes first for the compiler's sake as well: below this line it is known
    // to be there.
    if (!needs || !isMissing) return run(test);
    // The menu closes before the tab opens, so it doesn't cover the page that the user is led to.
    close();
    openTab(needs.tab);
  }
  return (
    <button type="button" className="test-button" onClick={press}>
      <span>{t(label)}</span>
      <span className="sd-hint">{t(needs && isMissing ? needs.hint : hint)}</span>
    </button>
  );
}

/** Everything that sends made-up chat and events. */
export function TestModeMenu({ autoSim, setAutoSim, onLock, ...custom }: TestModeMenuProps) {
  // What is left in custom after the named props is the draft and setDraft. The popover passes
  // close to its content, which lets the buttons inside shut it.
  return (
    <BarPopover
      label={t('Test mode')}
      className="ui-topbtn bar-warning"
      width={640}
      title={t(
        'Tests are unlocked: send test chat, alerts and events. This does NOT mean you are on air. Lock tests from this menu before you stream.',
      )}
      face={
        <>
          <FlaskConical size={14} aria-hidden="true" />
          <span>{t('Test mode')}</span>
          <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
        </>
      }
    >
      {close => (
        <div className="test-menu">
          <div className="test-line">
            <button
              type="button"
              className="ui-btn-secondary"
              aria-pressed={autoSim}
              onClick={() => setAutoSim(!autoSim)}
            >
              {autoSim ? <Pause size={14} aria-hidden="true" /> : <Play size={14} aria-hidden="true" />}
              {autoSim ? t('Pause auto-sim') : t('Start auto-sim')}
            </button>
            {autoSim && <StatusPill tone="success">{t('Running')}</StatusPill>}
            <span className="sd-hint">{t('Sends random test chat and alerts every few seconds')}</span>
          </div>

          <div className="test-groups">
            {TEST_GROUPS.map(({ platform, tests }) => (
              <section key={platform ?? ''}>
                <h3 className="test-heading">
                  {platform ? (
                    <PlatformIcon platform={platform} size={14} isNamed />
                  ) : (
                    <span className="sd-dot test-dot" data-tone="accent" />
                  )}
                  {platform ? platformLabel(platform) : t('General')}
                </h3>
                <div className="test-buttons">
                  {tests.map(test => (
                    <TestButton key={test.path} test={test} close={close} />
                  ))}
                </div>
              </section>
            ))}
          </div>

          <CustomMessage {...custom} />

          <div className="test-foot">
            <div className="test-line">
              <button
                type="button"
                className="ui-btn-danger"
                title={t('Wipe chat + alerts from the overlay')}
                onClick={() => run({ path: '/api/chat/clear' })}
              >
                <Eraser size={14} aria-hidden="true" />
                {t('Clear overlay')}
              </button>
              <span className="sd-hint">{t('Removes every chat message and alert on the overlay now.')}</span>
            </div>
            <div className="test-line">
              <button
                type="button"
                className="ui-btn"
                onClick={() => {
                  // Closed before locking: onLock changes productionMode, whereupon TestMode puts
                  // its own button in the place of this menu and moves the focus there.
                  close();
                  onLock();
                }}
              >
                <Lock size={14} aria-hidden="true" />
                {t('Lock tests')}
              </button>
              <span className="sd-hint">
                {t('Do this before you stream, so nothing fake can reach your viewers.')}
              </span>
            </div>
          </div>
        </div>
      )}
    </BarPopover>
  );
}
