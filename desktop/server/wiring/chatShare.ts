import { createChatShare } from '../../features/chatShare/index.ts';
import { mountChatShareRoutes } from '../routes/chatShare.ts';
import type { Ground, Wired } from './ground.ts';

/** The chat for guests, whom the streamer has given a link. */
export function wireChatShare({ store, config }: Ground): Wired {
  const chatShare = createChatShare({ store, relay: config.CHAT_RELAY_URL });
  return {
    on: { shown: chatShare.share },
    routes: ({ route }) => mountChatShareRoutes(route, chatShare),
    start: chatShare.follow,
    settingsSaved: chatShare.follow,
    stop: chatShare.stop,
  };
}
