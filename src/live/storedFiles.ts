import { at } from '#shared/settings/places.ts';
import { isList, isObject, isText, own } from '#shared/settings/rules.ts';
import { keepSame } from './same.ts';

/** A value as the page has it now, as it was sent, and as the server had it before and after. */
interface Saved {
  sent: unknown;
  before: unknown;
  stored: unknown;
}

const inAll = ({ sent, before, stored }: Saved, part: (value: unknown) => unknown): Saved => ({
  sent: part(sent),
  before: part(before),
  stored: part(stored),
});

function addressOf(mine: string, { sent, before, stored }: Saved) {
  const isStored = isText(stored) && stored.startsWith('/api/') && stored !== before;
  return isStored && mine === sent && mine.startsWith('data:') ? stored : mine;
}

function replaced(mine: unknown, saved: Saved): unknown {
  if (isText(mine)) return addressOf(mine, saved);
  if (isList(mine)) {
    return mine.map((item, index) => {
      const id = own(item, 'id');
      // The server may have left some out: without ids, only lists of one length tell which is which.
      const partOf = (list: unknown) =>
        isText(id) ? at(list, [id]) : isList(list) && list.length === mine.length ? list[index] : undefined;
      return replaced(item, inAll(saved, partOf));
    });
  }
  if (!isObject(mine)) return mine;
  const members = Object.entries(mine).map(([name, value]) => [
    name,
    replaced(
      value,
      inAll(saved, holder => own(holder, name)),
    ),
  ]);
  return Object.fromEntries(members);
}

/**
 * What the streamer has, with the server's short address in place of each sound and picture that it has just stored:
 * written out, they would go along with every further save.
 */
export const withStoredFiles = <Value>(mine: Value, saved: Saved): Value =>
  keepSame(mine, replaced(mine, saved) as Value);
