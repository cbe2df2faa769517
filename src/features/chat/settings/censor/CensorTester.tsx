/*
 * Runs a sample sentence through the censor rules being edited and shows the outcome twice: as
 * plain text, and with the replaced parts marked. The sample lives only in this component's state.
 * The compiled censor cuts it into segments, and both views are drawn from those same segments, so
 * they can't disagree.
 */
import { useMemo, useState } from 'react';
import { compileCensor } from '#shared/censor/index.ts';
import { verbatim } from '#shared/msg.ts';
import type { Censor } from '#shared/settings/censor.ts';
import { t, viewersLanguage } from '../../../../i18n/index.ts';

/** Shows what the censor makes of a sentence, also while it is switched off. */
export function CensorTester({ censor }: { censor: Censor }) {
  const [text, setText] = useState(verbatim('This fucking chat is wild, bitch!'));
  // Compiling is kept apart from segmenting, so a keystroke in the sample reuses the compiled
  // rules and only a new `censor` object compiles again. `enabled: true` has to come after the
  // spread to win over the saved switch.
  const compiled = useMemo(() => compileCensor({ ...censor, enabled: true }, viewersLanguage()), [censor]);
  const segments = useMemo(() => compiled.segments(text), [compiled, text]);
  const isFound = segments.some(({ flagged }) => flagged);
  // When this is empty, a translated "(empty)" stands in for it, which is why `translate` is
  // turned off only for a real result.
  const result = segments.map(segment => segment.text).join('');
  return (
    <>
      <input
        className="ui-input"
        placeholder={t('Type something to test…')}
        aria-label={t('Sample text to censor')}
        value={text}
        onChange={event => setText(event.target.value)}
      />
      <div className="censor-result">
        <span className="ui-label">{t('Result')}</span>
        <output translate={result ? 'no' : undefined}>{result || t('(empty)')}</output>
      </div>
      <div className="censor-result">
        <span className="ui-label">{t('Highlighted replacements')}</span>
        <p translate={isFound ? 'no' : undefined}>
          {isFound
            ? segments.map((segment, index) =>
                segment.flagged ? (
                  <mark key={index} title={t('matched: {word}', { word: segment.original })}>
                    {segment.text}
                  </mark>
                ) : (
                  segment.text
                ),
              )
            : t('(no matches)')}
        </p>
      </div>
    </>
  );
}
