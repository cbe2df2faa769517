import { msg } from '#shared/msg.ts';
import { cut, isObject, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { askOutside, isWebAddress } from '../lib/outside.ts';

export type Row = Record<string, unknown>;
export type Table = 'vs_posts' | 'vs_connections' | 'vs_tags' | 'vs_settings';

/** What the project refused, in its own words. */
export class SupabaseRefusal extends Error {
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }
}

interface Question {
  method?: 'GET' | 'POST' | 'PATCH' | 'DELETE';
  /** Columns and what they must be. */
  where?: Record<string, string>;
  /** How the answer comes, as "order=created_at.desc". */
  how?: string;
  row?: Row;
  /** Rows that are there already are changed. */
  merges?: boolean;
}

const POSTS_MAX = 500;
/** Each brings its pictures: all at once would be more than one answer may hold. */
const POSTS_AT_ONCE = 20;
const REASON_MAX = 300;
/** What a web page says to a question of ours: the dashboard, or a network that wants a sign-in first. */
const NO_PROJECT = msg(
  "This address isn't a Supabase project. Copy the Project URL from Supabase under Settings → API.",
);

/** One project of Supabase, the streamer's own database on the web. */
export function createSupabase({ url, key }: { url: string; key: string }) {
  const address = isWebAddress(url) ? url : `https://${url}`;
  const base = `${address.replace(/\/$/, '')}/rest/v1`;

  async function ask(table: Table, { method = 'GET', where = {}, how, row, merges }: Question = {}) {
    if (!URL.canParse(base)) throw new SupabaseRefusal(NO_PROJECT, 400);
    const query = [
      ...Object.entries(where).map(([column, value]) => `${column}=eq.${encodeURIComponent(value)}`),
      ...(how ? [how] : []),
    ].join('&');
    const { ok, status, body, text } = await askOutside(`${base}/${table}${query && `?${query}`}`, {
      method,
      headers: {
        apikey: key,
        // Only the keys of before October 2026 are tokens.
        ...(key.startsWith('eyJ') && { Authorization: `Bearer ${key}` }),
        Prefer: `return=representation${merges ? ',resolution=merge-duplicates' : ''}`,
      },
      json: row,
    });
    if (ok && body === null && text.trim()) throw new SupabaseRefusal(NO_PROJECT, 502);
    if (ok)
      return itemsOf(Array.isArray(body) ? body : isObject(body) ? [body] : []).filter(isObject) as Row[];
    const reason = toText(own(body, 'message')) || toText(own(body, 'error')) || `HTTP ${status}`;
    throw new SupabaseRefusal(cut(reason, REASON_MAX), status);
  }
  const one = async (table: Table, question: Question) => (await ask(table, question))[0] ?? null;

  /** By its platform: each has one row. */
  async function put(table: Table, platform: string, fields: Row, stamp: Row = {}) {
    const row = { platform, ...fields };
    const changed = await ask(table, {
      method: 'PATCH',
      where: { platform },
      row: { ...row, ...stamp },
      merges: true,
    });
    if (changed.length === 0) await ask(table, { method: 'POST', row });
  }
  const now = () => new Date().toISOString();

  return {
    /** The newest first. */
    async posts() {
      const posts: Row[] = [];
      while (posts.length < POSTS_MAX) {
        const how = `select=*&order=created_at.desc&limit=${POSTS_AT_ONCE}&offset=${posts.length}`;
        const more = await ask('vs_posts', { how });
        posts.push(...more);
        if (more.length < POSTS_AT_ONCE) break;
      }
      return posts;
    },
    post: (id: string) => one('vs_posts', { where: { id }, how: 'select=*' }),
    addPost: (row: Row) => one('vs_posts', { method: 'POST', row }),
    changePost: (id: string, row: Row) =>
      one('vs_posts', {
        method: 'PATCH',
        where: { id },
        how: 'select=*',
        row: { ...row, updated_at: now() },
      }),
    removePost: (id: string) => ask('vs_posts', { method: 'DELETE', where: { id } }),

    connections: () => ask('vs_connections', { how: 'select=*' }),
    putConnection: (platform: string, fields: Row) =>
      put('vs_connections', platform, fields, { updated_at: now() }),
    tags: () => ask('vs_tags', { how: 'select=*' }),
    putTags: (platform: string, tags: readonly string[]) => put('vs_tags', platform, { tags }),
    settings: async () => (await one('vs_settings', { how: 'select=*&limit=1' })) ?? {},
    changeSettings: (row: Row) => ask('vs_settings', { method: 'PATCH', where: { id: '1' }, row }),
  };
}
export type Supabase = ReturnType<typeof createSupabase>;
