/*
 * Puts the outcome of a check into words: a count for each severity, and a verdict with a tone, a
 * short form and a headline.
 */
import type { CheckStatus } from '#shared/contract/preflight.ts';
import { t, tp } from '../../i18n/index.ts';
import type { Verdict } from './report.ts';

/**
 * Tips and infos share the last wording, so 3 of either read as "3 notes".
 */
export function severityCountText(status: CheckStatus, count: number) {
  if (status === 'fail') return tp(count, '{count} problem', '{count} problems');
  if (status === 'warn') return tp(count, '{count} warning', '{count} warnings');
  if (status === 'pass') return tp(count, '{count} passed', '{count} passed');
  return tp(count, '{count} note', '{count} notes');
}

/** What a report says in one line, and in a few words. */
export function verdictText({ fails, warns }: Pick<Verdict, 'fails' | 'warns'>) {
  // Failures outrank warnings: with 1 failure and 3 warnings the verdict speaks of 1 thing to fix
  // and leaves the warnings out.
  if (fails.length > 0) {
    return {
      tone: 'danger',
      short: tp(fails.length, '{count} thing to fix', '{count} things to fix'),
      headline: tp(
        fails.length,
        '{count} thing to fix before going live',
        '{count} things to fix before going live',
      ),
    } as const;
  }
  // Warnings alone do not stand in the way, so the headline still begins with "Ready".
  if (warns.length > 0) {
    return {
      tone: 'warning',
      short: tp(warns.length, '{count} thing worth a look', '{count} things worth a look'),
      headline: tp(
        warns.length,
        'Ready, with {count} thing worth a look',
        'Ready, with {count} things worth a look',
      ),
    } as const;
  }
  return {
    tone: 'success',
    short: t('Everything checks out.'),
    headline: t("Everything checks out. You're good to go live"),
  } as const;
}
