import { answerApi } from './kick/api.ts';
import { createChat } from './kick/chat.ts';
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
  server.onSocket((socket, address, { authorization }) =>
    address.pathname === '/kick/stream'
      ? relay.greet(socket, address, authorization)
      : chat.greet(socket, address),
  );

  return {
    ...server,
    /** What the app is to be told of it. */
    services: {
      kickSite: server.address,
      kickWeb: server.address,
      kickPusher: `${server.socketAddress}/{cluster}`,
      kickSignIn: server.address,
      kickApi: `${server.address}/public`,
      relay: server.address,
    },
    state,
    chat,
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
