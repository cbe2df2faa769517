/*
 * Lists the checks of a report group by group, each group under a button that folds it. FullList
 * leaves out groups without checks, and Group relies on that: it takes its own sign from the first
 * check after sorting. A row may carry a button that hands its fix to onMend.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import type { PreflightFix, PreflightGroup } from '#shared/contract/preflight.ts';
import { Collapse } from '../../components/motion/index.ts';
import { CheckRow, CheckSign } from '../../components/widgets/index.ts';
import { comma, t } from '../../i18n/index.ts';
import { useDetailText } from './IssueSection.tsx';
import { bySeverity, LEVELS } from './report.ts';
import { severityCountText } from './words.ts';

interface FullListProps {
  groups: readonly PreflightGroup[];
  /**
   * Offered for a fix on a fail, warn or tip; on a pass or info it takes a fix that has an
   * `always` key.
   */
  onMend: (fix: PreflightFix) => void;
}

/**
 * Tips and notes are left out of a group's counts, though their rows are listed.
 */
const COUNTED = ['fail', 'warn', 'pass'] as const;

function Group({
  group: { title, checks },
  onMend,
}: { group: PreflightGroup } & Omit<FullListProps, 'groups'>) {
  const [isOpen, setOpen] = useState(true);
  const detailText = useDetailText();
  // A sorted copy, so the report's own array keeps its order.
  const sorted = checks.toSorted(bySeverity);
  // An empty array adds nothing to the result, so two fails, no warnings and five passes give two
  // texts and not three.
  const counts = COUNTED.flatMap(status => {
    const { length } = checks.filter(check => check.status === status);
    return length > 0 ? severityCountText(status, length) : [];
  });
  return (
    <section className="preflight-group">
      <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <CheckSign level={LEVELS[sorted[0]!.status]} />
        <b>{t(title)}</b>
        <span className="sd-hint">{counts.join(comma())}</span>
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
      </button>
      <Collapse show={isOpen}>
        <ul className="sd-checks">
          {sorted.map(({ status, label, detail, fix }, index) => (
            <CheckRow
              key={`${label} ${index}`}
              level={LEVELS[status]}
              title={label}
              detail={detail && detailText(detail)}
            >
              {fix && (['fail', 'warn', 'tip'].includes(status) || 'always' in fix) && (
                <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => onMend(fix)}>
                  {fix.label || t('Fix')}
                </button>
              )}
            </CheckRow>
          ))}
        </ul>
      </Collapse>
    </section>
  );
}

/** Every check of a report. */
export const FullList = ({ groups, onMend }: FullListProps) => (
  <div className="preflight-groups">
    {groups.map(group => group.checks.length > 0 && <Group key={group.id} group={group} onMend={onMend} />)}
  </div>
);
