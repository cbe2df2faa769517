import { verbatim } from '#shared/msg.ts';
import { SAMPLE_USER } from '../box/sample.ts';
import type { GiftAlertSettings, GiftCard } from './cards.ts';

/** What the streamer's preview shows while no gift comes. */
export const SAMPLE_GIFT: GiftCard = {
  id: 0,
  key: '',
  event: {
    type: 'gift',
    platform: 'tiktok',
    user: SAMPLE_USER,
    eventClass: 'virtual_gift',
    giftName: verbatim('Rose'),
    avatarUrl: '',
    giftImageUrl: '',
  },
  count: 5,
  bumpSeq: 0,
  lastAt: 0,
  expireAt: 0,
};

/** For as long as anybody looks. */
export const staying = (settings: GiftAlertSettings): GiftAlertSettings => ({ ...settings, durationMs: 1e9 });
