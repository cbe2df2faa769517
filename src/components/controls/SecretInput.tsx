import { Eye, EyeOff, Trash2 } from 'lucide-react';
import { type ClipboardEvent, type KeyboardEvent, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { useLayer } from '../layers/stack.ts';
import { ConfirmButton } from './confirming.tsx';
import { useControlName } from './fieldLabel.tsx';
import { wholePaste } from './wholePaste.ts';

interface SecretShared {
  /** Whether there is one: the setting as pages know it, mask included, does as well. */
  saved: boolean | string | null | undefined;
  /** While nothing is saved. */
  placeholder?: string;
  ariaLabel?: string;
  /** Says it where more goes than the secret. */
  removeTitle?: string;
  disabled?: boolean;
  autoFocus?: boolean;
}

type SecretInputProps = SecretShared &
  (
    | {
        /**
         * Given the whole new secret when it is pasted, with Enter or when the box is left, and the empty text to clear
         * the saved one.
         */
        onSave: (secret: string) => void;
      }
    // For a form with a button of its own, which holds what is typed.
    | { value: string; onChange: (text: string) => void }
  );

/**
 * A box for a key or a password. What is stored never comes back into it: the box stays empty and says that something
 * is saved, and what is typed replaces that whole.
 */
export function SecretInput(props: SecretInputProps) {
  const { saved, placeholder, ariaLabel, removeTitle, disabled, autoFocus } = props;
  const [draft, setDraft] = useState('');
  const [isShown, setShown] = useState(false);
  const name = useControlName(ariaLabel);
  const bySelf = 'onSave' in props;
  const text = bySelf ? draft : props.value;

  function save(typed = draft) {
    const secret = typed.trim();
    setDraft('');
    setShown(false);
    // An empty box that is left changes nothing: only the button clears.
    if (bySelf && secret) props.onSave(secret);
  }

  // In a dialog too, where Escape would else close it, and so leave the box and save half a secret.
  useLayer(draft !== '', { parts: () => [], onEscape: () => setDraft(''), isTip: true });

  function onPaste(event: ClipboardEvent<HTMLInputElement>) {
    const pasted = bySelf && wholePaste(event);
    if (!pasted) return;
    event.preventDefault();
    save(pasted);
  }

  function onKeyDown({ key, nativeEvent }: KeyboardEvent) {
    if (bySelf && key === 'Enter' && !nativeEvent.isComposing) save();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the box and its buttons are left together.
    <div
      className="sd-secret"
      data-disabled={disabled || undefined}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (bySelf && !currentTarget.contains(relatedTarget)) save();
      }}
    >
      <input
        {...name}
        type={isShown ? 'text' : 'password'}
        // Browsers heed no "off" here, and would fill in the password of an account.
        autoComplete="new-password"
        spellCheck={false}
        // biome-ignore lint/a11y/noAutofocus: the caller's choice.
        autoFocus={autoFocus}
        disabled={disabled}
        placeholder={saved ? t('Saved. Type to replace it') : placeholder}
        value={text}
        onChange={({ target }) => (bySelf ? setDraft(target.value) : props.onChange(target.value))}
        onPaste={onPaste}
        onKeyDown={onKeyDown}
      />
      {text && (
        <button
          type="button"
          className="sd-in-box"
          disabled={disabled}
          title={isShown ? t('Hide') : t('Show')}
          aria-label={isShown ? t('Hide') : t('Show')}
          // Where buttons take no focus, as in Safari, the box would be left, and half a secret saved.
          onMouseDown={event => event.preventDefault()}
          onClick={() => setShown(!isShown)}
        >
          {isShown ? <EyeOff size={15} aria-hidden="true" /> : <Eye size={15} aria-hidden="true" />}
        </button>
      )}
      {bySelf && saved && !text && (
        <ConfirmButton
          className="sd-in-box"
          disabled={disabled}
          title={removeTitle ?? t('Remove what is saved')}
          onConfirm={() => props.onSave('')}
        >
          <Trash2 size={15} aria-hidden="true" />
        </ConfirmButton>
      )}
    </div>
  );
}
