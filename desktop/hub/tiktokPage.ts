import type { Broadcast } from '#shared/contract/index.ts';
import type { TikTokPageReport } from '#shared/contract/tiktok.ts';
import type { Store } from '../store/index.ts';
import type { ConnectionNotices } from './connectionNotices.ts';
import type { HubFeatures } from './features.ts';
import type { Quietly } from './quietly.ts';

interface Deps {
  store: Pick<Store, 'connections' | 'updateConnections'>;
  features: Partial<HubFeatures>;
  notices: ConnectionNotices;
  broadcast: Broadcast;
  quietly: Quietly;
}

/** Follows TikTok's second feed, the signed-in page. It only ever adds chat: trouble here costs no line. */
export function createTiktokPage({ store, features, notices, broadcast, quietly }: Deps) {
  return {
    /** What the normal feed reports. */
    notePrimary(state: string) {
      const { tiktokPage } = features;
      if (!tiktokPage) return;
      tiktokPage.notePrimaryState(state);
      const { pageCaptureEnabled, pageSignedInOnce } = store.connections.tiktok;
      // Whoever never set the page up isn't told that its login ran out.
      if (state !== 'connected' || pageCaptureEnabled === false || !pageSignedInOnce) return;
      if (tiktokPage.getStatus().state === 'signed_out') notices.tiktokPageSignedOut();
    },
    /** What the page feed itself reports. */
    onState(status: TikTokPageReport) {
      broadcast('tiktokPage', { status });
      quietly('tiktok.page', () => {
        if (status.signedIn) {
          if (!store.connections.tiktok.pageSignedInOnce) {
            store.updateConnections({ tiktok: { pageSignedInOnce: true } });
          }
          notices.tiktokPageSignedIn();
        }
        if (status.state === 'capturing') notices.tiktokPageCapturing();
        if (status.running && status.reloads >= 2 && status.frames === 0) notices.tiktokPageStalled();
      });
    },
  };
}
