import { startStandIn } from './standIn.ts';

type Item = Record<string, unknown>;

const PATH = '/-livestream-api/get-data';
/** As a streamer copies it from Rumble. It always names Rumble's own host. */
export const RUMBLE_LINK = `https://rumble.com${PATH}?key=SECRET-rumble`;

/** Rumble's Live Stream API for one channel, "LumaStreams": every answer holds its whole recent past. */
export async function startRumble() {
  const server = await startStandIn();
  const state = {
    /** How far the PC's clock is ahead of Rumble's. */
    aheadMs: 0,
    live: true,
    viewers: 12,
    messages: [] as Item[],
    rants: [] as Item[],
    followers: [] as Item[],
    subscribers: [] as Item[],
    giftedSubs: [] as Item[],
  };

  server.answer(`GET ${PATH}`, ({ query }) => {
    if (query.get('key') !== 'SECRET-rumble') return { status: 403 };
    const { live, viewers, messages, rants, followers, subscribers, giftedSubs } = state;
    return {
      headers: { date: new Date(Date.now() - state.aheadMs).toUTCString() },
      body: {
        user_id: 'u1',
        username: 'LumaStreams',
        followers: { num_followers_total: 120 + followers.length, recent_followers: followers },
        subscribers: { recent_subscribers: subscribers },
        gifted_subs: { recent_gifted_subs: giftedSubs },
        livestreams: [
          {
            is_live: live,
            title: 'Late night chess',
            stream_key: 'SECRET-stream-key',
            watching_now: viewers,
            chat: { recent_messages: messages, recent_rants: rants },
          },
        ],
      },
    };
  });

  return {
    ...server,
    path: PATH,
    services: { rumble: server.address },
    state,
    /** As Cloudflare does with programs that are no browser. */
    turnAway() {
      const body = '<!DOCTYPE html><title>Just a moment...</title>';
      server.answer(`GET ${PATH}`, () => ({ status: 403, headers: { 'content-type': 'text/html' }, body }));
    },
    say(username: string, text: string, fields: Item = {}) {
      state.messages.push({ username, text, badges: [], created_on: new Date().toISOString(), ...fields });
    },
  };
}
export type RumbleStandIn = Awaited<ReturnType<typeof startRumble>>;
