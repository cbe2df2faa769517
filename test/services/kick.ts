import { answerApi } from './kick/api.ts';
import { createChat } from './kick/chat.ts';
import { createRealtime } from './kick/realtime.ts';
import { createRelay } from './kick/relay.ts';
import { answerSignIn } from './kick/signIn.ts';
import { answerSite } from './kick/site.ts';
import { createState } from './kick/state.ts';
import { startStandIn } from './standIn.ts';

/**
 * Kick with one channel: its website, chat, sign-in and API, and the relay that hears of its follows. The streamer's
 * key is "key", made for the app "app".
 */
export async function startKick() {
  const server = await startStandIn();
  const state = createState();
  const chat = createChat(state);
  const relay = createRelay(server, state);
  answerSite(server, state);
  answerSignIn(server, state);
  answerApi(server, state, chat);
  const realtime = createRealtime(state, chat);
  const isRealtime = ({ pathname }: URL) => pathname === `/realtime/${state.chat.region}`;
  server.onHandshake((address, headers) =>
    isRealtime(address) && !realtime.admits(headers) ? { status: 403 } : null,
  );
  server.onSocket((socket, address, { authorization }) => {
    if (address.pathname === '/kick/stream') relay.greet(socket, address, authorization);
    else if (isRealtime(address)) realtime.greet(socket);
    else chat.greet(socket, address);
  });

  return {
    ...server,
    /** What the app is to be told of it. */
    services: {
      kickSite: server.address,
      kickWeb: server.address,
      kickPusher: `${server.socketAddress}/{cluster}`,
      kickRealtime: `${server.socketAddress}/realtime/{region}`,
      kickSignIn: server.address,
      kickApi: `${server.address}/public`,
      relay: server.address,
    },
    state,
    chat,
    realtime,
    relay,
    /** Somebody follows the streamer. */
    follow(name: string) {
      const { name: username, picture } = state.personOf(name);
      state.followers++;
      state.followerNames.push(username);
      relay.passOn({ username, profilePicture: picture });
    },
  };
}
export type Kick = Awaited<ReturnType<typeof startKick>>;
