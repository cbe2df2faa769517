/*
 * Shows how far the setup has come, as a top bar button with one small bar per core step, and
 * lists the steps in its panel. Core steps all lead back to the first setup through onResume.
 * Optional steps open their own tab or run the check, and can be set aside and brought back. The
 * checklist object holds the state and the functions that change it; nothing is stored here.
 */
import { Check, ChevronRight, ListChecks } from 'lucide-react';
import { t } from '../../i18n/index.ts';
import { tell } from '../../services/pageEvents.ts';
import type { OnboardingChecklist } from '../onboarding/index.ts';
import { BarLabel, BarPopover } from './BarPopover.tsx';

/** The home page, which runs the check, listens by then. */
const HOME_DRAWN_MS = 350;

interface SetupChecklistPopoverProps {
  checklist: OnboardingChecklist;
  /** Reopens the first setup. */
  onResume: () => void;
  onOpenTab: (tab: string) => void;
}

/**
 * What both halves of the panel get: the popover's own props, plus the function that closes it.
 */
type PanelProps = SetupChecklistPopoverProps & { close: () => void };

/**
 * Numbers the steps from 1 and swaps the number for a check mark once done. A finished step is
 * disabled; any other opens the same setup, as onResume isn't told which step was clicked.
 */
function CoreSteps({ checklist: { core }, close, onResume }: PanelProps) {
  return (
    <ol className="bar-steps">
      {core.map(({ key, label, done }, index) => (
        <li key={key}>
          <button
            type="button"
            disabled={done}
            onClick={() => {
              // Closes the panel before the setup opens, so the two don't lie on top of each
              // other.
              close();
              onResume();
            }}
          >
            <span className="setup-number" data-done={done || undefined}>
              {done ? <Check size={13} aria-hidden="true" /> : index + 1}
            </span>
            <span>{label}</span>
            {done ? (
              <span className="sd-hint">{t('Done')}</span>
            ) : (
              <ChevronRight size={15} aria-hidden="true" />
            )}
          </button>
        </li>
      ))}
    </ol>
  );
}

/**
 * Sorts the optional steps into three blocks: still open, done, and skipped. "Not now" and "Bring
 * back" move a step between the first and the last and leave the panel open.
 */
function OptionalSteps({ checklist, close, onOpenTab }: PanelProps) {
  const { optional, wave, unwave, showStage, skip } = checklist;
  // Sends the streamer to the home tab and then asks it for the check by a page event. The order
  // matters: an event told before the home page listens would reach nobody, hence the pause.
  function runPreflight() {
    if (showStage) skip();
    onOpenTab('home');
    setTimeout(() => tell('sendaro:run-preflight'), HOME_DRAWN_MS);
  }
  // Neither done nor set aside. The "Optional" heading depends on this list and the done one, so
  // it goes when only skipped steps remain.
  const open = optional.filter(({ done, waved }) => !done && !waved);
  const done = optional.filter(step => step.done);
  const waved = optional.filter(step => step.waved);
  return (
    <>
      {open.length + done.length > 0 && <h3 className="setup-heading">{t('Optional')}</h3>}
      {open.map(({ key, label, line, tab }) => (
        <div key={key} className="setup-optional">
          <b>{t(label)}</b>
          <p className="sd-hint">{t(line)}</p>
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            onClick={() => {
              close();
              // A step without a tab is taken to be the check, so any new optional step that isn't
              // the check needs a tab.
              if (tab) onOpenTab(tab);
              else runPreflight();
            }}
          >
            {tab ? t('Set up') : t('Run')}
          </button>
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            title={t('Take this off the list. It stays under Skipped, where you can bring it back.')}
            onClick={() => wave(key)}
          >
            {t('Not now')}
          </button>
        </div>
      ))}
      {done.map(({ key, label }) => (
        <div key={key} className="bar-line">
          <Check size={14} className="setup-check" aria-hidden="true" />
          <span>{t(label)}</span>
          <span className="sd-hint">{t('Done')}</span>
        </div>
      ))}
      {waved.length > 0 && <h3 className="setup-heading">{t('Skipped [steps]')}</h3>}
      {waved.map(({ key, label }) => (
        <div key={key} className="bar-line">
          <span>{t(label)}</span>
          <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => unwave(key)}>
            {t('Bring back')}
          </button>
        </div>
      ))}
    </>
  );
}

/** What is left until chat is on stream, and what else would be good to have. */
export function SetupChecklistPopover(props: SetupChecklistPopoverProps) {
  const { checklist, onResume } = props;
  const { core, coreLeft, pillVisible } = checklist;
  // The checklist decides whether the button shows at all; finished core steps alone don't hide it
  // here, they only change its look and words.
  if (!pillVisible) return null;
  // Derived from what is left: with 4 core steps and 1 left, the button reads "Setup, 3 of 4".
  const counts = { done: core.length - coreLeft, total: core.length };
  return (
    <BarPopover
      label={t('Setup')}
      className={coreLeft > 0 ? 'ui-topbtn bar-outline' : 'ui-topbtn'}
      title={t('What is left to set up')}
      face={
        <>
          <ListChecks size={14} aria-hidden="true" />
          <span className="bar-spare">
            {coreLeft > 0 ? (
              <BarLabel
                long={t('Setup, {done} of {total}', counts)}
                short={t('Setup {done}/{total}', counts)}
              />
            ) : (
              t('Setup')
            )}
          </span>
          <span className="setup-bars" aria-hidden="true">
            {core.map(({ key, done }) => (
              <i key={key} data-done={done || undefined} />
            ))}
          </span>
        </>
      }
    >
      {close => (
        <div className="setup-panel">
          <h2>{coreLeft > 0 ? t('To get your chat on stream') : t('Your chat is on stream.')}</h2>
          <CoreSteps {...props} close={close} />
          <OptionalSteps {...props} close={close} />
          <button
            type="button"
            className={coreLeft > 0 ? 'ui-btn' : 'ui-btn-secondary'}
            onClick={() => {
              // The main button does the same as an unfinished core step; only its label and
              // weight depend on coreLeft.
              close();
              onResume();
            }}
          >
            {coreLeft > 0 ? t('Finish setup') : t('Open setup')}
          </button>
        </div>
      )}
    </BarPopover>
  );
}
