/*
 * Shows the last check's verdict and the button that runs a check. All state comes in through the
 * `check` object: VerdictPart reads the report and toggles isOpen, RunButton calls run, and the
 * bar itself answers requests to scroll. Without a report there is no verdict, and the run button
 * is spelled out in words instead of an icon.
 */
import './preflight.css';
import { ChevronDown, RefreshCw } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import { prefersReducedMotion } from '../../components/motion/index.ts';
import { formatTime, t } from '../../i18n/index.ts';
import { isRemoteMode } from '../../services/address.ts';
import { judge } from './report.ts';
import type { PreflightState } from './usePreflight.ts';
import { verdictText } from './words.ts';

function VerdictPart({ check }: { check: PreflightState }) {
  const { report, isOpen, setOpen } = check;
  // Judged again for a new report, not each time the results open or a run starts.
  const verdict = useMemo(() => report && judge(report), [report]);
  if (!report || !verdict) return null;
  const { tone, short, headline } = verdictText(verdict);
  const hasIssues = verdict.fails.length + verdict.warns.length > 0;
  const time = t(', ran at {time}', { time: formatTime(report.ranAt) });
  // The tooltip says what opening will show. Issues win over tips, so one warning and three tips
  // give "Show what to fix"; with neither, it tells the headline and the time of the run.
  const closedTitle = hasIssues
    ? t('Show what to fix')
    : verdict.tips.length > 0
      ? t('Show suggestions')
      : headline + time;
  return (
    <button
      type="button"
      className="preflight-verdict"
      title={isOpen ? t('Hide the steps') : closedTitle}
      aria-expanded={isOpen}
      onClick={() => setOpen(!isOpen)}
    >
      <b>{t('Pre-stream check')}</b> <span data-tone={tone}>{short}</span>
      <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
    </button>
  );
}

/**
 * Both forms of the button are disabled during a run, so a second click can't start another.
 */
function RunButton({ check: { report, isRunning, run } }: { check: PreflightState }) {
  if (!report) {
    return (
      <button type="button" className="ui-btn-secondary ui-btn-sm" disabled={isRunning} onClick={run}>
        {isRunning ? t('Checking…') : t('Run pre-stream check')}
      </button>
    );
  }
  return (
    <button
      type="button"
      className="ui-btn-icon"
      title={isRunning ? t('Checking…') : t('Run again')}
      aria-label={isRunning ? t('Checking…') : t('Run again')}
      disabled={isRunning}
      onClick={run}
    >
      <RefreshCw size={14} className={isRunning ? 'preflight-turning' : ''} aria-hidden="true" />
    </button>
  );
}

interface PreflightBarProps {
  check: PreflightState;
  /** At its end. */
  trailing?: ReactNode;
}

/** What the last check found, in a few words, and the way to run it again. */
export function PreflightBar({ check, trailing }: PreflightBarProps) {
  const { scrollTo, scrolled } = check;
  const bar = useRef<HTMLElement>(null);
  useEffect(() => {
    if (!scrollTo) return;
    bar.current?.scrollIntoView({
      behavior: prefersReducedMotion() ? 'instant' : 'smooth',
      block: scrollTo,
    });
    // Tells the owner that the request is served. The effect runs when scrollTo changes, so a
    // second request with the same value would go unnoticed while the first still stood.
    scrolled();
  }, [scrollTo, scrolled]);

  return (
    <section ref={bar} className="preflight-bar" aria-label={t('Pre-stream check')}>
      <VerdictPart check={check} />
      {/* It looks at the PC, where it has to be asked for. */}
      {!isRemoteMode && <RunButton check={check} />}
      {trailing && <div className="preflight-trailing">{trailing}</div>}
    </section>
  );
}
