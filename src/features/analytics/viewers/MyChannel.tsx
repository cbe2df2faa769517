/*
 * Shows the saved channel name, or a form to enter one. `typed` decides between them: null means
 * that nobody is editing, while a string, even an empty one, keeps the form open. Saving puts the
 * cleaned name into the settings, waits for `saved()`, and only after a success closes the form
 * and calls `onSaved`.
 */
import { useState } from 'react';
import { channelNameFromUrl } from '#shared/channelName.ts';
import { Form } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLive, useSetting } from '../../../live/index.tsx';

/** As the app compares them. */
const clean = (typed: string) => channelNameFromUrl(typed).toLowerCase();

/** Whose chat counts. The Twitch name is only offered: a channel may be called otherwise elsewhere. */
export function MyChannel({ onSaved }: { onSaved: (channel: string) => void }) {
  const { defaultChannel: channel } = useSetting('analytics');
  const login = useLive('twitchAuth', ({ user }) => user?.login);
  const { updateNestedSetting, saved } = useAppWindow();
  const [typed, setTyped] = useState<string | null>(null);
  const [isSaving, setSaving] = useState(false);

  // Without a saved channel the form stays even while `typed` is null. Escape then doesn't close
  // it, but brings the offered login back into the field.
  if (channel && typed === null) {
    return (
      <section className="ui-card viewer-channel">
        <span className="ui-label">{t('My channel')}</span>
        <b translate="no" data-usage-ignore>
          {channel}
        </b>
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setTyped(channel)}>
          {t('Change')}
        </button>
        <span className="sd-hint">{t("Viewer history counts chat from this channel's streams")}</span>
      </section>
    );
  }

  // `??` and not `||`, so that a field the user has emptied stays empty and isn't filled with the
  // login again.
  const text = typed ?? login ?? '';
  async function save() {
    setSaving(true);
    updateNestedSetting('analytics', 'defaultChannel', clean(text));
    // When this is false, `typed` is left alone, so the form stays open with the text still in it.
    const isDone = await saved();
    setSaving(false);
    if (!isDone) return;
    setTyped(null);
    // `text` belongs to the render that began the save. Typing in the meantime can't make the name
    // passed on differ from the one put into the settings.
    onSaved(clean(text));
  }
  return (
    <Form className="ui-card sd-stack" onSubmit={() => !isSaving && save()}>
      <div>
        <h2 className="ui-section-title">{t('My channel')}</h2>
        <p className="sd-hint">
          {t(
            'Your own channel name. Viewer history then counts chat from your streams only, not from streams you were watching.',
          )}
        </p>
      </div>
      <div className="sd-line">
        <input
          className="ui-input"
          type="text"
          aria-label={t('My channel')}
          placeholder={t('e.g. sendaro')}
          // biome-ignore lint/a11y/noAutofocus: the button that had the focus is gone.
          autoFocus={channel !== ''}
          spellCheck={false}
          value={text}
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={({ key }) => {
            if (key === 'Escape') setTyped(null);
          }}
        />
        <button type="submit" className="ui-btn" disabled={isSaving || clean(text) === channel}>
          {isSaving ? t('Saving…') : t('Save')}
        </button>
        {channel && (
          <button type="button" className="ui-btn-ghost" onClick={() => setTyped(null)}>
            {t('Cancel')}
          </button>
        )}
      </div>
    </Form>
  );
}
