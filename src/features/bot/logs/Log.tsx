/*
 * The parts that the logs of the bot are built from: the time, the name and the outcome of an
 * entry, and the card around the list. Log takes the entries and a row function from its caller
 * and draws them through LogRows. An empty log shows samples through the same row function, so
 * they look like real entries.
 */
import './log.css';
import type { ReactNode } from 'react';
import { plainError } from '#shared/plainError/index.ts';
import { ConfirmButton, MutedText, SectionCard } from '../../../components/controls/index.ts';
import { Sample } from '../../../components/page/index.ts';
import { formatTime, t } from '../../../i18n/index.ts';

const CLOCK = { hour: 'numeric', minute: '2-digit', second: '2-digit' } as const;

export const Time = ({ at }: { at: number }) => (
  <time dateTime={new Date(at).toISOString()}>{formatTime(at, CLOCK)}</time>
);

export const Who = ({ user, nobody }: { user: string | null; nobody: string }) => (
  <span className="log-who" translate={user ? 'no' : undefined}>
    {user ? `@${user.replace(/^@/, '')}` : nobody}
  </span>
);

/**
 * What an entry must have for its outcome to be shown. The reason is optional, so a failed entry
 * without one is marked as failed but gets no line below it.
 */
interface Attempt {
  ok: boolean;
  error?: string;
}
/**
 * Prefers the plain wording that plainError has and falls back to the raw error put through t. A
 * missing or empty error is returned as it is, so nothing is translated.
 */
const reasonOf = ({ error }: Attempt) => error && (plainError(error) ?? t(error));

/** What became of it; a failure stands below in full. */
export const Outcome = ({ done, ...attempt }: Attempt & { done: string }) => (
  <span className="log-outcome" data-ok={attempt.ok} title={reasonOf(attempt)}>
    {attempt.ok ? done : t('Failed')}
  </span>
);

/**
 * LogRows turns the order round in a copy, so callers pass their list as it grows and it stays
 * unchanged.
 */
interface RowsProps<Entry> {
  /** Oldest first. */
  entries: readonly Entry[];
  row: (entry: Entry) => ReactNode;
  columns: 'sent' | 'caught';
}

/** The newest things first, in columns. */
export const LogRows = <Entry extends Attempt & { id: number }>({
  entries,
  row,
  columns,
}: RowsProps<Entry>) => (
  <ul className="log-rows" data-columns={columns}>
    {entries.toReversed().map(entry => (
      <li key={entry.id} data-failed={!entry.ok || undefined}>
        {row(entry)}
        {!entry.ok && entry.error && <p className="log-error">{reasonOf(entry)}</p>}
      </li>
    ))}
  </ul>
);

/**
 * The row function and the columns serve both the entries and the samples, which must therefore
 * have the same type.
 */
interface LogProps<Entry> extends RowsProps<Entry> {
  title: string;
  emptyText: string;
  /** What an empty list will look like. */
  samples: readonly Entry[];
  clearTitle: string;
  clearConfirm: string;
  onClear: () => void;
  /** Above the list. */
  children?: ReactNode;
}

/** All of them, with the button that clears them. */
export const Log = <Entry extends Attempt & { id: number }>({
  entries,
  title,
  emptyText,
  samples,
  clearTitle,
  clearConfirm,
  onClear,
  children,
  row,
  columns,
}: LogProps<Entry>) => (
  <SectionCard
    title={title}
    action={
      <ConfirmButton
        className="ui-btn-ghost ui-btn-sm"
        title={clearTitle}
        confirmTitle={clearConfirm}
        confirmContent={t('Click again to clear')}
        disabled={entries.length === 0}
        onConfirm={onClear}
      >
        {t('Clear log')}
      </ConfirmButton>
    }
  >
    {children}
    {entries.length === 0 ? (
      <>
        <MutedText>{emptyText}</MutedText>
        <Sample>
          <LogRows entries={samples} row={row} columns={columns} />
        </Sample>
      </>
    ) : (
      <LogRows entries={entries} row={row} columns={columns} />
    )}
  </SectionCard>
);
