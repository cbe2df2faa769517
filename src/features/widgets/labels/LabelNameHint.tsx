/*
 * Warns under a text field when the text holds a bracketed word that matches no label, and offers
 * a replacement where there is one. The hint keeps no state: its owner passes the text, and a
 * press on the button hands back the corrected text through `onChange`.
 */
import { suggestLabelKeys } from '#shared/labels.ts';
import { Notice } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';

interface LabelNameHintProps {
  text: string;
  onChange: (text: string) => void;
}

/** Tells of a word in brackets that no label has, before viewers read it. */
export function LabelNameHint({ text, onChange }: LabelNameHintProps) {
  // One suggestion at a time: once the first is corrected, the next render brings up the one after
  // it.
  const [wrong] = suggestLabelKeys(text);
  const { typed = '', suggest = '' } = wrong ?? {};
  // The replacement is a function, so a `$` in it stays literal, and `replaceAll` corrects repeats
  // of the same word too.
  return (
    <Collapse show={wrong !== undefined}>
      <Notice
        tone="attention"
        stack
        action={
          suggest && (
            <button
              type="button"
              className="ui-btn-secondary ui-btn-sm"
              onClick={() => onChange(text.replaceAll(typed, () => suggest))}
            >
              {t('Use {suggest}', { suggest })}
            </button>
          )
        }
      >
        {suggest
          ? t("{typed} isn't a label name, so it shows on stream as typed. Did you mean {suggest}?", {
              typed,
              suggest,
            })
          : t("{typed} isn't a label name, so it shows on stream as typed.", { typed })}
      </Notice>
    </Collapse>
  );
}
