import { WINDOW_KEY, WINDOW_KEY_HEADER } from '#shared/windowKey.ts';

/** For requests to the app's own server. The main window alone has a key. */
export function ownHeaders(): Record<string, string> {
  const key: unknown = Reflect.get(globalThis, WINDOW_KEY);
  return typeof key === 'string' ? { [WINDOW_KEY_HEADER]: key } : {};
}
