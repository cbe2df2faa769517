import { ownHeaders } from './windowKey.ts';

/**
 * Sends JSON that survives the page closing; nobody waits for an answer. As plain text the server would read
 * an empty body and still answer 204, hence the typed Blob.
 */
export function sendBeacon(address: string, body: unknown) {
  const text = JSON.stringify(body);
  try {
    if (navigator.sendBeacon(address, new Blob([text], { type: 'application/json' }))) return;
  } catch {
    // The browser has none, or refuses: the request below does the same.
  }
  sendKept(address, text);
}

/** The browser refuses a longer request that asks to outlive its page. */
const MOST_KEPT = 64_000;

export async function sendKept(address: string, text: string, method = 'POST') {
  await fetch(address, {
    method,
    headers: { ...ownHeaders(), 'content-type': 'application/json' },
    // As text it leaves at once, and reaches an app on the same PC though the page goes. A Blob would be read first.
    body: text,
    keepalive: new Blob([text]).size < MOST_KEPT,
  }).catch(() => {});
}
