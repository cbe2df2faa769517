/*
 * Shows one question with its messages, the suggested answer and the box to reply in. The detail
 * read from '/ticket' feeds all of it. Actions on the question and sent answers bring back a full
 * new detail, which replaces the old one; changes to the person, and those made inside child
 * parts, lead to a new read instead. A suggested answer reaches the box through the seed, so the
 * team can still edit it before sending.
 */
import { Languages } from 'lucide-react';
import { useState } from 'react';
import { FailureLine } from '../../components/controls/index.ts';
import { SiteLink } from '../../components/widgets/index.ts';
import type { Seed } from '../../features/help/composer/useComposer.ts';
import { MessageList } from '../../features/help/messages/MessageList.tsx';
import { listTimeLabel } from '../../features/help/messages/times.ts';
import { AnswerComposer } from './AnswerComposer.tsx';
import { AnswerLog } from './AnswerLog.tsx';
import { Pending, PersonControls, TicketStatus, TranslationSwitch } from './parts.tsx';
import { type AutoAnswerLog, personPage, type StaffTicketDetail, staffPost } from './records.ts';
import { SuggestedAnswer } from './SuggestedAnswer.tsx';
import { useChange, useStaffAnswer } from './useStaff.ts';

const READ_MS = 10_000;
/**
 * A customer with six other questions gets links to the first four, in the order they came; the
 * other two aren't mentioned.
 */
const MOST_OTHERS = 4;

interface HeadProps {
  detail: StaffTicketDetail;
  isBusy: boolean;
  error: string;
  onAct: (action: string) => void;
  onOpen: (view: string) => void;
  /**
   * For changes made by PersonControls, which posts by itself and so leaves the detail here out of
   * date.
   */
  onChanged: () => void;
}

/**
 * Keeps no state: busy and error are those of the page's own changes. PersonControls inside it has
 * its own pair, so a failed mute is told beside its buttons and not in the line at the bottom.
 */
function Head({ detail, isBusy, error, onAct, onOpen, onChanged }: HeadProps) {
  const { ticket, user, person, others, spam } = detail;
  const { subject, subjectOriginal, status, topicLabel, createdAt, byOwner } = ticket;
  const isSolved = status === 'solved';
  const button = (text: string, act: () => void, title?: string) => (
    <button
      type="button"
      className="ui-btn-secondary ui-btn-sm"
      title={title}
      disabled={isBusy}
      onClick={act}
    >
      {text}
    </button>
  );
  // Solve and Reopen trade places by status. Spam is offered only while the question is neither
  // spam, solved nor marked byOwner; taking it back out of Spam is done in the banner further down
  // the page.
  return (
    <div className="help-question sd-list" translate="no">
      <p className="sd-hint">
        {user.email} · <SiteLink to={personPage(user.id)}>See the customer</SiteLink>
      </p>
      <h3>
        {subject}
        {subjectOriginal && (
          <span title={`Translated to English. They wrote: ${subjectOriginal}`}>
            <Languages size={13} aria-hidden="true" />
          </span>
        )}
      </h3>
      <div className="sd-line">
        <TicketStatus status={status} />
        <span className="sd-hint">
          {topicLabel} · {listTimeLabel(createdAt)}
        </span>
        {isSolved ? button('Reopen', () => onAct('reopen')) : button('Solve', () => onAct('solve'))}
        {!spam &&
          !isSolved &&
          !byOwner &&
          button('Spam', () => onAct('spam'), 'Move it to Spam: no count and no email for it')}
        <PersonControls userId={user.id} person={person} onChanged={onChanged} />
      </div>
      {others.length > 0 && (
        <p className="sd-hint">
          Their other questions:{' '}
          {others.slice(0, MOST_OTHERS).map(({ id, subject: other }) => (
            <button key={id} type="button" className="sd-link" onClick={() => onOpen(String(id))}>
              {other}
            </button>
          ))}
        </p>
      )}
      {error && <FailureLine>{error}</FailureLine>}
    </div>
  );
}

interface StaffQuestionProps {
  id: string;
  onOpen: (view: string) => void;
}

