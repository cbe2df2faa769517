import { Check, Trash2 } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, type ReactNode, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { SwapLabel } from '../motion/index.ts';
import { useMoment } from './copying.tsx';
import { hasText } from './tips.tsx';

// Three ways to ask before something that can't be undone.

const ARMED_MS = 5000;

/** A key that is held down presses again and again, and would answer its own question. */
function pressOnce(event: KeyboardEvent) {
  if (event.repeat) event.preventDefault();
}

/** Whoever double-clicks every button has read no question yet. A third click may follow at once. */
export const isDouble = ({ detail }: MouseEvent) => detail === 2;

/** A button with words is called by them: whoever controls the app by voice says what they see. */
const nameWith = (words: ReactNode, name = '') =>
  typeof words === 'string' && !name.toLowerCase().includes(words.toLowerCase()) ? words : name || undefined;

interface ConfirmButtonProps {
  onConfirm: () => void;
  /** What the armed button shows; without it a bubble says what a second click does. */
  confirmContent?: ReactNode;
  confirmClassName?: string;
  confirmTitle?: string;
  /** How long it stays armed, in milliseconds. */
  window?: number;
  title?: string;
  ariaLabel?: string;
  disabled?: boolean;
  className?: string;
  children?: ReactNode;
}

/** Acts on a second click, within a few seconds and without leaving it. */
export function ConfirmButton({
  onConfirm,
  confirmContent,
  confirmClassName = 'sd-armed',
  confirmTitle = t('Click again to confirm'),
  window: time = ARMED_MS,
  title,
  ariaLabel,
  disabled,
  className = 'ui-btn-ghost',
  children,
}: ConfirmButtonProps) {
  const [armed, arm, disarm] = useMoment(time);
  const bubble = !hasText(confirmContent);

  function click(event: MouseEvent) {
    if (!armed) return arm();
    if (isDouble(event)) return;
    disarm();
    onConfirm();
  }

  return (
    <button
      type="button"
      className={`sd-confirm ${className} ${armed ? confirmClassName : ''}`.trim()}
      title={armed ? confirmTitle : title}
      aria-label={armed ? confirmTitle : nameWith(children, ariaLabel ?? title)}
      disabled={disabled}
      onClick={click}
      onKeyDown={pressOnce}
      onBlur={disarm}
    >
      <SwapLabel
        active={armed ? 1 : 0}
        labels={[children, bubble ? <Check key="sign" size={13} aria-hidden="true" /> : confirmContent]}
      />
      {bubble && (
        <span className="sd-confirm-bubble" data-on={armed || undefined} aria-hidden="true">
          {confirmTitle}
        </span>
      )}
    </button>
  );
}

interface DeleteButtonProps
  extends Pick<ConfirmButtonProps, 'onConfirm' | 'confirmTitle' | 'title' | 'ariaLabel' | 'disabled'> {
  small?: boolean;
}

export const DeleteButton = ({ small = false, ...rest }: DeleteButtonProps) => (
  <ConfirmButton {...rest} className={small ? 'ui-btn-icon ui-btn-sm' : 'ui-btn-icon'}>
    <Trash2 size={small ? 14 : 15} aria-hidden="true" />
  </ConfirmButton>
);

interface ResetConfirmProps {
  label: string;
  onConfirm: () => void;
}

export function ResetConfirm({ label, onConfirm }: ResetConfirmProps) {
  // Null until the first question.
  const [asking, setAsking] = useState<boolean | null>(null);
  if (!asking) {
    return (
      <button
        // biome-ignore lint/a11y/noAutofocus: the answer that had the focus is gone.
        autoFocus={asking === false}
        type="button"
        className="ui-btn-secondary ui-btn-sm"
        onClick={() => setAsking(true)}
      >
        {label}
      </button>
    );
  }
  return (
    <span className="sd-reset-question">
      <span>{t("Sure? This can't be undone.")}</span>
      <span>
        <button
          type="button"
          className="ui-btn-danger ui-btn-sm"
          onClick={() => {
            setAsking(false);
            onConfirm();
          }}
        >
          {t('Yes, reset')}
        </button>
        <button
          // biome-ignore lint/a11y/noAutofocus: the button that had the focus is gone, and this answer is the safe one.
          autoFocus
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          onClick={() => setAsking(false)}
        >
          {t('Cancel')}
        </button>
      </span>
    </span>
  );
}

interface ResetDefaultsButtonProps {
  onReset: () => void;
  label?: string;
  /** What a second click does, where that is more than the button says. */
  question?: string;
}

export function ResetDefaultsButton({
  onReset,
  label = t('Reset to defaults'),
  question = t('Click again to reset'),
}: ResetDefaultsButtonProps) {
  const [armed, arm, disarm] = useMoment(ARMED_MS);
  function click(event: MouseEvent) {
    if (!armed) return arm();
    if (isDouble(event)) return;
    disarm();
    onReset();
  }
  return (
    <button
      type="button"
      className={`${armed ? 'ui-btn-danger' : 'ui-btn-secondary'} ui-btn-sm`}
      title={armed ? t("Click again to confirm. This can't be undone") : undefined}
      onClick={click}
      onKeyDown={pressOnce}
      onBlur={disarm}
    >
      <SwapLabel active={armed ? 1 : 0} labels={[label, question]} />
    </button>
  );
}
