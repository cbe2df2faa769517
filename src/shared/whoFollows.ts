import { msg } from './msg.ts';

/** Stands at every choice of "followers": some chats tell of new ones only, or of none. */
export const WHO_FOLLOWS = msg(
  'On Kick and Rumble: who followed while Sendaro was open. On YouTube: members and mods.',
);
