/*
 * Draws the message box in which staff write long answers, with formatting buttons, attachments
 * and a height that can be dragged. `useComposer` holds the text, the files and the sending, and
 * `useBoxHeight` sizes the same textarea through the shared `box` ref. Buttons and keys both end
 * in the composer's `format` and `send`, so this component keeps no state of its own.
 */
import { Bold, Italic, Link, List, ListOrdered, type LucideIcon } from 'lucide-react';
import type { CSSProperties, KeyboardEvent, ReactNode } from 'react';
import { IconButton } from '../../components/controls/index.ts';
import { type Format, MAX_MESSAGE_CHARS } from '../../features/help/composer/formatting.ts';
import { AttachButton, AttachedFiles } from '../../features/help/composer/parts.tsx';
import { type ComposerOptions, useComposer } from '../../features/help/composer/useComposer.ts';
import { msg, t } from '../../i18n/index.ts';
import { useBoxHeight } from './useBoxHeight.ts';

/**
 * The names are only marked for translation here. `t` turns them into the reader's language at
 * each render.
 */
const FORMATS: [Format, LucideIcon, string][] = [
  ['bold', Bold, msg('Bold (Ctrl+B)')],
  ['slanted', Italic, msg('Slanted (Ctrl+I)')],
  ['bullets', List, msg('Bulleted list')],
  ['numbers', ListOrdered, msg('Numbered list')],
  ['link', Link, msg('Link: select the words, then paste the address')],
];

/**
 * Whatever isn't listed here belongs to `ComposerOptions` and is handed to `useComposer` as it
 * came.
 */
interface AnswerComposerProps extends ComposerOptions {
  placeholder: string;
  note?: string;
  rows?: number;
  sendLabel?: string;
  /** A second button, and what it sends along. */
  also?: { label: string; extra: object };
  /**
   * Stands before the send buttons. When given, it also replaces the hint about Ctrl+Enter.
   */
  tools?: ReactNode;
}

/** The message box for long answers. */
export function AnswerComposer({
  placeholder,
  note,
  rows = 3,
  sendLabel = t('Send'),
  also,
  tools,
  ...options
}: AnswerComposerProps) {
  // Kept whole beside the parts taken from it, because the attachment parts below get all of it
  // spread into their props.
  const composer = useComposer(options);
  const { box, text, setText, error, isSending, isUploading, canSend, send, charsLeft, format } = composer;
  const { style, handle } = useBoxHeight(box, text);

  function onKeyDown(event: KeyboardEvent) {
    // Formatting shortcuts come first: a key that one of them has used must not go on to the
    // sending below.
    if (composer.onFormatKey(event)) return;
    // Enter alone stays with the textarea and starts a new line. `metaKey` is the Command key on a
    // Mac.
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    void send();
  }

  // The status line shows one thing at a time: an error first, then `charsLeft`, then the key hint
  // if there are no `tools`. The send button likewise puts "Sending…" before "Uploading…" and its
  // own label last. The `also` button sends the same message with its `extra` fields and is locked
  // under the same condition.
  return (
    <div className="help-composer help-answer" {...composer.room}>
      {note && <p className="sd-hint">{note}</p>}
      <AttachedFiles {...composer} />
      {/* biome-ignore lint/a11y/useSemanticElements: a rule couldn't be moved. */}
      <div
        role="separator"
        className="help-handle"
        tabIndex={0}
        aria-orientation="horizontal"
        aria-valuenow={0}
        aria-label={t('Answer box size')}
        title={t('Drag to change the size. Double-click to fit the text.')}
        {...handle}
      />
      <textarea
        ref={box}
        className="ui-input"
        rows={rows}
        maxLength={MAX_MESSAGE_CHARS}
        style={style as CSSProperties}
        aria-label={t('Your message')}
        placeholder={placeholder}
        value={text}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={onKeyDown}
      />
      <div className="sd-line">
        <AttachButton {...composer} />
        <fieldset className="help-formats" aria-label={t('Formatting')}>
          {FORMATS.map(([kind, Sign, name]) => (
            <IconButton
              key={kind}
              small
              title={t(name)}
              // The box keeps its selection.
              onMouseDown={event => event.preventDefault()}
              onClick={() => format(kind)}
              icon={Sign}
            />
          ))}
        </fieldset>
        <span className={error ? 'sd-told' : 'sd-hint help-status'} role={error ? 'alert' : 'status'}>
          {error || charsLeft || (!tools && <span className="help-keys">{t('Ctrl+Enter sends')}</span>)}
        </span>
        {tools}
        {also && (
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            disabled={!canSend}
            onClick={() => send(also.extra)}
          >
            {also.label}
          </button>
        )}
        <button type="button" className="ui-btn ui-btn-sm" disabled={!canSend} onClick={() => send()}>
          {(isSending && t('Sending…')) || (isUploading && t('Uploading…')) || sendLabel}
        </button>
      </div>
    </div>
  );
}
