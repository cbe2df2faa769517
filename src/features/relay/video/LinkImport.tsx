/*
 * Shows a form that takes one link and asks the relay to import the video behind it. The typed
 * text lives in the form's own state, and a trimmed copy of it is what gets tested and sent.
 * `onClose` is called after a truthy answer, on Cancel or on Escape.
 */
import { type FormEvent, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { t } from '../../../i18n/index.ts';
import type { RelayState } from '../state/useRelay.ts';

/** A video that the relay downloads by itself. */
export function LinkImport({ relay, onClose }: { relay: RelayState; onClose: () => void }) {
  const [url, setUrl] = useState('');
  const link = url.trim();
  async function add(event: FormEvent) {
    event.preventDefault();
    // The same test as the button's `disabled`. A link of nothing but spaces trims to an empty
    // string, so it sends nothing.
    if (!link || relay.isBusy) return;
    const answer = await relay.act('POST /api/relay/videos/import', {
      body: { url: link },
      failMessage: t("That link wasn't added"),
    });
    // Without an answer the form stays open with the link still in it, ready to be corrected and
    // sent again.
    if (answer) onClose();
  }
  return (
    <form className="sd-well sd-list" onSubmit={add}>
      <div className="sd-line">
        <input
          className="ui-input"
          // biome-ignore lint/a11y/noAutofocus: it was opened to paste a link.
          autoFocus
          aria-label={t('Link to the video')}
          placeholder={verbatim('https://drive.google.com/file/d/…')}
          spellCheck={false}
          value={url}
          onChange={({ target }) => setUrl(target.value)}
          onKeyDown={({ key }) => key === 'Escape' && onClose()}
        />
        <button type="submit" className="ui-btn ui-btn-sm" disabled={!link || relay.isBusy}>
          {t('Add')}
        </button>
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onClose}>
          {t('Cancel')}
        </button>
      </div>
      <p className="sd-hint">
        {t(
          'A Google Drive or Dropbox link (shared with anyone who has the link), or a link straight to the file. It downloads, then gets ready like any other video.',
        )}
      </p>
    </form>
  );
}
