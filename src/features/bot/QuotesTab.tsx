/*
 * Lists the bot's quotes and lets the streamer add and delete them. The list is never edited in
 * place: adding and deleting go to the server, and once that has worked the whole list is asked
 * for again. One component draws both the real quotes and the samples shown when there are none.
 */
import './parts/parts.css';
import { useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import { verbatim } from '#shared/msg.ts';
import { Form, MutedText, SectionCard } from '../../components/controls/index.ts';
import { Sample } from '../../components/page/index.ts';
import { t } from '../../i18n/index.ts';
import { usePanel } from '../../live/panel.ts';
import { apiPostWithToast, apiRequest } from '../../services/api.ts';
import { RemoveButton } from './parts/EntryCard.tsx';

/**
 * Taken from the route's answer, so a change to the contract shows up here as a type error.
 */
type Quote = Answer<'GET /api/bot/quotes'>['quotes'][number];

/**
 * Shown only when the loaded list is empty. An empty `game` leaves out the part after the dot.
 */
const SAMPLE = [
  { id: 1, text: verbatim('best stream ever'), game: 'Chess' },
  { id: 2, text: verbatim('I know this level by heart'), game: '' },
  { id: 3, text: verbatim('That was on purpose'), game: 'Chess' },
  { id: 4, text: verbatim('Five more minutes, then I end the stream'), game: '' },
  { id: 5, text: verbatim('Left is the other left'), game: '' },
  { id: 6, text: verbatim('Never trust a quiet room'), game: '' },
];

/**
 * Just the three fields that are drawn, so that the samples fit without the rest of a quote.
 */
interface QuotesProps {
  quotes: readonly Pick<Quote, 'id' | 'text' | 'game'>[];
  onRemove: (id: number) => void;
}

/**
 * The ids double as React keys and as the numbers viewers type after !quote, so they are shown as
 * they are and not counted anew.
 */
const Quotes = ({ quotes, onRemove }: QuotesProps) => (
  <ul className="sd-list bot-list" translate="no">
    {quotes.map(({ id, text, game }) => (
      <li key={id}>
        <span className="bot-list-place">#{id}</span>
        <p>
          {text}
          {game && <span> · {game}</span>}
        </p>
        <RemoveButton title={t('Delete quote')} onRemove={() => onRemove(id)} />
      </li>
    ))}
  </ul>
);

export default function QuotesTab() {
  // `value` is unset until the first answer, and `ask` fetches again.
  const { value, ask } = usePanel(() => apiRequest('GET /api/bot/quotes').then(({ quotes }) => quotes), {});
  const [typed, setTyped] = useState('');
  // Stands in for the missing list while loading. The empty state below checks `value` itself, so
  // "No quotes yet" doesn't appear before the answer is there.
  const quotes = value ?? [];

  // Text of nothing but spaces is dropped without a request. On failure the function stops before
  // clearing the box, so the typed text is still there for another try.
  async function add() {
    const text = typed.trim();
    if (!text) return;
    const failMessage = t('Could not add the quote');
    if (!(await apiPostWithToast('POST /api/bot/quotes', { body: { text }, failMessage }))) return;
    setTyped('');
    ask();
  }
  // The row stays until the new list arrives; after a failure nothing is asked and it simply
  // remains. The id becomes a string because it is part of the path.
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
      <Form className="sd-line" onSubmit={add}>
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
      </Form>
      {quotes.length > 0 ? (
        <Quotes quotes={quotes} onRemove={remove} />
      ) : (
        value && (
          <>
            <MutedText>{t('No quotes yet. Add one above, or have a mod run !quote add in chat.')}</MutedText>
            <Sample>
              <Quotes quotes={SAMPLE} onRemove={() => {}} />
            </Sample>
          </>
        )
      )}
    </SectionCard>
  );
}
