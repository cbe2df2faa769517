import './parts/parts.css';
import { useState } from 'react';
import { MutedText, SectionCard } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { usePanel } from '../../live/panel.ts';
import { apiPostWithToast, apiRequest } from '../../services/api.ts';
import { RemoveButton } from './parts/EntryCard.tsx';

export default function QuotesTab() {
  const { value, ask } = usePanel(() => apiRequest('GET /api/bot/quotes').then(({ quotes }) => quotes), {});
  const [typed, setTyped] = useState('');
  const quotes = value ?? [];

  async function add() {
    const text = typed.trim();
    if (!text) return;
    const failMessage = t('Could not add the quote');
    if (!(await apiPostWithToast('POST /api/bot/quotes', { body: { text }, failMessage }))) return;
    setTyped('');
    ask();
  }
  async function remove(id: number) {
    const failMessage = t('Could not delete the quote');
    if (await apiPostWithToast('DELETE /api/bot/quotes/:id', { params: { id: String(id) }, failMessage }))
      ask();
  }

  return (
    <SectionCard
      title={t('Quotes')}
      hintInline={t(
        'Viewers use !quote (random) or !quote <id>. Mods use !quote add <text> and !quote del <id>.',
      )}
    >
      <form
        className="sd-line"
        onSubmit={event => {
          event.preventDefault();
          add();
        }}
      >
        <input
          className="ui-input"
          autoComplete="off"
          aria-label={t('Quote')}
          placeholder={t('Add a quote…')}
          maxLength={500}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <button type="submit" className="ui-btn" disabled={!typed.trim()}>
          {t('Add')}
        </button>
      </form>
      {quotes.length === 0 && (
        <MutedText>{t('No quotes yet. Add one above, or have a mod run !quote add in chat.')}</MutedText>
      )}
      <ul className="sd-list bot-list" translate="no">
        {quotes.map(({ id, text, game }) => (
          <li key={id}>
            <span className="bot-list-place">#{id}</span>
            <p>
              {text}
              {game && <span> · {game}</span>}
            </p>
            <RemoveButton title={t('Delete quote')} onRemove={() => remove(id)} />
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}
