/*
 * Runs a help chat in memory: tickets with their messages, and the files attached to them. A file
 * is uploaded first and gets an id, and a message then names the ids it carries. Routes act for
 * the streamer and reach only the tickets of the account that asks, while the returned methods let
 * a test speak as the team, as the automatic helper or as the streamer earlier on. Read marks
 * follow from these steps: opening a ticket marks the answers as read, and an answer marks the
 * streamer's messages.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { Answer } from '../standIn.ts';
import type { Account, SignIns } from './signIns.ts';

interface Sent {
  name: string;
  type: string;
  bytes: Buffer;
}
/**
 * Without readAt the other side has not read it yet.
 */
interface Message {
  id: number;
  body: string;
  fromOwner: boolean;
  createdAt: number;
  readAt?: number;
  auto?: boolean;
  helper?: string;
  files: object[];
}
interface Ticket {
  id: number;
  owner: Account;
  subject: string;
  status: string;
  handed: boolean;
  /** The automatic helper is at work. */
  helperWriting: boolean;
  messages: Message[];
}

const TYPES: Record<string, string> = {
  png: 'image/png',
  svg: 'image/svg+xml',
  mp4: 'video/mp4',
  mp3: 'audio/mpeg',
  html: 'text/html',
};
const MOST_OPEN = 3;

