/*
 * Words what a filter test found, and the hint shown while auto-mod is off. The sentence names the
 * rule and the action, then adds the offense count if there is one.
 */
import type { FilterVerdict } from '#shared/contract/bot.ts';
import { t } from '../../../i18n/index.ts';
import { FILTERS } from './filters.ts';

export type Caught = Extract<FilterVerdict, { state: 'triggered' }>;

/** What a filter would do about a message. */
export function catchSentence({ rule: named, ruleKey, action, timeoutSec, offense }: Caught) {
  // A ruleKey that matches no entry in FILTERS falls back to the name that came with the verdict.
  const known = FILTERS.find(({ rule }) => rule === ruleKey);
  const rule = known ? t(known.title) : named;
  const sentences: Partial<Record<Caught['action'], string>> = {
    warn: t('Caught by {rule}: the viewer would get a warning.', { rule }),
    timeout: t('Caught by {rule}: the viewer would be timed out for {n} seconds.', { rule, n: timeoutSec }),
    ban: t('Caught by {rule}: the viewer would be banned.', { rule }),
  };
  // Actions without a sentence of their own, such as a plain delete, end up here.
  const what = sentences[action] ?? t('Caught by {rule}: the message would be removed.', { rule });
  // An offense of 0 or undefined adds nothing; 2 appends the sentence with number 2.
  return offense ? `${what} ${t('This would be their offense number {n}.', { n: offense })}` : what;
}

export const OffNote = () => (
  <p className="sd-hint">
    {t('Auto-mod is off, so nothing is removed in chat yet. Turn it on above when your filters look right.')}
  </p>
);
