import { useSyncExternalStore } from 'react';
import type { AppInfo } from '#shared/contract/pages.ts';
import { createListeners } from '#shared/listeners.ts';

const UNKNOWN: AppInfo = { version: '', packaged: false, sandbox: false };

let info = UNKNOWN;
const { subscribe, tell } = createListeners();

/** Takes the `app` field of the configuration or of a `hello` frame. */
export function setAppInfo(app: unknown) {
  if (typeof app !== 'object' || app === null) return;
  info = { ...UNKNOWN, ...app };
  tell();
}

/** The build that the page talks to; unknown until the server has told. */
export const useAppInfo = () => useSyncExternalStore(subscribe, () => info);
