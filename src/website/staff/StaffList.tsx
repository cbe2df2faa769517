/*
 * Lists the questions under one filter, with a card above them that sums up automatic answering.
 * The card and the list read separately, so neither waits for the other. The parent holds the
 * filter: a new one changes the path and asks at once, and rows are held back until an answer for
 * that very filter is in.
 */
import { Sparkles } from 'lucide-react';
import { useEffect } from 'react';
import { verbatim } from '#shared/msg.ts';
import { SegmentedControl } from '../../components/controls/index.ts';
import { Pending, StaffTicketRow } from './parts.tsx';
import {
  type AutoAnswerSettings,
  FILTERS,
  type Filter,
  handedOver,
  money,
  type QuestionList,
} from './records.ts';
import { useStaffAnswer } from './useStaff.ts';

const LIST_MS = 15_000;
const HELPER_MS = 60_000;

/**
 * Only filters that need more than the plain 'Nothing here.' have an entry; the list falls back to
 * that for the rest.
 */
const NOTHING: Partial<Record<Filter, string>> = {
  need: verbatim(
    'Nothing waiting on you. To write to someone, open them on the Customers page and press Message.',
  ),
  spam: verbatim('No spam. Messages your Claude Code thinks are spam land here, with no count and no email.'),
};

function AutoAnswerRow({ onOpen }: { onOpen: () => void }) {
  const { value } = useStaffAnswer<AutoAnswerSettings>('/helper', HELPER_MS);
  // The card stays away until its figures are in, and an error isn't told here, so trouble with it
  // leaves the list usable.
  if (!value) return null;
  const { on, ai, today, stopped, suggestions } = value;
  // A tail with its own separator, as it's joined straight to the sentence. With 5 answered, 2
  // handed over and no ai, the line reads "Today: 5 answered, 2 handed to you · ready-made answers
  // only for now".
  const cost = ai ? `, ${money(today.costUsd)}` : ' · ready-made answers only for now';
  return (
    <button type="button" className="help-card" data-off={!on || undefined} translate="no" onClick={onOpen}>
      <Sparkles size={18} aria-hidden="true" />
      <span>
        <span className="sd-line">
          <b>Automatic answers</b>
          {stopped.length > 0 && <span data-tone="danger">{stopped.length} stopped, waiting on you</span>}
          {suggestions.length > 0 && <span data-tone="accent">{suggestions.length} new suggested</span>}
        </span>
        <span className="sd-hint">
          {on
            ? `Today: ${today.answered} answered, ${handedOver(today)} handed to you${cost}`
            : 'Off: every question waits for you.'}
        </span>
      </span>
      <span className="sd-link">Manage</span>
    </button>
  );
}

interface StaffListProps {
  filter: Filter;
  onFilter: (filter: Filter) => void;
  /**
   * Gets 'helper' from the card, or the id of a question as text from a row.
   */
  onOpen: (view: string) => void;
}

/** Every customer's questions. */
export function StaffList({ filter, onFilter, onOpen }: StaffListProps) {
  // The filter is part of the path. The effect below asks on the first render and again whenever
  // the filter changes.
  const { value, error, ask } = useStaffAnswer<QuestionList>(`?filter=${filter}`, LIST_MS);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another filter is another question.
  useEffect(() => void ask(), [ask, filter]);
  // Right after a switch the value can still be the former filter's. Going from 'need' to 'spam',
  // 'need' doesn't equal 'spam', so this is null and Pending shows instead of the wrong rows. An
  // empty list is something else: it has been read, and gets its hint.
  const threads = value?.filter === filter ? value.threads : null;
  return (
    <div className="help-list" translate="no">
      <AutoAnswerRow onOpen={() => onOpen('helper')} />
      <SegmentedControl<Filter>
        ariaLabel="Questions"
        value={filter}
        options={Object.entries(FILTERS).map(([id, label]) => {
          // The counts are taken from the value even when its filter is the former one, so the
          // numbers don't flicker during a switch. A count of 3 adds " (3)"; zero or none leaves
          // the bare label.
          const count = value?.counts[id as Filter];
          return { value: id as Filter, label: count ? `${label} (${count})` : label };
        })}
        onChange={onFilter}
      />
      {!threads && <Pending error={error} />}
      {threads?.length === 0 && <p className="sd-hint sd-empty">{NOTHING[filter] ?? 'Nothing here.'}</p>}
      <ul>
        {threads?.map(ticket => (
          <StaffTicketRow key={ticket.id} ticket={ticket} onOpen={() => onOpen(String(ticket.id))} />
        ))}
      </ul>
    </div>
  );
}
