import type { ConnectorCallbacks } from '#shared/records.ts';
import type { InstagramSession } from '#shared/settings/signIns.ts';
import { type Deps, followAccount } from './connection.ts';

export { liveIdOf } from './comments.ts';
export * from './site.ts';

/** Reads the comments of the signed-in account's own lives. It never writes anything there. */
export function createInstagram(deps: Deps) {
  let sessionid = '';
  let connection: ReturnType<typeof followAccount> | null = null;

  function disconnect() {
    connection?.stop();
    connection = null;
  }

  return {
    /** The same session again changes nothing while it is followed. */
    connect(
      { session, username }: { session: InstagramSession; username: string },
      callbacks: Pick<ConnectorCallbacks, 'onChat' | 'onStatus'>,
    ) {
      if (connection && !connection.isOver() && session.sessionid === sessionid) return;
      disconnect();
      sessionid = session.sessionid;
      connection = followAccount({
        ...deps,
        ...callbacks,
        session,
        username: username.trim().toLowerCase(),
      });
    },
    disconnect,
  };
}
export type Instagram = ReturnType<typeof createInstagram>;
