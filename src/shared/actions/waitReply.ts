import { msg } from '../msg.ts';

/** What a viewer is told during a cooldown, where the streamer has written nothing else. */
export const WAIT_REPLY = msg('@{user} please wait {seconds}s');