/** The help chat, with files that anybody may have sent, and the speed test. */
export function createHelp({ answer, accounts }: SignIns) {
  const files = new Map<string, Sent>();
  const tickets: Ticket[] = [];
  const state = {
    blocked: false,
    /** What files are refused for. */
    refusal: '',
  };
  let messages = 0;

  // Gives a list of one or none, so that flatMap drops ids which no upload has made.
  const recordOf = (id: unknown) => {
    const file = files.get(toText(id));
    return file
      ? [
          {
            id,
            name: file.name,
            type: file.type,
            bytes: file.bytes.length,
            url: `/api/inbox/files/${id}`,
          },
        ]
      : [];
  };
  // Writes as the team unless more says otherwise, since more is spread last. Message numbers run
  // on across all tickets.
  function write(ticket: Ticket, body: string, more: Partial<Message> = {}) {
    const message = { id: ++messages, body, fromOwner: true, createdAt: Date.now(), files: [], ...more };
    // An answer shows that the streamer's messages were read. Those marked earlier keep their
    // first time.
    if (message.fromOwner) for (const one of ticket.messages) if (!one.fromOwner) one.readAt ??= Date.now();
    ticket.messages.push(message);
  }
  const fromStreamer = (ticket: Ticket, body: unknown) =>
    write(ticket, toText(own(body, 'body')), {
      fromOwner: false,
      files: (own(body, 'files') as unknown[]).flatMap(recordOf),
    });

  // Only what the team or the helper wrote can be unread here, as the count is meant for the
  // streamer.
  const isUnread = ({ fromOwner, readAt }: Message) => fromOwner && !readAt;
  const summary = ({ id, subject, status, messages }: Ticket) => ({
    id,
    subject,
    status,
    last: messages.at(-1),
    unread: messages.filter(isUnread).length,
    updatedAt: messages.at(-1)?.createdAt,
  });
  // Leaves out the owner, which is the whole account object.
  const thread = ({ id, subject, status, handed, helperWriting, messages }: Ticket): Answer => ({
    body: { ticket: { id, subject, status, handed, helperWriting }, messages, name: 'Sendaro' },
  });
  const mine = (account: Account) => tickets.filter(({ owner }) => owner === account);
  // Every status but "solved" takes up one of the open places.
  const openOf = (account: Account) => mine(account).filter(({ status }) => status !== 'solved');

  function begin(subject: string, owner = accounts[0]!) {
    // The first ticket is 41 and the second 42. As the number comes from the length of the list,
    // tickets must stay in it, solved ones too.
    const ticket: Ticket = {
      id: tickets.length + 41,
      owner,
      subject,
      status: 'open',
      handed: false,
      helperWriting: false,
      messages: [],
    };
    tickets.push(ticket);
    return ticket;
  }
  // Finds the ticket, lets respond change it and then sends the thread, so the answer shows the
  // change already. A ticket of another account gets the same 404 as one that does not exist.
  function forTicket(route: string, respond: (ticket: Ticket, body: unknown) => void) {
    answer(route, ({ account, params, body }) => {
      const ticket = mine(account).find(({ id }) => String(id) === params.id);
      if (!ticket) return { status: 404, body: { error: 'That question is gone.' } };
      respond(ticket, body);
      return thread(ticket);
    });
  }

  // The newest ticket comes first. Only the mapped list is reversed, so the stored order stays.
  answer('GET /inbox', ({ account }) => ({
    body: {
      tickets: mine(account).map(summary).reverse(),
      open: openOf(account).length,
      maxOpen: MOST_OPEN,
      blocked: state.blocked,
      name: 'Sendaro',
    },
  }));
  answer('POST /inbox/tickets', ({ account, body }) => {
    // With three open the next question is refused, until one of them is solved.
    if (openOf(account).length >= MOST_OPEN)
      return { status: 409, body: { error: 'You have 3 open questions.' } };
    // The first 60 characters of the message become the subject. A message of files alone has no
    // text and is called "A file".
    const ticket = begin(toText(own(body, 'body')).slice(0, 60) || 'A file', account);
    fromStreamer(ticket, body);
    return { body: { ticket: { id: ticket.id } } };
  });
  // Reading changes the ticket: after this request its unread count in the inbox is 0.
  forTicket('GET /inbox/tickets/:id', ticket => {
    for (const message of ticket.messages) if (isUnread(message)) message.readAt = Date.now();
  });
  forTicket('POST /inbox/tickets/:id', (ticket, body) => {
    // Writing into a solved ticket opens it again.
    ticket.status = 'open';
    fromStreamer(ticket, body);
  });
  forTicket('POST /inbox/tickets/:id/solve', ticket => {
    ticket.status = 'solved';
  });
  forTicket('POST /inbox/tickets/:id/person', ticket => {
    ticket.handed = true;
    // Counts as unread until the ticket is next opened, like any other answer.
    write(ticket, 'A person of the team will answer you.', { auto: true });
  });

  answer('POST /inbox/files', ({ body, query }) => {
    if (state.refusal) return { status: 415, body: { error: state.refusal } };
    const id = `file-${files.size + 1}`;
    const name = query.get('name') ?? 'file.html';
    // The type follows from what is after the last dot, in small letters only: "clip.final.mp4" is
    // a video, "A.PNG" is plain bytes.
    const type = TYPES[name.split('.').at(-1)!] ?? 'application/octet-stream';
    files.set(id, { name, type, bytes: body as Buffer });
    return { body: { file: recordOf(id)[0] } };
  });
  answer('GET /inbox/files/:id', ({ params, headers }): Answer => {
    const file = files.get(params.id!);
    if (!file) return { status: 404 };
    const { type, bytes } = file;
    // Only a range with both ends is understood. Without a header, or with one such as "bytes=0-",
    // both stay undefined.
    const [, from, to] = /^bytes=(\d+)-(\d+)$/.exec(headers.range ?? '') ?? [];
    // These are still texts, so a start of "0" counts as given.
    if (!from || !to) return { headers: { 'content-type': type }, body: bytes };
    // The last byte of a range belongs to it, but subarray stops before its end, hence the + 1:
    // "bytes=0-99" of 250 bytes sends 100 of them, marked "bytes 0-99/250".
    return {
      status: 206,
      headers: { 'content-type': type, 'content-range': `bytes ${from}-${to}/${bytes.length}` },
      body: bytes.subarray(Number(from), Number(to) + 1),
    };
  });

  return {
    files,
    tickets,
    state,
    /** A question that the streamer asked before. */
    ask(subject: string, body = subject) {
      // Belongs to the first account and skips the limit on open questions, which only the route
      // checks.
      const ticket = begin(subject);
      write(ticket, body, { fromOwner: false });
      return ticket;
    },
    /** Somebody of the team answers. */
    reply: (ticket: Ticket, body: string) => write(ticket, body),
    /** The automatic helper does. */
    replyByHelper(ticket: Ticket, body: string) {
      // The helper is done once its answer is there, so the next thread no longer shows it at
      // work.
      ticket.helperWriting = false;
      write(ticket, body, { helper: 'full' });
    },
  };
}
