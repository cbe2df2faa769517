import type { HubFrames } from './contract/hub.ts';
import type { ModerationRecord } from './records.ts';

export type Removal = HubFrames['chatRemove'];

export const removalOf = ({ platform, msgId = null, userId = null, all }: ModerationRecord): Removal => ({
  platform,
  msgId,
  userId,
  all: Boolean(all),
});

const MESSAGE_IDS = ['msgId', 'messageId', 'platformMessageId', 'wordsId'];
const SENDER_IDS = ['userId', 'youtubeChannelId', 'uniqueId', 'platformUserId'];

export type Row = { platform: string; [field: string]: unknown };

/** Made up by a test button, and no word of a viewer. */
export const isTest = ({ simulated, _test }: { simulated?: unknown; _test?: unknown } | Row) =>
  Boolean(simulated || _test);

/** Whether a moderator meant this message: by itself, with all that its sender wrote, or with the whole chat. */
export function isRemoved(row: Row, { platform, msgId, userId, all }: Removal) {
  if (row.platform !== platform) return false;
  if (all) return true;
  // Twitch names the sender of a deleted message too: their other lines stay.
  const [id, fields] = msgId ? [msgId, MESSAGE_IDS] : [userId, SENDER_IDS];
  return Boolean(id) && fields.some(field => row[field] != null && String(row[field]) === String(id));
}

/** The same for what viewers gave for: clearing the whole chat is meant for the talk, and takes nothing of it. */
export const isGiftRemoved = (row: Row, removal: Removal) => !removal.all && isRemoved(row, removal);
