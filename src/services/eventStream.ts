import { BY_EDITS, type EVENTS_ONLY } from '#shared/contract/hub.ts';
import type { FrameType } from '#shared/contract/index.ts';
import { APP_BASE, REMOTE_BASE } from './address.ts';

/** What a page may ask the app for. */
export type Wish = FrameType | typeof EVENTS_ONLY;

/** What pages use of a WebSocket. Every later frame is a `Frame` of the contract as text. */
export interface EventStream {
  /** 0 connecting, 1 open, 3 closed. */
  readonly readyState: number;
  onopen: ((event: Event) => void) | null;
  onmessage: ((event: { data: string }) => void) | null;
  onclose: ((event: { code: number }) => void) | null;
  onerror: ((event: Event) => void) | null;
  send(text: string): void;
  addEventListener(type: string, listener: (event: Event) => void): void;
  close(): void;
}

/**
 * The page's live connection, for these types of frames or for all. It doesn't return by itself: `onclose` is where the
 * owner opens the next one.
 */
export function openEventStream(uses?: readonly Wish[]): EventStream {
  if (REMOTE_BASE) return wrapEventSource(new EventSource(`${APP_BASE}/events`));
  const scheme = location.protocol === 'https:' ? 'wss:' : 'ws:';
  const query = `client=${encodeURIComponent(location.search.slice(1))}&${BY_EDITS}${uses ? `&uses=${uses.join()}` : ''}`;
  return new WebSocket(`${scheme}//${location.host}/?${query}`) as EventStream;
}

/** The website forwards frames as server-sent events; here they look like a WebSocket. */
function wrapEventSource(source: EventSource): EventStream {
  let readyState = 0;

  const stream: EventStream = {
    get readyState() {
      return readyState;
    },
    onopen: null,
    onmessage: null,
    onclose: null,
    onerror: null,
    // Nothing travels back to the PC this way.
    send() {},
    addEventListener: (type, listener) => source.addEventListener(type, listener),
    close: () => end(1000),
  };

  function end(code: number) {
    source.close();
    if (readyState === 3) return;
    readyState = 3;
    stream.onclose?.({ code });
  }

  source.onopen = event => {
    readyState = 1;
    stream.onopen?.(event);
  };
  source.onmessage = ({ data }) => stream.onmessage?.({ data });
  source.onerror = event => {
    stream.onerror?.(event);
    // Before the first open the browser goes on trying by itself.
    if (source.readyState === EventSource.CLOSED || readyState === 1) end(1006);
  };
  return stream;
}
