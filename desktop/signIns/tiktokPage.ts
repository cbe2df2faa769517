import type { Broadcast } from '#shared/contract/index.ts';
import type { TikTokPageReport, TikTokPageStatus } from '#shared/contract/tiktok.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import type { Notifications } from '../notices/notifications.ts';
import type { Store } from '../store/index.ts';

const SIGNED_OUT = 'auth_fail:tiktok_page';
const STALLED = 'tiktok_page_stalled';
const MINUTE = 60_000;

interface Deps {
  store: Pick<Store, 'connections' | 'updateConnections'>;
  page: {
    /** The page loads only once the normal feed says that the stream is live. */
    notePrimary(status: ConnectionStatus): void;
    getStatus(): TikTokPageStatus;
  };
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  broadcast: Broadcast;
  t: Translate;
}

/** Follows TikTok's second feed, the signed-in page. It only ever adds chat: trouble here costs no line. */
export function createTiktokPageSignIn({ store, page, notifications, broadcast, t }: Deps) {
  const notice = { category: 'alert', link: { connections: 'tiktok' } } as const;

  return {
    /** What the normal feed reports. */
    notePrimary(status: ConnectionStatus) {
      page.notePrimary(status);
      const { pageCaptureEnabled, pageSignedInOnce } = store.connections.tiktok;
      // Whoever never set the page up isn't told that its login ran out.
      if (status.state !== 'connected' || pageCaptureEnabled === false || !pageSignedInOnce) return;
      if (page.getStatus().state !== 'signed_out') return;
      notifications.add({
        ...notice,
        kind: 'signedout',
        type: 'auth_failure',
        title: t('TikTok page feed needs sign-in'),
        body: t(
          'Your TikTok login for the signed-in page feed has expired, so only the normal TikTok feed is running this stream. Sign in again under Platforms → TikTok.',
        ),
        dedupKey: SIGNED_OUT,
        cooldownMs: 360 * MINUTE,
      });
    },

    /** What the page feed itself reports. */
    onState(status: TikTokPageReport) {
      broadcast('tiktokPage', { status });
      if (status.signedIn) {
        if (!store.connections.tiktok.pageSignedInOnce) {
          store.updateConnections({ tiktok: { pageSignedInOnce: true } });
        }
        notifications.resolveByKey(SIGNED_OUT);
      }
      if (status.state === 'capturing') notifications.resolveByKey(STALLED);
      if (!status.running || status.reloads < 2 || status.frames > 0) return;
      // Most likely a login prompt or a CAPTCHA, which a streamer in VR can't see.
      notifications.add({
        ...notice,
        kind: 'unstable',
        type: 'platform_unstable',
        title: t("TikTok page feed isn't receiving chat"),
        body: t(
          "The signed-in TikTok page loaded but no chat is coming through it. Your normal TikTok feed is unaffected. When you're at your desk: Platforms → TikTok → Show capture page, and clear any login prompt or CAPTCHA.",
        ),
        dedupKey: STALLED,
        cooldownMs: 30 * MINUTE,
      });
    },
  };
}