/** One customer's question, with everything that helps to answer it. */
export function StaffQuestion({ id, onOpen }: StaffQuestionProps) {
  const { value, error, ask, set } = useStaffAnswer<StaffTicketDetail>(`/ticket?id=${id}`, READ_MS);
  const change = useChange();
  const { isBusy, run, forget } = change;
  const [translates, setTranslates] = useState(true);
  // The count makes each use a new seed even when the text is the same: using "Hi" twice gives n 1
  // and then n 2, so the second press can be told from the first.
  const [seed, setSeed] = useState<Seed>({ text: '', n: 0 });
  // Stays below the hooks, which must run on every render. The functions after it can rely on the
  // value.
  if (!value) return <Pending error={error} />;

  const { ticket, user, person, messages, draft, spam, translator, theirLang } = value;
  // Both are needed, a translator and a language to translate to. The switch below is drawn under
  // this condition, which is why theirLang can be asserted there.
  const canTranslate = Boolean(translator && theirLang);
  // Posts an action on this question, with any fields beside it: a rewrite sends { id, action:
  // 'revise', ask: 'Shorter' }. SuggestedAnswer uses the result to decide whether its form may
  // close; Head ignores it.
  async function act(action: string, fields: object = {}) {
    const answer = await run(() =>
      staffPost<StaffTicketDetail>('/ticket', { id: ticket.id, action, ...fields }),
    );
    // The reply is the whole detail, so status, draft and messages change in one go.
    if (answer) set(answer);
    return answer !== null;
  }
  // Handed to the parts that make their own changes, Head and AnswerLog. They report no new
  // detail, so it has to be read again.
  function reload() {
    forget();
    void ask();
  }
  // The reply here isn't a ticket detail, so it's used only as a sign of success before asking
  // again. The banner that calls this goes away once helperOff is false or the person is blocked.
  const changePerson = async (fields: object) => {
    if (await run(() => staffPost('/person', { userId: user.id, ...fields }))) void ask();
  };
  const button = (text: string, onClick: () => void) => (
    <button type="button" className="ui-btn-secondary ui-btn-sm" disabled={isBusy} onClick={onClick}>
      {text}
    </button>
  );

  return (
    <div className="help-staff" translate="no">
      <Head
        detail={value}
        isBusy={isBusy}
        error={change.error}
        onAct={act}
        onOpen={onOpen}
        onChanged={reload}
      />
      {person.helperOff && !person.blocked && (
        <div className="help-banner">
          <span>
            Automatic answers stopped for them{person.abuseWhy && `: ${person.abuseWhy}`}. You decide.
          </span>
          {button('Let it answer again', () => changePerson({ helperOff: false }))}
          {button('Block', () => changePerson({ blocked: true, muted: true }))}
        </div>
      )}
      <MessageList
        ownerSide
        messages={messages}
        otherName={user.email}
        logOf={message => {
          // Messages without a log give undefined, and nothing is drawn under them. The cast is
          // needed to give the log its staff type, and isn't a check of what's in it.
          const log = message.helperLog as AutoAnswerLog | undefined;
          return log && <AnswerLog message={message} log={log} onChanged={reload} />;
        }}
        after={
          <SuggestedAnswer
            draft={draft}
            isBusy={isBusy}
            onUse={text => setSeed({ text, n: seed.n + 1 })}
            onAct={act}
          />
        }
      />
      {spam && (
        <div className="help-banner">
          <span>In Spam: {spam.why}</span>
          {button('Not spam', () => act('notSpam'))}
        </div>
      )}
      <AnswerComposer
        seed={seed}
        placeholder={`Answer ${user.email}${canTranslate && translates ? ' in English' : ''}`}
        uploadUrl={`/api/admin/inbox/files?userId=${user.id}`}
        also={ticket.status === 'solved' ? undefined : { label: 'Send and solve', extra: { solve: true } }}
        tools={
          canTranslate && <TranslationSwitch lang={theirLang!} on={translates} onChange={setTranslates} />
        }
        onSend={async (body, files, extra) => {
          // The order matters: extra comes last, so "Send and solve" with { solve: true }
          // overrides the false before it. A plain send has no extra, and spreading undefined adds
          // nothing, so solve stays false.
          const message = { ticketId: ticket.id, body, files, solve: false, translate: translates, ...extra };
          // Doesn't go through run, so a rejection reaches the composer and not the error line in
          // Head. On success the reply shows the sent message without waiting for the next read.
          set(await staffPost<StaffTicketDetail>('/send', message));
          forget();
        }}
      />
    </div>
  );
}
