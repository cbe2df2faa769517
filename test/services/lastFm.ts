import { type Answer, startStandIn } from './standIn.ts';

/** Last.fm with the tags of a few artists. The key is "key"; the owner of the key "unpaid" has no Pro. */
export async function startLastFm() {
  const server = await startStandIn();
  const state = {
    /** With the weight of each. */
    tags: new Map<string, Record<string, number>>([
      ['radiohead', { rock: 100, 'alternative rock': 90, British: 40 }],
      ['the lanterns', { 'Indie Rock': 100, folk: 60, 'seen live': 4 }],
      ['iron vale', { 'Death Metal': 100, metal: 80 }],
      ['odd choir', { Polka: 100 }],
    ]),
  };

  server.answer('GET /2.0/', ({ query }): Answer => {
    if (query.get('api_key') === 'unpaid')
      return { status: 403, body: { error: 26, message: 'This API key needs Last.fm Pro' } };
    if (query.get('api_key') !== 'key')
      return { status: 403, body: { error: 10, message: 'Invalid API key' } };
    const tags = state.tags.get(query.get('artist')!.toLowerCase());
    if (!tags)
      return { status: 404, body: { error: 6, message: 'The artist you supplied could not be found' } };
    const tag = Object.entries(tags).map(([name, count]) => ({ name, count }));
    // A list of one comes without the list.
    return { body: { toptags: { tag: tag.length === 1 ? tag[0] : tag } } };
  });

  return { ...server, state, services: { lastFm: `${server.address}/2.0` } };
}
export type LastFmStandIn = Awaited<ReturnType<typeof startLastFm>>;
