import { verbatim } from '../msg.ts';

/** What a viewer is told during a cooldown, where the streamer has written nothing else. */
export const WAIT_REPLY = verbatim('@{user} please wait {seconds}s');
