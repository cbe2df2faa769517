import { join } from 'node:path';
import { createChatLog } from '../../features/chatLog/index.ts';
import { mountChatLogRoutes } from '../routes/chatLog.ts';
import type { Ground, Wired } from './ground.ts';

/** Every stream's chat on disk. What belongs to which stream is known to the analytics. */
export function wireChatLog(ground: Ground) {
  const { shell, store } = ground;
  const folder = () => store.settings.dataLog.location.trim() || join(shell.paths.userData(), 'chat-logs');
  const chatLog = createChatLog(folder());
  const follow = () => chatLog.moveTo(folder());

  const wired: Wired = {
    routes: ({ route }) => mountChatLogRoutes(route, { ...ground, chatLog, follow }),
    start: chatLog.start,
    settingsSaved: follow,
    stop: chatLog.stop,
  };
  return { ...wired, chatLog, folder };
}
