/*
 * Lists the streamer's conversations below a button for a new one. The inbox is asked for by the
 * parent and passed in whole, so this view only picks what to draw: loading, a failed load, or the
 * answer. Each row takes its subject, time and preview from its ticket summary, and opening
 * anything goes through the one onOpen callback.
 */
import { ChevronRight, PenLine } from 'lucide-react';
import { toText } from '#shared/settings/rules.ts';
import { StatusPill } from '../../../components/controls/index.ts';
import { LogoTile } from '../../../components/motion/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import type { useAnswer } from '../../../services/useAnswer.ts';
import type { InboxAnswer, TicketSummary } from '../inbox.ts';
import { plainText } from '../markup/parse.ts';
import { listTimeLabel } from '../messages/times.ts';
import { LoadErrorCard, LoadingLine, OtherHelp } from './cards.tsx';

/**
 * Describes the last message in one line and says whose it was. Automatic messages are tested
 * before fromOwner, or those from the team's side would look as if a person had typed them.
 */
function previewOf({ last, status }: TicketSummary, team: string) {
  // Without a last message there is still a line to show: the status if solved, else the team's
  // name.
  if (!last) return status === 'solved' ? t('Solved') : team;
  // The markup is stripped first, so a body that leaves no text, as when only files were sent,
  // becomes "Sent a file".
  const text = plainText(toText(last.body)) || t('Sent a file');
  if (last.auto) return t('Automatic: {text}', { text });
  return last.fromOwner ? text : t('You: {text}', { text });
}

interface ConversationRowProps {
  ticket: TicketSummary;
  team: string;
  onOpen: () => void;
}

function ConversationRow({ ticket, team, onOpen }: ConversationRowProps) {
  // A missing unread number counts as 0. Further down, "|| undefined" leaves a data attribute out
  // altogether, so styles can test for its mere presence. The number also takes the place of the
  // "Solved" pill: a solved ticket with 2 unread shows the 2, and the pill returns at 0.
  const { subject, status, unread = 0, updatedAt } = ticket;
  return (
    <li>
      <button
        type="button"
        className="help-ticket"
        data-unread={unread > 0 || undefined}
        data-solved={status === 'solved' || undefined}
        onClick={onOpen}
      >
        <LogoTile size={34} />
        <span>
          <span className="help-ticket-head">
            <span className="help-subject" translate="no">
              {plainText(subject)}
            </span>
            <time className="sd-hint">{listTimeLabel(updatedAt)}</time>
          </span>
          <span className="help-ticket-head">
            <span className="sd-hint" translate="no">
              {previewOf(ticket, team)}
            </span>
            {unread > 0 && (
              <span
                className="nav-count"
                role="img"
                aria-label={tp(unread, '{count} unread', '{count} unread')}
              >
                {unread}
              </span>
            )}
            {unread === 0 && status === 'solved' && (
              <StatusPill tone="success" dot={false}>
                {t('Solved')}
              </StatusPill>
            )}
          </span>
        </span>
      </button>
    </li>
  );
}

interface ConversationListProps {
  /**
   * Carries the value together with its error and the way to ask again, which the retry button
   * needs.
   */
  inbox: ReturnType<typeof useAnswer<InboxAnswer>>;
  /**
   * Gets either 'new' or a ticket's id as text. Ids share this one string with the word, so no
   * ticket may have the id 'new'.
   */
  onOpen: (view: string) => void;
}

/** The streamer's questions, and the way to a new one. */
export function ConversationList({ inbox, onOpen }: ConversationListProps) {
  const { value, error, isAsking, ask } = inbox;
  // Only a missing value leads to the loading line or the error card. If a later request fails
  // while a value is there, the list stays on screen and the error isn't shown here.
  if (!value) {
    return (
      <div className="help-list">
        {error ? <LoadErrorCard error={error} isAsking={isAsking} onRetry={ask} /> : <LoadingLine />}
      </div>
    );
  }
  const { tickets, open, maxOpen, blocked, name } = value;
  // With a limit of 3, a third open question disables the button and its hint tells why; solving
  // one brings it back. Being blocked goes further and replaces the button with a line of text,
  // but the conversations below can still be opened.
  const isFull = open >= maxOpen;
  return (
    <div className="help-list">
      {blocked ? (
        <p className="sd-hint">{t("You can't send messages here right now.")}</p>
      ) : (
        <button type="button" className="help-card help-new" disabled={isFull} onClick={() => onOpen('new')}>
          <PenLine size={18} aria-hidden="true" />
          <span>
            <b>{t('Send us a message')}</b>
            <span className="sd-hint">
              {isFull
                ? t('You have {max} open questions. Add to one of them, or mark one solved to ask another.', {
                    max: maxOpen,
                  })
                : t('Tell us what happened. A screenshot helps.')}
            </span>
          </span>
          <ChevronRight size={16} aria-hidden="true" />
        </button>
      )}
      {tickets.length > 0 && (
        <section aria-label={t('Your conversations')}>
          <h3 className="ui-label">{t('Your conversations')}</h3>
          <ul>
            {tickets.map(ticket => (
              <ConversationRow
                key={ticket.id}
                ticket={ticket}
                team={name}
                onOpen={() => onOpen(String(ticket.id))}
              />
            ))}
          </ul>
        </section>
      )}
      <OtherHelp />
    </div>
  );
}
