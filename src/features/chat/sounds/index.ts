import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Settings } from '#shared/settings/index.ts';
import { chatSoundContext, chatSoundsPlayHere, createChimePlayer } from '../../../live/chat/chimes.ts';
import { createChimeSink, OWN_FILE, playChime } from './sink.ts';

export { createChimeSink, OWN_FILE, playChime };

/** Whether the streamer hears the chat in the app's window, also while it is minimised. */
export const hearsChat = ({ chatSounds }: Pick<Settings, 'chatSounds'>) =>
  chatSoundsPlayHere(chatSoundContext({ obsMode: false }), chatSounds) &&
  Object.values(chatSounds.chimes).some(({ enabled }) => enabled);

/** The chat sounds of a page, for each message that it keeps. They play where the streamer wants them heard. */
export function createChatSounds(page: { obsMode: boolean }) {
  const context = chatSoundContext(page);
  const ring = createChimePlayer(createChimeSink());
  return (message: ShownMessage, { chatSounds }: Pick<Settings, 'chatSounds'>) => {
    if (chatSoundsPlayHere(context, chatSounds)) ring(message, chatSounds);
  };
}
