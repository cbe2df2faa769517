import type { CheckLevel } from '#shared/checkItem.ts';
import type { CheckStatus, PreflightCheck, PreflightReport } from '#shared/contract/preflight.ts';

/** A check with the group that it stands in. */
export interface Found extends PreflightCheck {
  group: string;
}
export interface Issue extends Found {
  /** What is mended with it. */
  also: readonly Found[];
}

/** What a report calls it, and what every check does. */
export const LEVELS: Record<CheckStatus, CheckLevel> = {
  fail: 'fix',
  warn: 'warn',
  tip: 'tip',
  info: 'info',
  pass: 'ok',
};

/** The worst first. */
export const SEVERITY: readonly CheckStatus[] = ['fail', 'warn', 'tip', 'info', 'pass'];
export const bySeverity = (one: { status: CheckStatus }, other: { status: CheckStatus }) =>
  SEVERITY.indexOf(one.status) - SEVERITY.indexOf(other.status);

/** A shorter ending says too little to be the same trouble. */
const TELLING = 24;
function saysTheSame(check: Found, issue: Found) {
  const [detail, known] = [check.detail.trim(), issue.detail.trim()];
  return known.length > TELLING && detail.length > known.length && detail.endsWith(known);
}

/** One line for each cause. Only what fails may hide others: behind a mere warning a failure would read as "Ready". */
function fold(checks: readonly Found[]): Issue[] {
  const failing = checks.filter(({ status }) => status === 'fail');
  const causeOf = (check: Found) =>
    check.causedBy ? failing.find(one => one.id === check.causedBy && one !== check) : undefined;
  const issues: { check: Found; also: Found[] }[] = [];
  for (const check of checks.filter(one => !causeOf(one))) {
    const same = issues.find(issue => issue.check.status === 'fail' && saysTheSame(check, issue.check));
    if (same) same.also.push(check);
    else issues.push({ check, also: [] });
  }
  for (const check of checks) {
    const cause = causeOf(check);
    if (!cause) continue;
    const issue = issues.find(one => one.check === cause || one.also.includes(cause));
    if (issue) issue.also.push(check);
    else issues.push({ check, also: [] });
  }
  return issues.map(({ check, also }) => ({ ...check, also }));
}

/** What a report comes down to. The panel and the countdown before a stream go by the same. */
export function judge({ groups }: Pick<PreflightReport, 'groups'>) {
  const checks = groups.flatMap(({ title, checks }) => checks.map(check => ({ ...check, group: title })));
  const issues = fold(checks.filter(({ status }) => status === 'fail' || status === 'warn'));
  return {
    fails: issues.filter(({ status }) => status === 'fail'),
    warns: issues.filter(({ status }) => status === 'warn'),
    tips: checks.filter(({ status }) => status === 'tip').map(check => ({ ...check, also: [] })),
    /** Fine as they are, and can be tried out. */
    tests: checks.filter(
      ({ status, fix }) =>
        (status === 'pass' || status === 'info') && fix !== null && 'always' in fix && fix.always,
    ),
  };
}
export type Verdict = ReturnType<typeof judge>;
