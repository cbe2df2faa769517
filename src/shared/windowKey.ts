/**
 * The app's own main window proves itself with a key that is new at each start. Every program of this PC reaches the
 * server, those of its other users too.
 */
export const WINDOW_KEY_HEADER = 'x-sendaro-window';
/** Where the window's page finds it. */
export const WINDOW_KEY = '__SD_WINDOW_KEY__';
