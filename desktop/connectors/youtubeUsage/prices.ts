const pathOf = (path: string) => path.replace(/\?.*$/s, '');

/** What a call of the Data API costs of the day's units. */
export function unitsFor(method: string | undefined, path: string): number {
  const chat = pathOf(path).startsWith('/liveChat/messages');
  switch ((method || 'GET').toUpperCase()) {
    case 'GET':
      if (path.startsWith('/search')) return 100;
      return chat ? 5 : 1;
    case 'DELETE':
      return chat ? 20 : 50;
    default:
      return 50;
  }
}

/** By the path's beginning; the first that fits. Each names reading, and then everything else. */
const USES: readonly (readonly [path: string, reading: string, writing?: string])[] = [
  ['/liveChat/bans', 'chat: moderating'],
  ['/liveBroadcasts', 'chat: looking for a live stream', 'going live by itself'],
  ['/channels', 'connecting YouTube'],
  ['/videos', 'viewer count and stream health', 'stream title'],
  ['/liveStreams', 'stream key'],
];

/** What a call is for, where its caller doesn't say. */
export function whatFor(givenMethod: string | undefined, givenPath: string): string {
  const method = (givenMethod || 'GET').toUpperCase();
  const path = pathOf(givenPath);
  if (path === '/liveChat/messages/stream') return 'chat: live connection';
  if (path.startsWith('/liveChat/messages')) {
    if (method === 'GET') return 'chat: reading every few seconds';
    return method === 'POST' ? 'chat: sending' : 'chat: moderating';
  }
  const [, reading, writing = reading] = USES.find(([start]) => path.startsWith(start)) ?? [];
  return (method === 'GET' ? reading : writing) ?? callOf(method, path);
}

/** As "GET /liveChat/messages". */
export const callOf = (method: string | undefined, path: string) =>
  `${(method || 'GET').toUpperCase()} ${pathOf(path)}`;

/** The checks that run by themselves. */
export const BACKGROUND = new Set([
  'chat: looking for a live stream',
  'viewer count and stream health',
  'analytics page',
]);
