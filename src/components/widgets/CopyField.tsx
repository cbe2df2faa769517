/*
 * Shows a value with a button that copies it, and for a secret one a button that hides or shows
 * it. What is drawn and what is copied are separate: copying works while the dots are showing or a
 * display node stands in. A successful copy briefly changes the copy button, and a failed one
 * uncovers the value and opens a message on how to copy by hand.
 */
import { Check, Copy, Eye, EyeOff } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { copyToClipboard } from '../controls/clipboard.ts';
import { useMoment } from '../controls/copying.tsx';
import { Collapse, SwapLabel } from '../motion/index.ts';

interface CopyFieldProps {
  /**
   * Without a value the copy button is disabled and the field shows "…", or the dots while it is
   * hidden.
   */
  value: string | null | undefined;
  label?: string;
  /** What the value is, for a screen reader, where there is no label. */
  name?: string;
  /** Starts hidden. */
  secret?: boolean;
  /** Each new number but 0 shows a hidden value. */
  reveal?: number;
  mono?: boolean;
  /** The word on the copy button instead of its icon. */
  copyText?: boolean;
  /** Shown in place of the value, which is still what is copied. */
  display?: ReactNode;
  action?: ReactNode;
}

/**
 * Always the same number of dots, so they don't give away how long the value is, or whether there
 * is one yet.
 */
const HIDDEN = '•'.repeat(28);

export function CopyField({
  value,
  label,
  name,
  secret = false,
  reveal = 0,
  mono = true,
  copyText = false,
  display,
  action,
}: CopyFieldProps) {
  // Read on the first render only: a later change of the secret prop adds or removes the button
  // but leaves this state as it is.
  const [shown, setShown] = useState(!secret);
  // Two separate flags: one swaps the look and label of the copy button, the other opens the
  // message about a refused copy.
  const [copied, showCopied] = useMoment(1500);
  const [refused, showRefused] = useMoment(4000);
  const id = useId();
  // An empty label or name falls through to the next choice. With the label "Key" the buttons are
  // called "Copy Key" and "Show Key".
  const what = label || name || t('value');

  // Runs after the first render too, so a field that starts with a number other than 0 opens at
  // once. Going from 1 to 2 shows the value again after the streamer has hidden it; the same
  // number again does nothing.
  useEffect(() => {
    if (reveal) setShown(true);
  }, [reveal]);

  async function copy() {
    try {
      await copyToClipboard(value);
      showCopied();
    } catch {
      // The message asks the streamer to select the value, which can't be done while dots stand in
      // its place.
      setShown(true);
      showRefused();
    }
  }

  const copyName = t('Copy {what}', { what });
  return (
    <div className="sd-field">
      {label && (
        <span id={id} className="ui-label">
          {label}
        </span>
      )}
      <div className="sd-copy-field">
        <span
          className="sd-copy-value"
          data-mono={mono || undefined}
          data-hidden={!shown || undefined}
          title={(shown && display === undefined && value) || undefined}
        >
          {shown ? (value && (display ?? value)) || '…' : HIDDEN}
        </span>
        {secret && (
          <button
            type="button"
            className="ui-btn-icon ui-btn-sm"
            title={shown ? t('Hide') : t('Show')}
            aria-label={shown ? t('Hide {what}', { what }) : t('Show {what}', { what })}
            onClick={() => setShown(!shown)}
          >
            <SwapLabel
              active={shown ? 1 : 0}
              labels={[<Eye key="show" size={15} />, <EyeOff key="hide" size={15} />]}
            />
          </button>
        )}
        <button
          type="button"
          className={copyText ? 'ui-btn-secondary ui-btn-sm' : 'ui-btn-icon ui-btn-sm'}
          disabled={!value}
          title={copied ? t('Copied') : label || name ? copyName : t('Copy')}
          // Heard as the answer to the press.
          aria-label={copied ? t('Copied') : copyName}
          onClick={copy}
        >
          <SwapLabel
            active={copied ? 1 : 0}
            labels={
              copyText
                ? [t('Copy'), t('Copied')]
                : [<Copy key="copy" size={15} />, <Check key="done" size={15} className="sd-done" />]
            }
          />
        </button>
        {action}
      </div>
      <Collapse show={refused}>
        <span className="sd-hint" role="alert">
          {t("Your browser didn't allow copying. Select it and press Ctrl+C.")}
        </span>
      </Collapse>
    </div>
  );
}
