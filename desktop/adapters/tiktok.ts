import type { ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { toText } from '#shared/settings/rules.ts';
import { guard } from '../lib/guard.ts';
import type { PlatformAdapter } from '../platforms/adapter.ts';
import type { Store } from '../store/index.ts';

interface Deps {
  store: Pick<Store, 'connections'>;
  tiktok: {
    connect(
      username: string,
      options: Pick<ConnectorCallbacks, 'onChat' | 'onStatus'> & { signApiKey: string },
    ): Promise<void>;
    disconnect(): void;
    sendMessage(text: string): Promise<unknown>;
  };
  /** The signed-in page, the second way to the same chat. */
  page: { configure(next: { username: string; enabled: boolean }): void };
  /** Hears how the normal feed stands. */
  noteStatus: (status: ConnectionStatus) => void;
  /** Clears the likers, gifters and viewers of this stream. */
  forgetStats: () => void;
}

export const createTiktokAdapter = ({
  store,
  tiktok,
  page,
  noteStatus,
  forgetStats,
}: Deps): PlatformAdapter => ({
  id: 'tiktok',
  account() {
    const { username } = store.connections.tiktok;
    return { handle: username, name: username };
  },
  apply({ conn, onChat, onStatus: tell }) {
    const onStatus: typeof tell = status => {
      guard('tiktok', 'telling the page feed', () => noteStatus(status));
      tell(status);
    };
    const username = conn.enabled ? toText(conn.username) : '';
    if (username) {
      const signApiKey = toText(conn.signApiKey);
      guard('tiktok', 'connecting', () => tiktok.connect(username, { onChat, onStatus, signApiKey }));
    } else tiktok.disconnect();
    // By now the page knows that another channel isn't connected yet.
    page.configure({ username, enabled: conn.pageCaptureEnabled !== false });
    if (username) return;
    onStatus({ platform: 'tiktok', state: 'idle' });
    if (!conn.isRestart) forgetStats();
  },
  sendChat: text => tiktok.sendMessage(text),
});
