import type { AskOutside } from '../../desktop/lib/outside.ts';
import { type SeenRequest, startStandIn } from './standIn.ts';
import { chatStream } from './youtube/chatStream.ts';
import { dataApi } from './youtube/dataApi.ts';
import { google } from './youtube/google.ts';
import { createState } from './youtube/state.ts';
import { website } from './youtube/website.ts';

export { apiId, CHANNEL, viewerId } from './youtube/state.ts';

/** One streamer's YouTube channel: its website, the Data API, Google's sign-in and the chat stream. */
export function createYoutubeWorld() {
  const world = createState();
  const routes = { ...website(world), ...dataApi(world), ...google(world) };
  return { ...world, routes, openStream: chatStream(world) };
}
export type YoutubeWorld = ReturnType<typeof createYoutubeWorld>;

/** The same on a real server, all but the stream. */
export async function startYoutube() {
  const { routes, ...world } = createYoutubeWorld();
  const server = await startStandIn(routes);
  const { address } = server;
  return {
    ...server,
    ...world,
    /** What the app is to be told of it. */
    services: {
      youtubeSite: address,
      youtubeApi: `${address}/youtube/v3`,
      googleToken: address,
      googleConsent: `${address}/consent`,
    },
  };
}

/** Asks this world without a network, so that a stream of hours passes in a moment of a test's own clock. */
export function askWorld({ routes }: YoutubeWorld) {
  const now = {
    offline: false,
    /** How far the PC's clock is ahead of YouTube's. */
    aheadMs: 0,
    /** The status with which a call fails; 0 for none. */
    failing: (_path: string, _method: string): number => 0,
  };
  const ask: AskOutside = async (address, { method = 'GET', json, form, headers } = {}) => {
    if (now.offline) throw new Error('ENOTFOUND', { cause: { cause: { code: 'ENOTFOUND' } } });
    const { pathname: path, searchParams: query } = new URL(address);
    const request = { method, path, query, headers, body: json ?? String(new URLSearchParams(form)) };
    const failure = now.failing(path, method);
    const answer = failure ? { status: failure } : await routes[`${method} ${path}`]!(request as SeenRequest);
    const { status = 200, body = {} } = answer as { status?: number; body?: unknown };
    const plain = typeof body === 'string';
    return {
      ok: status < 300,
      status,
      headers: new Headers({ date: new Date(Date.now() - now.aheadMs).toUTCString() }),
      text: plain ? body : JSON.stringify(body),
      body: plain ? null : body,
    };
  };
  return { ask, now };
}
