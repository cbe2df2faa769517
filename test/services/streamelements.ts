import { own } from '#shared/settings/rules.ts';
import { startStandIn } from './standIn.ts';

/** A JWT whose signature nobody checks. */
export const jwt = (payload: object) =>
  ['{}', JSON.stringify(payload), 'signature'].map(part => Buffer.from(part).toString('base64url')).join('.');

export const STREAMELEMENTS_TOKEN = jwt({ channel: 'luma', name: 'SECRET-streamelements' });

/** StreamElements' realtime gateway with one channel, "luma". */
export async function startStreamelements() {
  const server = await startStandIn();
  const state = {
    token: STREAMELEMENTS_TOKEN,
    /** Why nobody may subscribe. */
    error: '',
    /** Lets one connection go on without subscribing. */
    resume: '',
  };
  let tips = 0;
  const topics = new WeakMap<object, Set<unknown>>();

  server.onSocket((socket, { searchParams }) => {
    const resumes = searchParams.get('reconnect_token');
    if (resumes !== null && resumes !== state.resume) return socket.close();
    state.resume = '';
    socket.on('message', text => {
      const frame: unknown = JSON.parse(String(text));
      const data = own(frame, 'data');
      const isRight = own(data, 'token') === state.token && own(data, 'room') === 'luma';
      topics.set(socket, (topics.get(socket) ?? new Set()).add(own(data, 'topic')));
      const error = state.error || (isRight ? undefined : 'err_unauthorized');
      socket.send(JSON.stringify({ type: 'response', nonce: own(frame, 'nonce'), error }));
    });
    socket.send(JSON.stringify({ type: 'welcome' }));
  });

  function say(topic: string, data: object) {
    const frame = JSON.stringify({ type: 'message', topic, data });
    for (const socket of server.sockets) {
      // Who went on from another machine has subscribed there.
      if (topics.get(socket)?.has(topic) ?? true) socket.send(frame);
    }
  }

  return {
    ...server,
    services: { streamelements: server.socketAddress },
    state,
    /** With the id of an earlier one, it is that tip once more. */
    tip(
      username: string,
      amount: unknown,
      {
        id = `tip-${++tips}`,
        currency = 'EUR',
        message = '',
        status = 'success',
        approved = 'allowed',
        /** A moderator has decided on it. */
        isReview = false,
      } = {},
    ) {
      const donation = { user: { username }, amount, currency, message };
      const data = { _id: id, status, approved, donation };
      say(isReview ? 'channel.tips.moderation' : 'channel.tips', data);
      return id;
    },
    /** Sends everybody to another machine, where they may go on. */
    moveOut() {
      state.resume = 'go-on';
      server.send({ type: 'reconnect', data: { reconnect_token: state.resume } });
    },
  };
}
export type StreamelementsStandIn = Awaited<ReturnType<typeof startStreamelements>>;
