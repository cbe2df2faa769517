import type { CrashReport } from '#shared/contract/pages.ts';
import { sendBeacon } from './beacon.ts';

/** A page that breaks in every animation frame would fill the disk with reports. */
const PER_MINUTE = 20;
let minute = 0;
let sent = 0;

/** Tells the app's own server, on the PC and in remote mode alike. Never throws. */
export function reportCrash(report: CrashReport) {
  const now = Math.floor(Date.now() / 60_000);
  if (now !== minute) [minute, sent] = [now, 0];
  if (++sent > PER_MINUTE) return;
  sendBeacon('/api/log/crash', { ...report, url: location.href, userAgent: navigator.userAgent });
}

/** Chromium's way to say that an element is measured once more in the next frame: nothing broke. */
const MEASURED_LATER = /^ResizeObserver loop/;

const stackOf = (error: unknown) => (error as Error | null | undefined)?.stack ?? null;

export function reportWindowErrors() {
  window.addEventListener('error', ({ message, error, filename, lineno, colno }) => {
    if (MEASURED_LATER.test(message)) return;
    reportCrash({
      kind: 'windowError',
      message: message || (error ? String(error) : 'unknown error'),
      stack: stackOf(error),
      source: 'window.onerror',
      extra: { filename: filename || null, lineno: lineno || null, colno: colno || null },
    });
  });
  window.addEventListener('unhandledrejection', ({ reason }) => {
    reportCrash({
      kind: 'unhandledRejection',
      message: String(reason?.message ?? reason),
      stack: stackOf(reason),
      source: 'window.onunhandledrejection',
    });
  });
}
