/*
 * Runs one support conversation, from an empty greeting to a thread that is polled for news.
 * useAnswer holds the thread: polling refreshes it, and both act and send replace it with what the
 * service returns after a change. The first message takes another path: it creates a ticket and
 * hands its id to the parent through onBegun, and the thread is read once that id comes back as a
 * prop. Afterwords picks the next step to offer from the ticket's state and its last message.
 */
import { useEffect, useState } from 'react';
import { LogoTile } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { sitePost } from '../../../services/siteApi.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { ChatComposer } from '../composer/ChatComposer.tsx';
import { changeThread, readThread, type TicketThread } from '../inbox.ts';
import { plainText } from '../markup/parse.ts';
import { MessageList } from '../messages/MessageList.tsx';
import { isHelperAnswer } from '../messages/types.ts';
import { DiscordChip, isUnreachable, LoadErrorCard, LoadingLine } from './cards.tsx';
import { Greeting } from './SignInPrompt.tsx';

const READ_MS = 10_000;
const WRITING_MS = 2500;

const IDEA =
  /\b(?:idea|suggest|suggestion|feature|could you add|please add|wish|would be (?:nice|cool|great))\b/i;
export const pickTopic = (text: string) => (IDEA.test(text) ? 'idea' : 'problem');

/** "Sendaro" alone would be the app. */
const teamName = (name: string) => (name && name !== 'Sendaro' ? name : t('Sendaro team'));

/** The automatic helper is at work. */
const HelperWritingIndicator = () => (
  <div className="help-message" data-last role="status">
    <LogoTile size={28} />
    <div>
      <span className="help-bubble help-dots" aria-hidden="true">
        <i />
        <i />
        <i />
      </span>
      <div className="help-foot">{t('Sendaro helper is writing an answer…')}</div>
    </div>
  </div>
);

interface AfterwordsProps {
  thread: TicketThread;
  /**
   * Locks the buttons while a change is under way, so that a second press can't send it twice.
   */
  isBusy: boolean;
  onSolve: () => void;
  onPerson: () => void;
}

/** What may come next, under the last message. */
function Afterwords({ thread, isBusy, onSolve, onPerson }: AfterwordsProps) {
  // The order of the checks matters. A solved ticket offers nothing, whatever came last, and a
  // helper at work hides the questions, since its answer is about to change what fits.
  const { ticket, messages } = thread;
  const last = messages.at(-1);
  if (ticket.status === 'solved') return null;
  if (ticket.helperWriting) return <HelperWritingIndicator />;
  if (!last) return null;

  const button = (text: string, act: () => void) => (
    <button type="button" className="ui-btn-secondary ui-btn-sm" disabled={isBusy} onClick={act}>
      {text}
    </button>
  );
  const isAnswer = isHelperAnswer(last);
  // Asked only until the ticket is handed on; after that, a helper's answer in last place falls
  // through to the null at the end.
  if (isAnswer && !ticket.handed) {
    return (
      <div className="help-after">
        <p>{t('Did this solve it?')}</p>
        {button(t('Yes, thanks'), onSolve)}
        {button(t('No, ask a person'), onPerson)}
      </div>
    );
  }
  // The streamer spoke last, or an automatic message that is no helper's answer did: nobody has
  // answered yet, so there is nothing to mark as solved.
  if (!isAnswer && (!last.fromOwner || last.auto)) {
    return (
      <div className="help-after">
        <p>{t('Other streamers in our Discord might know this one too.')}</p>
        <DiscordChip />
      </div>
    );
  }
  // What is left from the team's side was typed by a person.
  if (last.fromOwner && !last.auto) {
    return (
      <div className="help-after">
        <p>{t('Is this solved?')}</p>
        {button(t("Yes, it's solved"), onSolve)}
      </div>
    );
  }
  return null;
}

interface ConversationProps {
  /** Null until the first message is sent. */
  id: string | null;
  /**
   * Gets the new ticket's id as text, once the service has accepted the first message.
   */
  onBegun: (id: string) => void;
  onSubject: (subject: string) => void;
  onBack: () => void;
}

