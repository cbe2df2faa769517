import { useState } from 'react';
import { Field } from '../../../components/controls/index.ts';
import { SwapLabel } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSpeech } from '../useSpeech.ts';

interface TestLineProps {
  label: string;
  /** What it says until the streamer types something else. */
  sample: string;
  placeholder: string;
  busyLabel: string;
  /** Why it can't be tried yet. */
  obstacle?: string;
  hintInline?: string;
  /** Tells by itself what went wrong. */
  run: (text: string) => Promise<unknown>;
}

/** A line of the streamer's own, spoken by an outside engine. */
export function TestLine(props: TestLineProps) {
  const { label, sample, placeholder, busyLabel, obstacle, hintInline, run } = props;
  const { saved } = useSpeech();
  const [text, setText] = useState(sample);
  const [isBusy, setBusy] = useState(false);

  async function speak() {
    setBusy(true);
    // What was chosen a moment ago shall be heard.
    if (await saved()) await run(text);
    setBusy(false);
  }

  return (
    <Field label={label} hintInline={hintInline}>
      <div className="sd-line">
        <input
          type="text"
          className="ui-input"
          aria-label={label}
          placeholder={placeholder}
          maxLength={200}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <button
          type="button"
          className="ui-btn"
          disabled={isBusy || Boolean(obstacle) || !text.trim()}
          title={obstacle}
          onClick={speak}
        >
          <SwapLabel active={isBusy ? 1 : 0} labels={[t('Speak'), busyLabel]} />
        </button>
      </div>
    </Field>
  );
}
