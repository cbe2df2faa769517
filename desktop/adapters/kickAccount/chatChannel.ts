import type { AccountConnectionsView } from '#shared/contract/accountConnections.ts';

type Account = Pick<AccountConnectionsView, 'connections' | 'here'>;

/**
 * Whose chat the first connector reads, empty for nobody's. The streamer typed a name; where it is that of a channel in
 * the account, its connection decides: a further channel has a reader of its own, and one that is off has none.
 */
export function kickChatChannel(typed: string, account: Account | null): string {
  const { connections = [], here } = account ?? {};
  const rows = connections.filter(({ platform }) => platform === 'kick');
  const isNamed = (name: string) => (row: (typeof rows)[number]) =>
    name.trim() !== '' && [row.login, row.name].some(one => one.toLowerCase() === name.trim().toLowerCase());
  const typedRow = rows.find(isNamed(typed));
  if (!typedRow) return typed;

  const signedIn = here?.kick.name ?? '';
  const first = rows.find(({ usedHere }) => usedHere) ?? rows.find(isNamed(signedIn));
  if (typedRow === first) return typed;
  return first?.login || signedIn || (typedRow.on ? typed : '');
}
