/*
 * Lets a sample message be put to the AI and shows what it would decide. The request carries the
 * settings as they stand on the page, picked out by overridesOf. An answer and a failed request
 * end up in the same state, and Verdict tells them apart by their shape.
 */
import { useState } from 'react';
import type { AiVerdict } from '#shared/contract/bot.ts';
import { Form, Notice } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import type { AutoMod } from './filters.ts';

/** What the model is asked with: as the page shows it, saved or not. */
export const overridesOf = ({ strictness, categories, customInstructions, model }: AutoMod['ai']) => ({
  strictness,
  categories,
  customInstructions,
  model,
});

/**
 * Shows one of three outcomes: the request failed, the message passes, or it would be flagged.
 */
function Verdict({ verdict }: { verdict: AiVerdict | { error: string } }) {
  // Must come first: an error object has no `flagged`, so it would otherwise be shown as a message
  // that passes.
  if ('error' in verdict) return <Notice tone="attention">{t('Error: {error}', verdict)}</Notice>;
  if (!verdict.flagged) {
    return (
      <Notice tone="success" icon={null}>
        {t('✓ Clean: the AI would let this through.')}
      </Notice>
    );
  }
  // The reason can be empty, in which case a general word takes its place after the category.
  const { category, reason } = verdict;
  return (
    <Notice tone="danger" icon={null} role="status">
      {t('⚠ Would flag: {category}: {reason}', { category, reason: reason || t('violation') })}
    </Notice>
  );
}

export function AiTest({ ai, hasKey }: { ai: AutoMod['ai']; hasKey: boolean }) {
  const [text, setText] = useState('');
  const [isTesting, setTesting] = useState(false);
  const [verdict, setVerdict] = useState<AiVerdict | { error: string } | null>(null);
  // Needs some text besides spaces, a saved key and no test under way, so a second one can't start
  // before the first has answered.
  const canTest = text.trim() !== '' && hasKey && !isTesting;

  async function test() {
    // Takes the old verdict away at once, so it isn't read as the answer to the new text.
    setVerdict(null);
    setTesting(true);
    // A failure becomes an `{ error }` object instead of being thrown. That way the lines below
    // still run and the button doesn't stay stuck on "Testing…".
    const answer = await apiRequest('POST /api/automod/ai-test', {
      body: { text, overrides: overridesOf(ai) },
    }).catch((error: Error) => ({ error: error.message }));
    setTesting(false);
    setVerdict(answer);
  }

  // The button's title explains why it is disabled only when the key is missing.
  return (
    <Form className="sd-well sd-stack" onSubmit={() => canTest && test()}>
      <h3>{t('Test the AI')}</h3>
      <p className="sd-hint">{t('Checks a sample message with the settings above. Nobody is moderated.')}</p>
      <div className="sd-line">
        <input
          className="ui-input"
          autoComplete="off"
          aria-label={t('Sample message')}
          placeholder={t('Type a sample message…')}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <button
          type="submit"
          className="ui-btn-secondary"
          disabled={!canTest}
          title={hasKey ? undefined : t('Save an API key first')}
        >
          {isTesting ? t('Testing…') : t('Test')}
        </button>
      </div>
      {verdict && <Verdict verdict={verdict} />}
    </Form>
  );
}
