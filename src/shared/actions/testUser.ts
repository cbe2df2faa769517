import { verbatim } from '../msg.ts';

/** Who sets an action off when it is tried. On Twitch, somebody else may be called so. */
export const TEST_USER = verbatim('TestUser');
