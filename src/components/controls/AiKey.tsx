import { useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { t } from '../../i18n/index.ts';
import { Form } from './Form.tsx';
import { StatusPill } from './notes.tsx';
import { SecretInput } from './SecretInput.tsx';

const KEYS_PAGE = 'https://console.anthropic.com/settings/keys';

interface AiKeyProps {
  isSaved: boolean;
  /** Hands it straight to the main process: the page's own settings never hold it. */
  save: (apiKey: string) => Promise<{ ok: boolean }>;
  onSaved?: () => void;
}

/** The streamer's own key for the language models. */
export function AiKey({ isSaved, save: send, onSaved }: AiKeyProps) {
  const [typed, setTyped] = useState('');
  const [isSaving, setSaving] = useState(false);
  const apiKey = typed.trim();

  async function save() {
    setSaving(true);
    const { ok } = await send(apiKey);
    setSaving(false);
    if (!ok) return;
    setTyped('');
    onSaved?.();
  }

  return (
    <Form className="sd-well sd-stack" onSubmit={() => apiKey && !isSaving && save()}>
      <header>
        <h3>{t('Anthropic API key')}</h3>
        <StatusPill tone={isSaved ? 'success' : 'warning'} dot={isSaved}>
          {isSaved ? t('Saved') : t('Needed')}
        </StatusPill>
      </header>
      <div className="sd-line">
        <SecretInput
          saved={isSaved}
          placeholder={verbatim('sk-ant-…')}
          ariaLabel={t('Anthropic API key')}
          value={typed}
          onChange={setTyped}
        />
        <button type="submit" className="ui-btn" disabled={!apiKey || isSaving}>
          {isSaving ? t('Saving…') : t('Save key')}
        </button>
      </div>
      <p className="sd-hint">
        {t('It is kept on this PC and never shown again.')}{' '}
        <a href={KEYS_PAGE} target="_blank" rel="noreferrer">
          {t('Get a key')}
        </a>
      </p>
    </Form>
  );
}
