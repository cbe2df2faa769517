/*
 * Answers the admin inbox routes from one state object that the caller also gets, so a test can
 * set it up and read what was done. The POST routes change that state, and summary and detail
 * build the thread anew from it for each reply. The two messages and the customer are fixed;
 * status, person, draft and rating are what moves.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { StandIn } from '../standIn.ts';

const ANN = { id: 7, email: 'ann@example.com' };
const counts = { answered: 12, handed: 2, person: 1, solvedYes: 8, costUsd: 0.0042 };

/** What the service's own people see of the help chat: two questions of one customer. */
export function answerStaff(server: StandIn) {
  const state = {
    person: { muted: false, blocked: false, helperOff: true, abuseWhy: 'swearing' },
    status: 'open',
    draft: {
      text: 'Öffne OBS und wähle die Szene.',
      textEn: 'Open OBS and pick the scene.',
      note: 'Not sure about the scene.',
    } as Record<string, unknown> | null,
    rating: 0,
    sent: [] as unknown[],
    helper: {
      on: true,
      ai: true,
      autoSend: false,
      today: counts,
      week: { ...counts, ready: 30, written: 9, solvedNo: 3, thumbsDown: 1 },
      stopped: [{ userId: 7, email: ANN.email, why: 'swearing' }],
      suggestions: [{ id: 1, title: 'Does it work on Linux?', answer: 'Not yet.', count: 4 }],
      saved: [] as object[],
    },
  };
  // Months count from zero, so 4 is May, at noon local time. A fixed time keeps the messages in
  // order, the second a minute after the first.
  const at = new Date(2026, 4, 4, 12).getTime();
  const messages = [
    {
      id: 1,
      body: 'Meine Alerts fehlen.',
      bodyEn: 'My alerts are missing.',
      lang: 'de',
      fromOwner: false,
      createdAt: at,
    },
    {
      id: 2,
      body: 'Look at the **Alerts** page.',
      fromOwner: true,
      auto: true,
      helper: 'full',
      createdAt: at + 60_000,
    },
  ];
  // A function and not a constant, because status and the person's fields have to be read at the
  // time of the request.
  const summary = () => ({
    id: 41,
    email: ANN.email,
    subject: 'My alerts are missing',
    unread: 1,
    status: state.status,
    topicLabel: 'Problem',
    updatedAt: at,
    last: messages[0],
    ...state.person,
  });
  // Only a message with a helper key gets a helperLog, so the rating shows on the second message
  // and not on the customer's own.
  const detail = () => ({
    ticket: {
      id: 41,
      subject: 'My alerts are missing',
      subjectOriginal: 'Meine Alerts fehlen',
      status: state.status,
      topicLabel: 'Problem',
      createdAt: at,
    },
    user: ANN,
    person: state.person,
    others: [{ id: 42, subject: 'A refund' }],
    messages: messages.map(one =>
      'helper' in one
        ? { ...one, helperLog: { kind: 'full', costUsd: 0.004, solved: -1, rating: state.rating } }
        : one,
    ),
    draft: state.draft,
    translator: true,
    theirLang: 'de',
  });

  server.answer('GET /api/admin/inbox', ({ query }) => {
    const filter = query.get('filter');
    // The one thread is listed under the filter need; other filters give an empty list, while the
    // count stays 1.
    return { body: { filter, counts: { need: 1 }, threads: filter === 'need' ? [summary()] : [] } };
  });
  server.answer('GET /api/admin/inbox/helper', () => ({ body: state.helper }));
  server.answer('POST /api/admin/inbox/helper', ({ body }) => {
    const action = own(body, 'action');
    if (action === 'rate') state.rating = Number(own(body, 'rating'));
    if (action === 'save') {
      const answer = {
        id: state.helper.saved.length + 1,
        title: own(body, 'title'),
        answer: own(body, 'answer'),
      };
      state.helper.saved.push(answer);
      // An answer saved from a suggestion takes that suggestion off the list: with suggestion 1
      // the list becomes empty. The comparison is strict, so an id that matches none leaves the
      // list as it was.
      state.helper.suggestions = state.helper.suggestions.filter(({ id }) => id !== own(body, 'suggestion'));
    }
    if (action === 'off') state.helper.on = false;
    return { body: state.helper };
  });
  server.answer('POST /api/admin/inbox/person', ({ body }) => {
    // Merges, so fields that the request leaves out keep their value. The object itself stays the
    // same, and later summaries and details show the change.
    Object.assign(state.person, body);
    return { body: { ok: true } };
  });
  server.answer('GET /api/admin/inbox/person', () => ({
    body: { user: ANN, tickets: [], translator: true, theirLang: 'de' },
  }));
  server.answer('GET /api/admin/inbox/ticket', () => ({ body: detail() }));
  server.answer('POST /api/admin/inbox/ticket', ({ body }) => {
    const action = toText(own(body, 'action'));
    if (action === 'solve') state.status = 'solved';
    if (action === 'reopen') state.status = 'open';
    // A dropped draft becomes an object marked hidden and not null, so the reply still has a draft
    // to carry that mark.
    if (action === 'dropDraft') state.draft = { hidden: true };
    return { body: detail() };
  });
  server.answer('POST /api/admin/inbox/send', ({ body }) => {
    state.sent.push(body);
    // Comes before the reply is built, so that detail already shows the ticket as solved. A
    // message addressed by userId gets just the ticket's id back.
    if (own(body, 'solve')) state.status = 'solved';
    return { body: own(body, 'userId') ? { ticket: { id: 41 } } : detail() };
  });
  return state;
}
