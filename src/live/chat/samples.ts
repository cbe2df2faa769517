/*
 * Builds made-up chat rows from a fixed table, with one reward event after them. Each call takes
 * fresh ids from the caller's counter, in row order, and gives the rows one common time. Lines
 * flagged in the table also get fragments, in which single emoji become pictures.
 */
import { emojiPicture } from '#shared/emojiPicture.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import type { ChatFragment, Role } from '#shared/records.ts';
import type { ChatListItem } from '../values.ts';

type Line = [user: string, platform: PlatformId, role: Role | null, text: string, emotes?: true];

const LINES: readonly Line[] = [
  ['maplemod', 'twitch', 'mod', 'how long have you been streaming?'],
  ['leafy', 'youtube', 'vip', 'wow that clutch was so cool !!'],
  ['pixelace99', 'twitch', 'sub', 'that play was 🔥 actually', true],
  ['olivine', 'kick', 'sub', 'first time here, loving the vibe 💜'],
  ['fernpile', 'tiktok', null, '🔥 😂 💜', true],
  ['tubevisitor', 'youtube', null, 'hi from youtube !!'],
  ['catparty', 'tiktok', null, '🔥🔥🔥', true],
];

const asFragment = (text: string): ChatFragment =>
  /^\p{Extended_Pictographic}$/u.test(text)
    ? { type: 'emote', text, url: emojiPicture(text) }
    : { type: 'text', text };

/**
 * The group in the pattern keeps the emoji in the split, and the filter drops the empty strings
 * between neighbours: "🔥🔥🔥" gives three emotes and no text.
 */
const fragmentsOf = (text: string) =>
  text
    .split(/(\p{Extended_Pictographic})/u)
    .filter(Boolean)
    .map(asFragment);

/** A small chat that shows every kind of row, for as long as there is no real one. */
export function sampleChat(nextId: () => number): ChatListItem[] {
  const now = Date.now();
  // Counted from the page's start, unlike the timestamp, so the two can't be compared.
  const _coalescedAt = performance.now();
  const lines = LINES.map(([user, platform, role, text, emotes]) => ({
    user,
    platform,
    role,
    text,
    id: nextId(),
    timestamp: now,
    _coalescedAt,
    fragments: emotes && fragmentsOf(text),
  }));
  const redeem: ChatListItem = {
    kind: 'event',
    type: 'reward',
    eventClass: 'reward',
    platform: 'twitch',
    user: 'checkinfan',
    value: 'CHECK IN',
    id: nextId(),
    timestamp: now,
    _coalescedAt,
  };
  return [...lines, redeem];
}
