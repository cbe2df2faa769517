import type { RunningServer } from './server.ts';

/** The page of Twitch that the app opened, which sends the browser back to this copy's port. */
export function openedTwitch({ opened, port }: Pick<RunningServer, 'opened' | 'port'>) {
  const link = new URL(opened.at(-1)!);
  const back = new URL(link.searchParams.get('redirect_uri')!);
  back.port = String(port);
  link.searchParams.set('redirect_uri', back.href);
  return { link, back, state: link.searchParams.get('state')! };
}
