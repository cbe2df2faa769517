/*
 * Collects a TikTok or Kick channel name and saves it as an enabled connection. Each edit goes
 * through `type`, which may shorten a link or handle to the bare name, and submitting goes through
 * `save`, which parses the text once more. The text state can therefore hold raw input, and only
 * the parsed name reaches the connection. The parent is told only when saving has succeeded.
 */
import { type SyntheticEvent, useState } from 'react';
import { channelNameFromUrl } from '#shared/channelName.ts';
import { msg, verbatim } from '#shared/msg.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';

export type NamedPlatform = 'tiktok' | 'kick';

/**
 * Labels and hints are only marked here; `t` turns them into the user's language during render.
 * `before` is shown next to the input and never becomes part of its text.
 */
const FORMS = {
  tiktok: {
    label: msg('Your {platform} username'),
    before: '@',
    example: verbatim('yourname'),
    hint: msg('No password needed. It is the name in the link of your TikTok profile.'),
  },
  kick: {
    label: msg('Your {platform} channel'),
    before: 'kick.com/',
    example: verbatim('yourchannel'),
    hint: msg('The name at the end of your channel link.'),
  },
} as const;

interface NameFormProps {
  platform: NamedPlatform;
  start: string;
  onBack: () => void;
  onSaved: () => void;
}

/** A name is all that these platforms ask for. Its link does as well. */
export function NameForm({ platform, start, onBack, onSaved }: NameFormProps) {
  const { updateConnection } = useAppWindow();
  // `start` only seeds the state. A different `start` on a later render doesn't change the text of
  // a mounted form.
  const [text, setText] = useState(start);
  const [error, setError] = useState('');
  const [isSaving, setSaving] = useState(false);
  const { label, before, example, hint } = FORMS[platform];
  const words = t(label, { platform: platformLabel(platform) });

  function type(next: string) {
    // A jump of more than one character counts as a paste. Pasting "kick.com/anna" into the empty
    // field adds 13 and has a letter after the slash, so it is parsed. Typed by hand, the same
    // link grows by one character at a time and stays as it is until submitting.
    const isPastedLink = next.length - text.length > 1 && /\/[^\s/]/.test(next);
    // A leading @ is handled even when typed by hand, since the field already shows it for TikTok.
    const isHandle = /^\s*@/.test(next);
    // When the parser finds no name, the raw text stays, so the input never swallows what was
    // entered.
    setText(((isPastedLink || isHandle) && channelNameFromUrl(next)) || next);
    setError('');
  }

  async function save(event: SyntheticEvent) {
    event.preventDefault();
    const name = channelNameFromUrl(text);
    if (!name) {
      return setError(
        t('That link has no channel name in it. Type just the name, like {example}.', { example }),
      );
    }
    // Set only after the name has passed, so a rejected link never disables the button.
    setSaving(true);
    // The platforms differ in the field they save, and only the Kick name is lowercased:
    // "MyChannel" becomes "mychannel".
    const isSaved =
      platform === 'kick'
        ? await updateConnection('kick', { channel: name.toLowerCase(), enabled: true })
        : await updateConnection('tiktok', { username: name, enabled: true });
    setSaving(false);
    // Without a successful save the form stays open with its text, ready for another try.
    if (isSaved) onSaved();
  }

  return (
    <form className="sd-stack" onSubmit={save}>
      <label className="sd-field">
        <span className="ui-label">{words}</span>
        <span className="begin-name">
          <span translate="no">{before}</span>
          <input
            className="ui-input"
            // biome-ignore lint/a11y/noAutofocus: it takes the place of the pressed button.
            autoFocus
            spellCheck={false}
            autoComplete="off"
            placeholder={example}
            value={text}
            onChange={({ target }) => type(target.value)}
          />
        </span>
      </label>
      <p className="sd-hint">{t(hint)}</p>
      {error && (
        <p className="begin-error" role="alert">
          {error}
        </p>
      )}
      <div className="sd-line">
        <button type="submit" className="ui-btn" disabled={isSaving || !text.trim()}>
          {isSaving ? t('Connecting') : t('Connect')}
        </button>
        <button type="button" className="ui-btn-ghost" onClick={onBack}>
          {t('Back')}
        </button>
      </div>
    </form>
  );
}
