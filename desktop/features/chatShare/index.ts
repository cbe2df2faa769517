import { randomBytes } from 'node:crypto';
import type { ChatShareStatus } from '#shared/contract/chatShare.ts';
import type { ChatMessage } from '#shared/records.ts';
import type { Store } from '../../store/index.ts';
import { sharedFrame } from './frame.ts';
import { openUplink, TIMES, type Uplink } from './uplink.ts';

export { TIMES } from './uplink.ts';

const ROOM = /^[a-z0-9][a-z0-9-]{2,63}$/;
const newRoom = () => randomBytes(16).toString('hex');
const newKey = () => randomBytes(24).toString('hex');

interface Deps {
  store: Pick<Store, 'settings' | 'updateSettings'>;
  /** Of the relay worker; empty where this build has none. */
  relay: string;
  times?: typeof TIMES;
}

/** Shows the chat as the overlays paint it to whoever has the streamer's link. */
export function createChatShare({ store, relay, times = TIMES }: Deps) {
  let uplink: Uplink | null = null;
  /** Where the uplink goes. */
  let address = '';

  function close() {
    uplink?.close();
    uplink = null;
    address = '';
  }

  function follow() {
    const { enabled, room, key } = store.settings.chatShare;
    if (!enabled || !relay) {
      if (uplink) console.log('[chatshare] sharing is off');
      return close();
    }
    if (!ROOM.test(room) || !key) {
      store.updateSettings({ chatShare: { room: newRoom(), key: key || newKey() } });
    }
    const { room: now, key: secret } = store.settings.chatShare;
    const wanted = `${relay.replace(/^http/, 'ws')}/chatshare/publish?${new URLSearchParams({ room: now, key: secret })}`;
    // What waits for a connection goes on waiting; only a refused key is tried again.
    if (wanted === address && !uplink?.isRefused()) return;
    close();
    address = wanted;
    uplink = openUplink({ address, times });
  }

  function watchAddress() {
    const { room } = store.settings.chatShare;
    return room && relay ? `${relay}/watch/${room}` : null;
  }

  return {
    follow,
    /** Everything that the pages were shown, and what was taken away again. */
    share(message: ChatMessage) {
      const frame = uplink && sharedFrame(message);
      if (frame) uplink?.send(frame);
    },
    /** Whoever had the link before is left out. */
    newLink() {
      store.updateSettings({ chatShare: { room: newRoom(), key: newKey() } });
      follow();
      return watchAddress();
    },
    status(): ChatShareStatus {
      return {
        enabled: store.settings.chatShare.enabled,
        url: watchAddress(),
        ...(uplink?.status() ?? { connected: false, error: '', reason: null, downMs: 0 }),
      };
    },
    stop: close,
  };
}
export type ChatShare = ReturnType<typeof createChatShare>;
