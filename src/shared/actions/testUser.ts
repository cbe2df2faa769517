import { verbatim } from '../msg.ts';

/** Who sets an action off when it is tried, unless the streamer names somebody. */
export const TEST_USER = verbatim('TestUser');
