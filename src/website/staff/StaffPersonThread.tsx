/*
 * Shows one customer's questions with a message box that starts a new one. The person is read by
 * the id from the view name. Sending posts the user's id, without a ticket, and the id of the
 * ticket in the reply becomes the next view, so the team lands in the conversation it just began.
 */
import { useState } from 'react';
import { SiteLink } from '../../components/widgets/index.ts';
import { AnswerComposer } from './AnswerComposer.tsx';
import { Pending, StaffTicketRow, TranslationSwitch } from './parts.tsx';
import { personPage, type StaffPerson, staffPost } from './records.ts';
import { useStaffAnswer } from './useStaff.ts';

const READ_MS = 30_000;

interface StaffPersonThreadProps {
  id: string;
  /**
   * With replace set, the new view is to take the place of this one instead of being added after
   * it.
   */
  onOpen: (view: string, move?: { replace: boolean }) => void;
}

/** All questions of one customer, and a new one that the team begins. */
export function StaffPersonThread({ id, onOpen }: StaffPersonThreadProps) {
  const { value, error } = useStaffAnswer<StaffPerson>(`/person?id=${id}`, READ_MS);
  // The choice goes along with each message, also when the switch isn't drawn. It's drawn only if
  // there is both a translator and a known language for the customer.
  const [translates, setTranslates] = useState(true);
  if (!value) return <Pending error={error} />;
  const { user, tickets, translator, theirLang } = value;
  return (
    <div className="help-staff" translate="no">
      <div className="help-list">
        <h3>{user.email}</h3>
        <SiteLink to={personPage(user.id)}>See the customer</SiteLink>
        {tickets.length === 0 && (
          <p className="sd-hint">
            No questions from them yet. Write below to start one: it shows on their dashboard.
          </p>
        )}
        <ul>
          {tickets.map(ticket => (
            <StaffTicketRow key={ticket.id} ticket={ticket} onOpen={() => onOpen(String(ticket.id))} />
          ))}
        </ul>
      </div>
      <AnswerComposer
        placeholder={`Start a new conversation with ${user.email}`}
        uploadUrl={`/api/admin/inbox/files?userId=${user.id}`}
        tools={
          translator &&
          theirLang && <TranslationSwitch lang={theirLang} on={translates} onChange={setTranslates} />
        }
        onSend={async (body, files) => {
          // It's userId that makes this a new conversation; an answer in StaffQuestion posts to
          // the same path with ticketId.
          const message = { userId: user.id, body, files, translate: translates };
          const { ticket } = await staffPost<{ ticket: { id: number } }>('/send', message);
          // Runs once the post has resolved. Were it to reject, the page would stay and the
          // rejection would go on to the composer. Ids are numbers in the data but views are text,
          // hence String.
          onOpen(String(ticket.id), { replace: true });
        }}
      />
    </div>
  );
}
