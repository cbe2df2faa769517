import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { chatsOf } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import type { Store } from '../../store/index.ts';
import type { createSpeechCommands } from './commands.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  broadcast: Broadcast;
  processCommand: ReturnType<typeof createSpeechCommands>;
  /** Answers a line as the streamer, in a chat where it was written. `others`: further names in the text. */
  reply(chat: string, text: string, message: ShownMessage, others: readonly string[]): Promise<unknown>;
}

/** Answers true for a command of read-aloud. Pages show the reply; chat has it where the streamer wants that. */
export function createAnswerCommand({ store, broadcast, processCommand, reply: replyIn }: Deps) {
  return function answerCommand(...said: Parameters<typeof processCommand>) {
    const [message] = said;
    const { handled, reply, others = [] } = processCommand(...said);
    if (!handled || !reply) return handled;
    const { platform, user } = message;
    broadcast('tts:commandReply', { text: reply, platform, user: user ?? '' });
    if (store.settings.nativeTts.commands.replyInChat) {
      for (const chat of chatsOf(message)) {
        void guard('native-tts', 'reply send', () => replyIn(chat, reply, message, others));
      }
    }
    return true;
  };
}
