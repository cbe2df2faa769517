/*
 * Draws the part of a timer card where its messages are typed, added, removed and put in an order.
 * It keeps no copy of them: each edit builds a new array from the rows on screen and hands it up
 * through onChange, and the next draw shows what came back. The order menu appears from the second
 * message on, since a single one has nothing to rotate with.
 */
import { useRef } from 'react';
import type { BotTimer } from '#shared/settings/sendaroBot/index.ts';
import { SelectMenu, tellIfFull, useNewRow } from '../../../components/controls/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { optionsOf } from '../parts/choices.ts';
import { RemoveButton } from '../parts/EntryCard.tsx';
import { ReplyInput } from '../parts/ReplyInput.tsx';
import { BotRow } from '../parts/rows.tsx';
import { TIMER_TOKENS } from '../parts/tokens.ts';

/** A timer answers no viewer. */
const NOBODY = { user: '', sender: '', touser: '', target: '', args: '' };

/** The store keeps no more. */
const MOST = 30;

const ORDERS = [
  {
    value: 'sequential',
    label: msg('In order'),
    hint: msg('Cycle messages top to bottom, repeating.'),
  },
  {
    value: 'random',
    label: msg('Random (no repeat)'),
    hint: msg('Pick at random, never the same one twice in a row.'),
  },
] as const;

interface MessagesProps {
  timer: BotTimer;
  onChange: (fields: Partial<BotTimer>) => void;
}

export function Messages({ timer: { messages, cycleMode }, onChange }: MessagesProps) {
  // The store drops blank ones; the box for the first stays.
  const shown = messages.length > 0 ? messages : [''];
  const list = useRef<HTMLUListElement>(null);
  // It is given the row count of this draw, and add calls what it returns just before the list
  // grows by one.
  const expectRow = useNewRow(list, shown.length);
  // This also guards the lower end: a lone row has no remove button, so removing goes from two
  // rows to one and stops there.
  const isMany = shown.length > 1;

  function add() {
    if (tellIfFull(shown, MOST)) return;
    expectRow();
    // Built from shown and not from messages. With nothing stored, shown is [''] and this gives
    // ['', ''], so a second row appears; from messages it would give [''], which draws the same
    // single box as before.
    onChange({ messages: [...shown, ''] });
  }

  return (
    <section className="bot-group">
      <h3>{isMany ? t('Messages ({count})', { count: shown.length }) : t('Messages')}</h3>
      <ul ref={list} className="sd-list bot-messages">
        {shown.map((text, index) => (
          <li key={index}>
            <ReplyInput
              value={text}
              tokens={TIMER_TOKENS}
              samples={NOBODY}
              ariaLabel={t('Message {number}', { number: index + 1 })}
              onChange={next => onChange({ messages: shown.with(index, next) })}
            />
            {isMany && (
              <RemoveButton
                title={t('Remove message')}
                onRemove={() => onChange({ messages: shown.toSpliced(index, 1) })}
              />
            )}
          </li>
        ))}
      </ul>
      <button
        type="button"
        className="ui-btn-secondary ui-btn-sm"
        title={t('Add more than one to rotate between them.')}
        onClick={add}
      >
        {t('+ Add message')}
      </button>
      {isMany && (
        <BotRow label={t('Order')}>
          <SelectMenu
            size="md"
            value={cycleMode}
            options={optionsOf(ORDERS)}
            onChange={mode => onChange({ cycleMode: mode })}
          />
        </BotRow>
      )}
    </section>
  );
}
