import { isList, own, toText } from '#shared/settings/rules.ts';
import type { HelixResult } from '../../../connectors/twitchAuth.ts';

export type AskChannel = (path: string) => Promise<HelixResult>;

/** A list beyond all of them is cut. */
const PAGES_MAX = 50;

/** A whole list of Twitch's, page by page; no entries after a refusal. `first` is the most that one page may hold. */
export async function readPages(
  ask: AskChannel,
  path: string,
  query: { first: string; [key: string]: string },
) {
  const entries: unknown[] = [];
  let after = '';
  for (let page = 0; page < PAGES_MAX; page++) {
    const { status, body } = await ask(
      `${path}?${new URLSearchParams({ ...query, ...(after && { after }) })}`,
    );
    const data = own(body, 'data');
    if (status !== 200 || !isList(data)) return { status, entries: null };
    entries.push(...data);
    after = toText(own(own(body, 'pagination'), 'cursor'));
    if (!after) break;
  }
  return { status: 200, entries };
}
