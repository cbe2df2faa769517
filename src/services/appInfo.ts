import { useSyncExternalStore } from 'react';
import type { AppInfo } from '#shared/contract/pages.ts';

const UNKNOWN: AppInfo = { version: '', packaged: false, sandbox: false };

let info = UNKNOWN;
const listeners = new Set<() => void>();

/** Takes the `app` field of the configuration or of a `hello` frame. */
export function setAppInfo(app: unknown) {
  if (typeof app !== 'object' || app === null) return;
  info = { ...UNKNOWN, ...app };
  for (const listener of [...listeners]) listener();
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** The build that the page talks to; unknown until the server has told. */
export const useAppInfo = () => useSyncExternalStore(subscribe, () => info);
