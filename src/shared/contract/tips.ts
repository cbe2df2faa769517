import type { kofi } from '../settings/signIns.ts';
import type { LiveTipService, TipService, WebhookTipService } from '../tipServices.ts';

export type KofiSwitches = Omit<typeof kofi, 'verificationToken'>;
/** Never the token itself. */
export type KofiView = KofiSwitches & { tokenConfigured: boolean };

export type TipFeedState = 'off' | 'connecting' | 'connected' | 'retrying' | 'bad_token';
/**
 * Why a feed isn't connected. It tries again by itself after the last three, and after "bad_token" where that token has
 * worked before.
 */
export type TipFeedError = 'bad_token' | 'not_jwt' | 'expired' | 'lost' | 'cant_reach' | 'refused';

export interface TipFeedStatus {
  state: TipFeedState;
  /** Empty when nothing is wrong. */
  error: TipFeedError | '';
  /** What the service itself said of it; empty where it said nothing. */
  answer: string;
  /** Since the app's start; 0 before the first one. */
  lastTipAt: number;
  lastTip: { user: string; amount: number; currency: string } | null;
  /** When the token runs out; 0 for never. */
  expiresAt: number;
}

interface TipServiceView {
  enabled: boolean;
  tokenConfigured: boolean;
}
export type TipServicesView = Record<WebhookTipService, TipServiceView & { reached: boolean }> &
  Record<LiveTipService, TipServiceView & { live: TipFeedStatus }>;

type Webhook = {
  /** The secret may also stand in the header `x-webhook-token` or in the body. */
  query: { token?: string };
  body: object;
  answer: { ok: true };
};

export interface TipRoutes {
  /** `data` is JSON as text. */
  'POST /api/webhooks/kofi': { body: { data: string }; answer: { ok: true; skipped?: string } };
  'POST /api/webhooks/tipeee': Webhook;
  'POST /api/webhooks/fourthwall': Webhook;
  'GET /api/kofi/config': { answer: KofiView };
  /** What isn't sent stays; an empty token clears. The first token switches Ko-fi on. */
  'POST /api/kofi/config': {
    body: Partial<Omit<KofiSwitches, 'reached'>> & { verificationToken?: string };
    answer: { ok: true };
  };
  /** Where Ko-fi reaches this streamer: the service takes the tip and passes it on to the app. */
  'GET /api/kofi/address': { answer: { url: string; signedIn: boolean; error?: string } };
  'POST /api/kofi/test': { answer: { ok: true } };
  'GET /api/donations/config': { answer: TipServicesView };
  /** A token without `enabled` switches its service on. */
  'POST /api/donations/config': {
    body: { [Id in TipService]?: { enabled?: boolean; token?: string } };
    answer: { ok: true };
  };
  'POST /api/donations/test': { body: { provider: TipService }; answer: { ok: true } };
}
