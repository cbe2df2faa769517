import { SendHorizontal } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { FailureLine } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { MAX_MESSAGE_CHARS } from './formatting.ts';
import { AttachButton, AttachedFiles } from './parts.tsx';
import { type ComposerOptions, useComposer } from './useComposer.ts';

interface ChatComposerProps extends ComposerOptions {
  placeholder: string;
  /** A line of advice. */
  note?: string;
}

/** The message box of the help chat. */
export function ChatComposer({ placeholder, note, ...options }: ChatComposerProps) {
  const composer = useComposer(options);
  const { box, text, setText, error, isSending, isUploading, canSend, send, charsLeft } = composer;
  const status = (isSending && t('Sending…')) || (isUploading && t('Uploading…')) || charsLeft || note || '';

  function onKeyDown(event: KeyboardEvent) {
    if (composer.onFormatKey(event)) return;
    // Enter also ends a word of Japanese, Korean or Chinese.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    void send();
  }

  return (
    <div className="help-composer" {...composer.room}>
      {error ? (
        <FailureLine>{error}</FailureLine>
      ) : (
        status && (
          <p role="status" className="sd-hint">
            {status}
          </p>
        )
      )}
      <AttachedFiles {...composer} />
      <div className="help-box">
        <AttachButton {...composer} />
        <textarea
          ref={box}
          rows={1}
          maxLength={MAX_MESSAGE_CHARS}
          aria-label={t('Your message')}
          placeholder={placeholder}
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={onKeyDown}
        />
        <button
          type="button"
          className="ui-btn-icon help-send"
          aria-label={t('Send')}
          title={t('Send (Enter). Shift+Enter starts a new line.')}
          disabled={!canSend}
          onClick={() => send()}
        >
          <SendHorizontal size={16} aria-hidden="true" />
        </button>
      </div>
    </div>
  );
}
