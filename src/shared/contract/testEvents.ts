import type { PlatformId } from '../platforms/ids.ts';
import type { ChatLine, PlatformEvent } from '../records.ts';
import type { DebugRoutes } from './debug.ts';

/** A page posts these in a body; a Stream Deck key or a bookmark sends the same names in its address. */
type Takes<Fields> = { body: Fields; query: Fields };
type Sent = { answer: { ok: true; event: PlatformEvent } };
type Shown = { answer: { ok: true; message: ChatLine } };

/** Sample chat and events for the streamer's own overlays. Everything that could reach the stream is refused in Live mode. */
export interface TestEventRoutes {
  'GET /api/simulate/status': { answer: { ok: true; productionMode: boolean } };
  'POST /api/simulate/preview/:kind': Takes<{ count?: number; type?: string }> & {
    answer: { ok: true; count: number; previewOnly: true };
  };
  'POST /api/simulate/chat': Takes<{ platform?: string }> & Shown;
  'POST /api/simulate/first-time': Shown;
  'POST /api/simulate/translation': Takes<{ platform?: string; lang?: string }> & Shown;
  /** Of a platform that is on. `shownOnly`: overlays draw it, and no action answers. */
  'POST /api/simulate/alert': { query: { shownOnly?: '1' } } & Sent;
  'POST /api/chat/clear': { answer: { ok: true } };
  /** One record of the sender's own making. `asTest`: while tests are locked, only the editors' previews draw it. */
  'POST /api/chat/inject': {
    body: { message: ChatLine | PlatformEvent };
    query: { asTest?: '1' };
    /** `enriched`: a gift has its picture. */
    answer: {
      ok: true;
      previewOnly?: true;
      enriched: boolean;
      tiktokCatalog: DebugRoutes['GET /api/tiktok/catalog']['answer'] | null;
    };
  };
  'POST /api/simulate/like': Takes<{ count?: number }> & { answer: { ok: true; count: number } };
  'POST /api/simulate/gift': Takes<{
    user?: string;
    uniqueId?: string;
    userId?: string;
    giftName?: string;
    giftId?: number;
    diamondCount?: number;
    repeatCount?: number;
    coins?: number;
  }> &
    Sent;
  'POST /api/simulate/event': Takes<{
    platform?: string;
    type?: string;
    user?: string;
    count?: number;
    bits?: number;
    viewers?: number;
    title?: string;
    cost?: number;
    input?: string;
  }> &
    Sent;
  'POST /api/simulate/youtube/superchat': Takes<{
    usd?: number;
    amountUsd?: number;
    user?: string;
    text?: string;
    value?: string;
    currency?: string;
    tier?: number;
  }> &
    Sent;
  'POST /api/simulate/youtube/member': Takes<{
    milestone?: boolean;
    user?: string;
    tier?: string;
    months?: number;
    isUpgrade?: boolean;
  }> &
    Sent;
  'POST /api/simulate/youtube/gift': Takes<{
    count?: number;
    repeatCount?: number;
    user?: string;
    tier?: string;
  }> &
    Sent;
  'POST /api/simulate/join': { query: { platform?: string } } & Sent;
  'POST /api/simulate/bot-echo': { answer: { ok: true; platforms: PlatformId[] } };
}
