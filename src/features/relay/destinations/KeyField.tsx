/*
 * Shows the box for the stream key with what is wrong, what was done to a paste and when the key
 * is wanted again. The draft decides all of this; the component chooses words and tones, and
 * passes typing and pasting on to it. A paste is offered to the draft first, and only one it
 * doesn't take goes on into the box as usual.
 */
import type { ClipboardEvent } from 'react';
import type { PublicPreset } from '#shared/relay/presets.ts';
import { Field, SecretInput } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import type { DestinationDraft } from './draft.ts';

/**
 * A key that changes with each stream matters more than where it is stored, so that hint comes
 * first.
 */
function keyHint(preset: PublicPreset | undefined, isCloud: boolean) {
  if (preset?.keyPerSession) {
    return t('{platform} gives a new key every time you go live. Paste the new one before each stream.', {
      platform: t(preset.label),
    });
  }
  return isCloud
    ? t('Stored encrypted on Sendaro Cloud. Never shown again.')
    : t('Stays on this PC. Never shown again, never in backups.');
}

function placeholderOf(draft: DestinationDraft, isKeySaved: boolean) {
  const { isServerChanged, isKeyAskedAgain, isKeyOptional } = draft;
  // Comes before the check for a saved key: when the server has changed, a saved key no longer
  // suffices, and "Saved" would mislead. A platform with an optional key skips this line.
  if ((isServerChanged || isKeyAskedAgain) && !isKeyOptional) return t('Paste the stream key again');
  if (isKeySaved) return t('Saved. Paste a new key to replace it.');
  return isKeyOptional ? t('Optional') : t('Paste the stream key');
}

interface KeyFieldProps {
  draft: DestinationDraft;
  isKeySaved: boolean;
  isCloud: boolean;
  isSaving: boolean;
  /** Reads the key from the account that is connected; missing where none is. */
  onFetch?: () => void;
}

/** The box that most streams fail by: it says at once what is wrong with a key. */
export function KeyField({ draft, isKeySaved, isCloud, isSaving, onFetch }: KeyFieldProps) {
  const { preset, label, key, keyFault, wasCut, isKeyAskedAgain, isServerChanged } = draft;
  // Goes away with the first character typed, when `keyFault` takes over judging the key.
  const asksAgain = (isKeyAskedAgain || isServerChanged) && !key;

  // Runs in the capture phase, before the box handles the paste. When `pasteKey` returns true it
  // has already put the bare key into the draft, and without `preventDefault` the browser would
  // insert the whole address as well.
  function onPaste(event: ClipboardEvent) {
    if (draft.pasteKey(event.clipboardData.getData('text'))) event.preventDefault();
  }
  // The `key` on the input changes when the server's refusal asks for the key again. That mounts
  // the input anew, which it takes for `autoFocus` to work a second time.
  return (
    <div className="sd-list" onPasteCapture={onPaste}>
      <Field label={t('Stream key')} hintInline={keyHint(preset, isCloud)}>
        <div className="relay-box" data-invalid={Boolean(keyFault) || (isKeyAskedAgain && !key) || undefined}>
          <SecretInput
            key={String(isKeyAskedAgain)}
            saved={false}
            autoFocus={isKeyAskedAgain}
            placeholder={placeholderOf(draft, isKeySaved)}
            value={key}
            onChange={draft.typeKey}
          />
        </div>
      </Field>
      {keyFault && (
        <p className="relay-tone" data-tone="danger" role="alert">
          {keyFault}
        </p>
      )}
      <Collapse show={wasCut && !keyFault}>
        <p className="sd-hint" role="status">
          {t('That was the server address with the key on the end, so only the key was kept.')}
        </p>
      </Collapse>
      {asksAgain && (
        <p
          className="relay-tone"
          data-tone={isKeyAskedAgain ? 'danger' : 'warning'}
          role={isKeyAskedAgain ? 'alert' : undefined}
        >
          {t('Paste the stream key again when you change the server.')}
        </p>
      )}
      {onFetch && (
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          disabled={isSaving}
          title={t('Reads the key from the {platform} account connected in Platforms', { platform: label })}
          onClick={onFetch}
        >
          {isSaving
            ? t('Getting the key…')
            : t('Get it from my connected {platform} account', { platform: label })}
        </button>
      )}
    </div>
  );
}
