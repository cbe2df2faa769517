import type { ShownMessage } from './contract/hub.ts';
import { isTest } from './removal.ts';

/** What Home tells of the whole stream, however much of it was said before the window was opened. */
export interface StreamTotals {
  /** How often viewers have given. Redeems are counted apart. */
  supporters: number;
  /** Lines of chat, by platform. */
  lines: Record<string, number>;
  /** By the reward's title. */
  redeems: Record<string, number>;
}

/** Another streamer's viewers make this stream no livelier. */
export const isLineOfStream = (message: ShownMessage) =>
  message.kind !== 'event' && !isTest(message) && !message.sourceChannelId;

/** Empty for whatever redeemed no reward. */
export const redeemedTitle = ({ type, rewardTitle }: ShownMessage) =>
  type === 'reward' ? String(rewardTitle ?? '').trim() : '';
