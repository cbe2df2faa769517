const query = new URLSearchParams(globalThis.location?.search);

/** The page stands in a window of the app, and not in a source. */
export const isAppWindow = query.get('desktop') === '1';

/** In the window over the game, which the page moves, sizes and closes by itself. */
export const isVrWindow =
  isAppWindow && (query.get('view') ?? query.get('obs') ?? '').toLowerCase() !== 'desktopchat';

/** The window was opened to let clicks through to the game. */
export const startsClickThrough = query.get('ct') === '1';
