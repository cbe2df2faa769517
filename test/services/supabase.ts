/*
 * Keeps tables in memory and serves them over REST, with one handler for reading, inserting,
 * changing and deleting. Each request passes the key check, then the table's existence, then its
 * grant, before filters pick the rows. The tables and the closed set are handed out live, so what
 * a test changes there shows in the next answer.
 */
import { randomUUID } from 'node:crypto';
import { type Answer, type SeenRequest, startStandIn } from './standIn.ts';

type Row = Record<string, unknown>;

/** The old kind of key, a token in itself. */
const OLD_KEY = 'eyJ-anon';
const NEW_KEY = 'sb_publishable_key';

/** A project of Supabase with the scheduler's four tables, whose key is "sb_publishable_key". */
export async function startSupabase() {
  const server = await startStandIn();
  const tables: Record<string, Row[]> = {
    vs_posts: [],
    vs_connections: [],
    vs_tags: [],
    vs_settings: [
      { id: 1, timezone: null, content_category: null, default_auto_schedule: null, claude_api_key: null },
    ],
  };

  /** Tables that nobody may use yet: new ones need a grant. */
  const closed = new Set<string>();

  function isLetIn({ apikey, authorization }: SeenRequest['headers']) {
    // The old key must come twice, also as the bearer token; the new one is refused when any
    // authorization header comes with it.
    return apikey === OLD_KEY ? authorization === `Bearer ${OLD_KEY}` : apikey === NEW_KEY && !authorization;
  }

  function answer({ method, params, query, headers, body }: SeenRequest): Answer {
    if (!isLetIn(headers)) {
      return { status: 401, body: { message: 'Invalid API key' } };
    }
    const name = params.table ?? '';
    const rows = tables[name];
    if (!rows) return { status: 404, body: { message: `relation "public.${name}" does not exist` } };
    if (closed.has(name)) {
      return { status: 401, body: { code: '42501', message: `permission denied for table ${name}` } };
    }
    // Parameters such as order and limit lack the prefix and drop out here. Values are compared as
    // text, so "eq.1" finds the number 1; without filters, every row is found.
    const filters = [...query].filter(([, value]) => value.startsWith('eq.'));
    const found = rows.filter(row =>
      filters.every(([column, value]) => String(row[column]) === value.slice(3)),
    );

    if (method === 'POST') {
      // The body is spread last, so an id or a creation time that was sent replaces the generated
      // one.
      const row = {
        ...(name === 'vs_posts' && { id: randomUUID(), created_at: new Date().toISOString() }),
        ...(body as Row),
      };
      rows.push(row);
      return { status: 201, body: [row] };
    }
    if (method === 'PATCH') for (const row of found) Object.assign(row, body);
    // Puts a new array in place, so rows should be read through `tables` each time: an array held
    // from before still has the deleted ones.
    if (method === 'DELETE') tables[name] = rows.filter(row => !found.includes(row));
    // Relies on the order of insertion and doesn't compare the dates.
    const newestFirst = query.get('order') === 'created_at.desc' ? found.toReversed() : found;
    const from = Number(query.get('offset') ?? 0);
    // Offset 20 with limit 10 gives the rows at 20 to 29; without a limit, all from the offset on.
    // This cuts the answer alone, not what a PATCH or DELETE touched.
    return { body: newestFirst.slice(from, from + Number(query.get('limit') ?? newestFirst.length)) };
  }
  for (const method of ['GET', 'POST', 'PATCH', 'DELETE']) server.answer(`${method} /rest/v1/:table`, answer);

  return {
    ...server,
    tables,
    closed,
    services: {},
    hint: `Supabase: project URL ${server.address}, key ${NEW_KEY}`,
  };
}
export type SupabaseStandIn = Awaited<ReturnType<typeof startSupabase>>;