/** One question to the Sendaro team, from its first message on. */
export function Conversation({ id, onBegun, onSubject, onBack }: ConversationProps) {
  const path = `/tickets/${encodeURIComponent(id ?? '')}`;
  const { value, error, isAsking, ask, set } = useAnswer(() => readThread(path));
  // Asks every 2.5 seconds while the helper writes, so that its answer appears soon, and every 10
  // seconds otherwise. Without an id there is no thread to ask for.
  usePoll(ask, id ? (value?.ticket.helperWriting ? WRITING_MS : READ_MS) : null);
  const [isBusy, setBusy] = useState(false);
  const [actError, setActError] = useState<Error | null>(null);
  // Keeps its first value on purpose. When the id arrives, the thread isn't loaded yet; with a
  // live comparison the composer would vanish for that moment and take the text being typed with
  // it.
  const [wasNew] = useState(id === null);
  const subject = plainText(value?.ticket.subject ?? '');
  // Reports an empty subject until the thread is there. onSubject is a dependency, so a parent
  // that passes a new function on each render makes this run each time.
  useEffect(() => onSubject(subject), [onSubject, subject]);
  // Whatever came since then has replaced it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new answer is the reason.
  useEffect(() => setActError(null), [value]);

  // Catches its own failure, so the buttons can call it without waiting for it, and the busy flag
  // is cleared either way. The failure shows above the thread until a new value arrives.
  async function act(what: string, body: object) {
    setBusy(true);
    try {
      set(await changeThread(`${path}/${what}`, body));
    } catch (failure) {
      setActError(failure as Error);
    }
    setBusy(false);
  }

  // Unlike act, lets a failure through to the composer, which called it.
  async function send(body: string, files: string[]) {
    // A message to an existing ticket brings back the whole thread, so it shows without waiting
    // for the next poll.
    if (id) return set(await changeThread(path, { body, files }));
    const topic = pickTopic(body);
    const { ticket } = await sitePost<Pick<TicketThread, 'ticket'>>(
      '/api/inbox/tickets',
      { topic, body, files },
      { ticket: {} },
    );
    onBegun(String(ticket.id));
  }

  // A loaded thread wins even if the latest request failed, so its messages stay readable. An id
  // without a thread means loading or a failed load; neither means a conversation not yet begun.
  function talk() {
    if (value) {
      return (
        <MessageList
          team
          messages={value.messages}
          otherName={teamName(value.name)}
          after={
            <Afterwords
              thread={value}
              isBusy={isBusy}
              onSolve={() => act('solve', {})}
              onPerson={() => act('person', { notSolved: true })}
            />
          }
        />
      );
    }
    if (id) {
      return (
        <div className="help-list">
          {error ? (
            <LoadErrorCard error={error} isAsking={isAsking} onBack={onBack} onRetry={ask} />
          ) : (
            <LoadingLine />
          )}
        </div>
      );
    }
    return (
      <MessageList
        team
        messages={[]}
        otherName=""
        before={
          <Greeting
            text={t(
              'Hi! Ask us anything, or tell us what went wrong. A screenshot helps. We answer here and by email.',
            )}
          />
        }
      />
    );
  }

  // Needs a loaded thread: before that, the error card in talk() already tells of a failed load. A
  // failed action goes ahead of a failed poll.
  const problem = value && (actError ?? error);
  return (
    <>
      {problem && (
        <p className="help-problem" role="alert" title={problem.message}>
          {isUnreachable(problem) ? t("We can't reach Sendaro right now") : problem.message}
        </p>
      )}
      {talk()}
      {/* The same box from the first message on: what is typed while that is sent is the second. */}
      {(value || wasNew) && (
        <ChatComposer
          focus={wasNew}
          draft={id ?? 'new'}
          uploadUrl="/api/inbox/files"
          placeholder={t('Write a message…')}
          note={
            value?.ticket.status === 'solved'
              ? t('You marked this solved. Writing here opens it again.')
              : undefined
          }
          onSend={send}
        />
      )}
    </>
  );
}
