/**
 * The server takes no answer of 300 bytes or more, and knows the whole query from the socket's own address.
 */
const LONGEST_CLIENT = 180;

/** Engines write many times a minute, and never this. */
const LANGUAGE_EDIT = /^\{"type":"settingsEdits".*"at":\["\w*language"/i;

interface Watchers {
  onSettings: () => void;
  /** The first frame of every connection: the app may have been updated since the last one. */
  onHello: ((frame: { config?: { app?: unknown } }) => void) | null;
}

/** Sockets to the page's own server tell which page opened them; every other address stays as it is. */
function addressWithClient(address: string | URL, client: string) {
  try {
    const url = new URL(address, location.href);
    if (url.host !== location.host || url.search) return address;
    url.search = `client=${encodeURIComponent(client)}`;
    return url;
  } catch {
    return address;
  }
}

function parse(text: string) {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/**
 * Replaces the page's WebSocket class, so that every socket of every page names its page, answers the
 * pre-stream check and hands over the frames that concern the page as a whole.
 */
export function tagSockets({ onSettings, onHello }: Watchers) {
  const Plain = globalThis.WebSocket;
  if (!Plain || '__sendaroTagged' in Plain) return;
  const client = location.search.slice(1);

  class TaggedWebSocket extends Plain {
    static readonly __sendaroTagged = true;

    constructor(address: string | URL, protocols?: string | string[]) {
      super(addressWithClient(address, client), protocols);
      this.addEventListener('message', ({ data }) => {
        if (typeof data !== 'string') return;
        // The server writes `type` first, and a chat of fifty lines a second is not parsed twice for this.
        if (data.startsWith('{"type":"settings"') || LANGUAGE_EDIT.test(data)) onSettings();
        else if (data.startsWith('{"type":"hello"')) onHello?.(parse(data) ?? {});
        else if (data.includes('preflightPing')) this.answer(parse(data));
      });
    }

    private answer(frame: { type?: unknown; id?: unknown } | null) {
      if (frame?.type !== 'preflightPing') return;
      this.send(
        JSON.stringify({ type: 'preflightPong', id: frame.id, client: client.slice(0, LONGEST_CLIENT) }),
      );
    }
  }

  globalThis.WebSocket = TaggedWebSocket;
}
