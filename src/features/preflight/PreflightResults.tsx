/*
 * Draws the card with what a check found. PreflightResults decides what is visible: the report
 * while it is open, an error even while it is closed, or nothing at all. Report then lays out the
 * judged issues, with the fails in front and the warnings, tips and summary aside, and passes a
 * chosen fix to mend. The programs editor and the test line option need an open report as well.
 */
import './preflight.css';
import { useMemo, useState } from 'react';
import type { PreflightReport } from '#shared/contract/preflight.ts';
import { Notice, Tick } from '../../components/controls/index.ts';
import { CheckSign } from '../../components/widgets/index.ts';
import { comma, t, tp } from '../../i18n/index.ts';
import { useSetting } from '../../live/index.tsx';
import { FullList } from './FullList.tsx';
import { IssueSection } from './IssueSection.tsx';
import { ProgramsEditor } from './programs/ProgramsEditor.tsx';
import { judge } from './report.ts';
import type { PreflightState } from './usePreflight.ts';
import { severityCountText } from './words.ts';

/**
 * The report can't be null here: PreflightResults draws Report only when it has one to show.
 */
type ReportProps = Pick<PreflightState, 'isRunning' | 'mend'> & { report: PreflightReport };

function Report({ report, isRunning, mend }: ReportProps) {
  // Lost when the results are closed, as Report is then removed; a new report that arrives while
  // they are open leaves it as it is.
  const [isWhole, setWhole] = useState(false);
  // Judged anew for a new report, not when the full list is toggled. The buttons for `tests` use
  // their fix without a check, so judge must put only checks with a fix there.
  const { fails, warns, tips, tests } = useMemo(() => judge(report), [report]);
  const { pass, info } = report.summary;
  // The sum over every status, for the button that opens the full list: 2 fails, 1 warning and 9
  // passes make 12.
  const all = Object.values(report.summary).reduce((sum, count) => sum + count, 0);
  // Tips and notes don't count against it. With 9 passes and 2 tips the summary says that all 9
  // checks passed; with a warning it speaks of 9 other checks.
  const isFine = fails.length + warns.length === 0;
  return (
    <div className="preflight-report" data-busy={isRunning || undefined} aria-busy={isRunning}>
      <div className="preflight-sections">
        <IssueSection title={t('Fix before going live')} issues={fails} onMend={mend} />
        <div className="preflight-aside">
          <IssueSection title={t('Worth a look')} issues={warns} onMend={mend} />
          <IssueSection title={t('Suggested')} issues={tips} onMend={mend} />
          <div className="preflight-summary">
            <CheckSign level="ok" />
            <span>
              {isFine
                ? tp(pass, 'All {count} check passed', 'All {count} checks passed')
                : tp(pass, '{count} other check passed', '{count} other checks passed')}
              {info > 0 && comma() + severityCountText('info', info)}
            </span>
            <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => setWhole(!isWhole)}>
              {isWhole
                ? t('Hide the full list')
                : tp(all, 'Show all {count} check', 'Show all {count} checks')}
            </button>
            {tests.map(({ label, fix }) => (
              <button
                key={label}
                type="button"
                className="ui-btn-secondary ui-btn-sm"
                title={label}
                onClick={() => mend(fix!)}
              >
                {fix!.label || t('Test')}
              </button>
            ))}
          </div>
        </div>
      </div>
      {/* Each report opens all groups again. */}
      {isWhole && <FullList key={report.ranAt} groups={report.groups} onMend={mend} />}
    </div>
  );
}

/** What the check found, and what mends it. Drawn only while there is something to show. */
export function PreflightResults({ check }: { check: PreflightState }) {
  const { report, isOpen, isRunning, error, mend, speaks, setSpeaks } = check;
  // Kept outside Report, so an opened editor is still open after the results were closed and
  // opened again, as long as this component stays mounted.
  const [editsPrograms, setEditsPrograms] = useState(false);
  // Includes programs that are switched off; at zero the button shows no number.
  const { length } = useSetting('preflight').requiredApps;
  // A closed report counts as none, so the parts below need to test only this one value.
  const shown = isOpen ? report : null;
  if (!shown && !error) return null;
  return (
    <section className="ui-card preflight-results" aria-label={t('Results of the pre-stream check')}>
      {shown && editsPrograms && <ProgramsEditor />}
      {error && <Notice tone="danger">{error}</Notice>}
      {shown && <Report report={shown} isRunning={isRunning} mend={mend} />}
      {shown && (
        <div className="preflight-options">
          <Tick
            label={t('Speak a test line')}
            hint={t(
              "Speaks a short test line through your TTS voice. Skipped automatically while you're live.",
            )}
            checked={speaks}
            onChange={setSpeaks}
          />
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            title={t('Games and tools that must be open (e.g. LurkBait for !fish)')}
            aria-expanded={editsPrograms}
            onClick={() => setEditsPrograms(!editsPrograms)}
          >
            {t('Programs to check')}
            {length > 0 && ` (${length})`}
          </button>
        </div>
      )}
    </section>
  );
}
