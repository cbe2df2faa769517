/*
 * Draws one titled section of issues with their count, details and fix buttons. An issue's label
 * and group form the title of its row, and its `also` entries name the other checks that the same
 * fix settles. The first issue sets the status of the whole section, so the issues passed in
 * should share one.
 */
import type { PreflightFix } from '#shared/contract/preflight.ts';
import { CheckRow } from '../../components/widgets/index.ts';
import { comma, t } from '../../i18n/index.ts';
import { useMask } from '../streamerMode/index.ts';
import { type Issue, LEVELS } from './report.ts';

/** As the start of a sentence. Folders and errors of this PC may name the streamer. */
export function useDetailText() {
  const mask = useMask('path');
  // Only the first character changes: "port is taken" becomes "Port is taken". The mask comes last
  // and gets the finished text.
  return (text: string) => mask(text.charAt(0).toUpperCase() + text.slice(1));
}

interface IssueSectionProps {
  title: string;
  issues: readonly Issue[];
  onMend: (fix: PreflightFix) => void;
}

/** What is to mend or to look at, each with the button that does it. */
export function IssueSection({ title, issues, onMend }: IssueSectionProps) {
  const detailText = useDetailText();
  // An empty list draws nothing, heading included, so callers can pass one without a check of
  // their own.
  const [first] = issues;
  if (!first) return null;
  // Each entry reads as "label (group)". The group is translated, while the label is used as it
  // came.
  const names = ({ also }: Issue) => also.map(({ label, group }) => `${label} (${t(group)})`).join(comma());
  return (
    <section className="preflight-section" data-status={first.status}>
      <h3>
        {title} <span>{issues.length}</span>
      </h3>
      <ul className="sd-checks">
        {issues.map((issue, index) => (
          <CheckRow
            key={`${issue.group} ${issue.label} ${index}`}
            level={LEVELS[issue.status]}
            title={
              <span className="preflight-label">
                <bdi>{issue.label}</bdi> <span>{t(issue.group)}</span>
              </span>
            }
            detail={
              (issue.detail || issue.also.length > 0) && (
                <>
                  {issue.detail && <p>{detailText(issue.detail)}</p>}
                  {issue.also.length > 0 && <p>{t('Also fixes: {list}', { list: names(issue) })}</p>}
                </>
              )
            }
          >
            {issue.fix && (
              <button
                type="button"
                className={`${issue.status === 'fail' ? 'ui-btn' : 'ui-btn-secondary'} ui-btn-sm`}
                onClick={() => onMend(issue.fix!)}
              >
                {issue.fix.label || t('Fix')}
              </button>
            )}
          </CheckRow>
        ))}
      </ul>
    </section>
  );
}
