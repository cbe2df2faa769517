import { type Connection, createConnection, type Deps } from './connection.ts';
import { TIMES, type Times } from './times.ts';

export type { EventSubConfig } from './connection.ts';

/** Reads the streamer's first Twitch channel; each further one gets a connection of its own. */
export function createTwitchEvents(deps: Deps & { times?: Partial<Times> }) {
  const times = { ...TIMES, ...deps.times };
  let copies = 0;

  function create(): Connection {
    copies++;
    return createConnection(deps, copies === 1 ? 'twitch alerts' : `twitch alerts #${copies}`, times);
  }

  return { ...create(), create };
}
export type TwitchEvents = ReturnType<typeof createTwitchEvents>;
