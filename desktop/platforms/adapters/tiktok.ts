/*
 * Connects TikTok's chat while the saved connection is on and has a username, and otherwise
 * disconnects, reports idle and clears the stream's numbers.
 */
import type { ConnectorCallbacks } from '#shared/records.ts';
import { toText } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import type { PlatformAdapter } from '../adapter.ts';

interface Deps {
  tiktok: {
    connect(
      username: string,
      options: Pick<ConnectorCallbacks, 'onChat' | 'onStatus'> & { signApiKey: string },
    ): Promise<void>;
    disconnect(): void;
    sendMessage(text: string): Promise<unknown>;
  };
  /** Clears the likers and viewers of this stream. */
  resetStats: () => void;
}

export const createTiktokAdapter = ({ tiktok, resetStats }: Deps): PlatformAdapter => ({
  id: 'tiktok',
  apply({ conn, onChat, onStatus }) {
    const username = conn.enabled ? toText(conn.username) : '';
    if (username) {
      const signApiKey = toText(conn.signApiKey);
      // apply returns without waiting for the connection; how it went is told through onStatus.
      guard('tiktok', 'connecting', () => tiktok.connect(username, { onChat, onStatus, signApiKey }));
      return;
    }
    // Reached when switched off as well as when the username is blank. Only this path clears the
    // stats here.
    tiktok.disconnect();
    onStatus({ platform: 'tiktok', state: 'idle' });
    resetStats();
  },
  sendChat: text => tiktok.sendMessage(text),
});
