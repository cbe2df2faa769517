import { startStandIn } from './standIn.ts';

/** As a streamer copies it from Discord. It always names Discord's own host. */
export const DISCORD_LINK = 'https://discord.com/api/webhooks/1234/SECRET-discord';

/** One Discord channel with a webhook. */
export async function startDiscord() {
  const server = await startStandIn();
  const state = {
    posts: [] as unknown[],
    /** How many more posts are too fast, and the wait that Discord asks for. */
    tooFast: 0,
    waitSeconds: 0.01,
    deleted: false,
    /** Its posts need a thread, which webhooks don't open by themselves. */
    isForum: false,
  };

  server.answer('POST /api/webhooks/1234/SECRET-discord', ({ body }) => {
    if (state.deleted) return { status: 404, body: { message: 'Unknown Webhook', code: 10015 } };
    if (state.tooFast > 0) {
      state.tooFast--;
      return {
        status: 429,
        body: { message: 'You are being rate limited.', retry_after: state.waitSeconds },
      };
    }
    if (state.isForum) {
      const message = 'Webhooks posted to forum channels must have a thread_name or thread_id';
      return { status: 400, body: { message, code: 220001 } };
    }
    state.posts.push(body);
    return { status: 204 };
  });

  /** Tells of the webhook, and posts nothing. */
  server.answer('GET /api/webhooks/1234/SECRET-discord', () =>
    state.deleted
      ? { status: 404, body: { message: 'Unknown Webhook', code: 10015 } }
      : { body: { id: '1234', name: 'Sendaro' } },
  );

  return { ...server, services: { discord: server.address }, state };
}
export type DiscordStandIn = Awaited<ReturnType<typeof startDiscord>>;
