import { randomUUID } from 'node:crypto';
import { type Answer, type SeenRequest, startStandIn } from './standIn.ts';

type Row = Record<string, unknown>;

/** A project of Supabase with the scheduler's four tables, whose key is "anon-key". */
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

  function answer({ method, params, query, headers, body }: SeenRequest): Answer {
    if (headers.apikey !== 'anon-key' || headers.authorization !== 'Bearer anon-key') {
      return { status: 401, body: { message: 'Invalid API key' } };
    }
    const name = params.table ?? '';
    const rows = tables[name];
    if (!rows) return { status: 404, body: { message: `relation "public.${name}" does not exist` } };
    const filters = [...query].filter(([, value]) => value.startsWith('eq.'));
    const found = rows.filter(row =>
      filters.every(([column, value]) => String(row[column]) === value.slice(3)),
    );

    if (method === 'POST') {
      const row = {
        ...(name === 'vs_posts' && { id: randomUUID(), created_at: new Date().toISOString() }),
        ...(body as Row),
      };
      rows.push(row);
      return { status: 201, body: [row] };
    }
    if (method === 'PATCH') for (const row of found) Object.assign(row, body);
    if (method === 'DELETE') tables[name] = rows.filter(row => !found.includes(row));
    const newestFirst = query.get('order') === 'created_at.desc' ? found.toReversed() : found;
    const from = Number(query.get('offset') ?? 0);
    return { body: newestFirst.slice(from, from + Number(query.get('limit') ?? newestFirst.length)) };
  }
  for (const method of ['GET', 'POST', 'PATCH', 'DELETE']) server.answer(`${method} /rest/v1/:table`, answer);

  return { ...server, tables, services: {}, hint: `Supabase: project URL ${server.address}, key anon-key` };
}
export type SupabaseStandIn = Awaited<ReturnType<typeof startSupabase>>;
