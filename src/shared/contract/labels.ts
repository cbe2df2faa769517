import type { Settings } from '../settings/index.ts';

/**
 * Who supported the stream last, as texts ready to show (empty: nobody yet), and what this stream brought. Everything
 * that begins with "session" starts anew with a stream.
 */
export interface StreamLabels {
  latestFollow: string;
  latestSub: string;
  latestGift: string;
  latestCheer: string;
  latestRaid: string;
  latestDonation: string;
  sessionTopCheer: string;
  sessionTopCheerBits: number;
  sessionFollows: number;
  sessionSubs: number;
  latestTiktokGift: string;
  sessionBits: number;
  sessionGiftCoins: number;
  sessionTopDonation: string;
  /** In US dollars. */
  sessionTopDonationAmount: number;
  latestMember: string;
  latestSuperchat: string;
  sessionTipCount: number;
}

export interface LabelRoutes {
  'GET /api/labels': { answer: { ok: true; labels: StreamLabels; config: Settings['labels'] } };
}

export interface LabelFrames {
  labelsUpdate: { labels: StreamLabels };
}
