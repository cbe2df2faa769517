/*
 * Checks how judge folds related checks into one line for each cause. The helpers build bare
 * checks, put them in a single group and reduce the outcome to labels: failures first, then
 * warnings.
 */
import { expect, test } from 'vitest';
import type { CheckStatus, PreflightCheck } from '#shared/contract/preflight.ts';
import { judge } from './report.ts';

const check = (status: CheckStatus, label: string, more: Partial<PreflightCheck> = {}): PreflightCheck => ({
  status,
  label,
  detail: '',
  fix: null,
  ...more,
});
/** Each as "label + what is mended with it". */
function judged(...checks: PreflightCheck[]) {
  const { fails, warns } = judge({ groups: [{ id: 'g', title: 'Group', checks }] });
  return [fails, warns].map(issues =>
    issues.map(({ label, also }) => [label, ...also.map(one => one.label)].join(' + ')),
  );
}

test('shows each cause once, and hides no failure behind a warning', () => {
  const closed = check('fail', 'closed', { id: 'obs' });
  const off = check('warn', 'off', { id: 'obslink' });
  const silent = (causedBy: string) => check('fail', 'silent', { causedBy });
  expect(judged(silent('obs'), closed, check('warn', 'muted', { causedBy: 'obs' }))).toEqual([
    ['closed + silent + muted'],
    [],
  ]);
  // A cause that only warns takes nothing in, so the failure keeps its own line.
  expect(judged(off, silent('obslink'))).toEqual([['silent'], ['off']]);
  // A cause that is not in the report, or that is the check itself, counts as none.
  expect(judged(silent('nobody'), check('fail', 'itself', { id: 'a', causedBy: 'a' }))).toEqual([
    ['silent', 'itself'],
    [],
  ]);

  // At 38 characters this is longer than the 24 that matching by ending asks for.
  const reason = 'Speaker.bot is turned off. Turn it on.';
  const speech = (status: CheckStatus) => check(status, 'speech', { detail: reason });
  const step = check('fail', 'action', { detail: `Speak step: ${reason}` });
  expect(judged(speech('fail'), step)).toEqual([['speech + action'], []]);
  expect(judged(speech('warn'), step)).toEqual([['action'], ['speech']]);
  // What is mended with another one may itself be a cause.
  const chained = check('fail', 'action', { ...step, id: 'b' });
  // "last" names "b", which is itself folded into "speech", so it lands there too.
  expect(judged(speech('fail'), chained, check('warn', 'last', { causedBy: 'b' }))).toEqual([
    ['speech + action + last'],
    [],
  ]);
});
