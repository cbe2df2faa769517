import { mkdirSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { createChatLog } from '../../features/chatLog/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { mountChatLogRoutes } from '../routes/chatLog.ts';
import type { Ground, Wired } from './ground.ts';

/** Also makes the folder. */
function isThere(folder: string) {
  try {
    if (!isAbsolute(folder)) throw new Error('it is no folder of this system');
    mkdirSync(folder, { recursive: true });
    return true;
  } catch (error) {
    console.warn(`[chatLog] can't use ${folder}: chat goes to the usual folder.`, messageOf(error));
    return false;
  }
}

/** Every stream's chat on disk. What belongs to which stream is known to the analytics. */
export function wireChatLog(ground: Ground) {
  const { shell, keeper, store } = ground;
  const usual = join(shell.paths.userData(), 'chat-logs');
  let chosen = '';
  let inUse = usual;
  /**
   * A drive may be gone, and a backup may name a folder of another PC: no chat would ever be kept. Looked at once, since
   * a drive that sleeps takes seconds to answer.
   */
  function folder() {
    const wanted = store.settings.dataLog.location.trim();
    if (wanted !== chosen) inUse = wanted && isThere(wanted) ? wanted : usual;
    chosen = wanted;
    return inUse;
  }
  const chatLog = createChatLog(keeper, folder());
  const follow = () => chatLog.moveTo(folder());
  /** Into the folder that was picked just now: the drive that it is on may be back. */
  function followPick() {
    chosen = '';
    return follow();
  }

  const wired: Wired = {
    routes: ({ route }) => mountChatLogRoutes(route, { ...ground, chatLog, follow: followPick }),
    start: chatLog.start,
    settingsSaved: follow,
    stop: chatLog.stop,
  };
  return { ...wired, chatLog, folder };
}
