import { type Answer, startStandIn } from './standIn.ts';

/** Last.fm with the tags of a few artists. The key is "key". */
export async function startLastFm() {
  const server = await startStandIn();
  const state = {
    /** With the weight of each. */
    tags: new Map<string, Record<string, number>>([
      ['radiohead', { rock: 100, 'alternative rock': 90, British: 40 }],
      ['the lanterns', { 'Indie Rock': 100, folk: 60, 'seen live': 4 }],
      ['iron vale', { 'Death Metal': 100, metal: 80 }],
    ]),
  };

  server.answer('GET /2.0/', ({ query }): Answer => {
    if (query.get('api_key') !== 'key')
      return { status: 403, body: { error: 10, message: 'Invalid API key' } };
    const tags = state.tags.get(query.get('artist')!.toLowerCase());
    if (!tags)
      return { status: 404, body: { error: 6, message: 'The artist you supplied could not be found' } };
    const tag = Object.entries(tags).map(([name, count]) => ({ name, count }));
    return { body: { toptags: { tag } } };
  });

  return { ...server, state, services: { lastFm: `${server.address}/2.0` } };
}
export type LastFmStandIn = Awaited<ReturnType<typeof startLastFm>>;
