import { own } from '#shared/settings/rules.ts';
import { createModel } from './model.ts';
import { createAccount } from './sendaro/account.ts';
import { createBotCopies } from './sendaro/botCopy.ts';
import { createChannelPage } from './sendaro/channelPage.ts';
import { createCopies } from './sendaro/copies.ts';
import { createHelp } from './sendaro/help.ts';
import { createLiveLink } from './sendaro/liveLink.ts';
import { createNoticeChoices } from './sendaro/noticeChoices.ts';
import { createRelay } from './sendaro/relay.ts';
import { createSignIns } from './sendaro/signIns.ts';
import { createSpeedTest } from './sendaro/speedTest.ts';
import { createTeams } from './sendaro/team.ts';
import { createUploadsKept } from './sendaro/uploads.ts';
import { startStandIn } from './standIn.ts';

interface Bug {
  /** The key of the PC that sent it. */
  key: string;
  report: Record<string, unknown>;
  status: string;
  messages: { id: number; fromOwner: boolean; body: string; at: number }[];
  /** The streamer has been shown the fix. */
  seen: boolean;
  /** Where the fix arrives, and since when. */
  fixIn?: string;
  fixedAt?: number;
}

/**
 * Whoever did not write last is waited for: after a message of the owner it is "them", after one
 * of the streamer "owner". Without messages the result is undefined, and JSON leaves the field
 * out.
 */
const waitingFor = (last?: { fromOwner: boolean }) => last && (last.fromOwner ? 'them' : 'owner');

/** The Sendaro service: publishes rules, takes reports, knows what became of each bug, and keeps an account. */
export async function startSendaro() {
  const state = {
    rules: [] as unknown[],
    crashes: [] as Record<string, string>[],
    events: [] as { label: string; kind: string; detail?: string }[],
    pictures: [] as { name: string; size: number }[],
    bugs: new Map<number, Bug>(),
    /** What the website says of its plugin for OBS; null before there was one. */
    plugin: null as { file: string; version: string; bytes: number; source: string } | null,
  };
  const server = await startStandIn();
  // A wrong key and an unknown number look the same to the caller. The result may be null or
  // undefined, as a missing bug and a missing key compare as equal, so callers test only whether
  // there is one.
  const bugOf = (body: unknown, key: unknown) => {
    const bug = state.bugs.get(Number(own(body, 'id')));
    return bug?.key === key ? bug : null;
  };
  // Picks the fields by name, so that the key, the report itself and the seen mark stay out of the
  // answer.
  const statusOf = (id: number, { status, messages, fixIn, fixedAt }: Bug) => ({
    id,
    status,
    messages,
    fixIn,
    fixedAt,
    waiting: waitingFor(messages.at(-1)),
  });
  // Both event routes end up in the same list, in order of arrival.
  const takeEvents = (body: unknown) => {
    state.events.push(...(own(body, 'events') as typeof state.events));
    return {};
  };

  server.answer('GET /api/app-rules', () => ({ body: { rules: state.rules } }));
  server.answer('POST /api/client-error', ({ body }) => {
    state.crashes.push(body as Record<string, string>);
    return {};
  });
  server.answer('POST /api/install-events', ({ body }) => takeEvents(body));
  server.answer('POST /api/pc/activity', ({ body }) => takeEvents(body));
  server.answer('POST /api/bugs/files', ({ query, headers }) => {
    // The size is what the request's header declares, and the picture itself is not kept. It is
    // added before its id is made, so the first one is "picture-1".
    state.pictures.push({ name: query.get('name') ?? '', size: Number(headers['content-length']) });
    return { body: { file: { id: `picture-${state.pictures.length}` } } };
  });
  server.answer('POST /api/bugs', ({ body, headers }) => {
    // Counts on bugs never being taken out of the map: after a removal, size + 1 could be a number
    // still in use.
    const id = state.bugs.size + 1;
    state.bugs.set(id, {
      key: String(headers['x-bug-key']),
      report: body as Record<string, unknown>,
      status: 'open',
      messages: [],
      seen: false,
    });
    return { body: { id } };
  });
  server.answer('POST /api/bugs/status', ({ body }) => {
    const asked = own(body, 'reports') as { id: number; key: string }[];
    return {
      body: {
        reports: asked.flatMap(one => {
          const bug = bugOf(one, one.key);
          return bug ? [statusOf(one.id, bug)] : [];
        }),
      },
    };
  });
  server.answer('POST /api/bugs/seen', ({ body }) => {
    const bug = bugOf(body, own(body, 'key'));
    if (bug) bug.seen = true;
    return bug ? {} : { status: 403, body: { error: 'not yours' } };
  });
  server.answer('POST /api/bugs/reply', ({ body, headers }) => {
    const bug = bugOf(body, headers['x-bug-key']);
    if (!bug) return { status: 403, body: { error: 'not yours' } };
    // Message numbers start at 1 within each bug and are not unique across bugs.
    const id = bug.messages.length + 1;
    bug.messages.push({ id, fromOwner: false, body: String(own(body, 'body')), at: Date.now() });
    return { body: { report: statusOf(Number(own(body, 'id')), bug) } };
  });
  for (const file of ['obs-plugin', 'obs-plugin-mac']) {
    // The plugin is looked up at each request, so a test may set it after the start. Both file
    // names give the same one.
    server.answer(`GET /download/${file}.json`, () =>
      state.plugin ? { body: state.plugin } : { status: 404, body: { error: 'no plugin' } },
    );
  }
  // The order matters from here on: the live link needs the sign-ins, and the copies need both.
  const signIns = createSignIns(server);
  const model = createModel();
  /** For whoever is signed in. */
  server.answer('POST /ai/messages', ({ body }) =>
    signIns.knows(own(body, 'token'))
      ? { body: { message: model.reply(own(body, 'params')) } }
      : { status: 401, body: { error: 'Sign in to your Sendaro account first.' } },
  );
  const link = createLiveLink(signIns);
  const copies = createCopies(signIns, link);
  // The server's own members are spread first, so a name listed below would win over one of them.
  // The relay is given a function instead of a title, so it can ask for the current one whenever
  // it needs it.
  return {
    ...server,
    state,
    signIns,
    link,
    account: createAccount(server, signIns),
    copies,
    bot: createBotCopies(signIns, link),
    kept: createUploadsKept(signIns),
    help: createHelp(signIns),
    channelPage: createChannelPage(signIns),
    notices: createNoticeChoices(signIns),
    teams: createTeams(signIns),
    relay: createRelay(signIns, server.address, account => copies.of(account).title),
    speed: createSpeedTest(server, signIns),
  };
}
export type Sendaro = Awaited<ReturnType<typeof startSendaro>>;
