/** The header in which a caller of the app's own server says who it is. */
export const CALLER_HEADER = 'x-sendaro-client';

/**
 * The web requests of actions. An action may have come with a share code: of this app, its requests reach what a
 * Stream Deck key does.
 */
export const ACTION_CALLER = 'action';
