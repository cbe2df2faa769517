/*
 * Sample chat lines and events for drawing a chat without any service behind it. The pictures are
 * built in as data addresses, so nothing has to be loaded and the rows look the same without a
 * network. Lines get their place in the list as id, from 0 to 6.
 */
import type { ChatLine } from '#shared/records.ts';

/**
 * The encoding is needed for the colors above all: a bare `#` would end the address there and cut
 * the picture off.
 */
const picture = (inner: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 28 28">${inner}</svg>`)}`;

const WINK = picture(
  '<circle cx="14" cy="14" r="13" fill="#ffd23e"/><path d="M7 11h5M17 9v4M8 17q6 8 12 0" stroke="#4a2c00" stroke-width="2.4" fill="none" stroke-linecap="round"/>',
);
const HEART = picture('<path d="M14 25C2 16 2 5 9 5c3 0 5 3 5 3s2-3 5-3c7 0 7 11-5 20z" fill="#ff3d7f"/>');
const FACE = picture(
  '<path d="M0 0h28v28H0z" fill="#5b8def"/><circle cx="14" cy="11" r="6" fill="#ffe1c4"/><path d="M2 28q12-20 24 0z" fill="#2b3a67"/>',
);

const emote = (text: string, url: string) => ({ type: 'emote' as const, text, url });

/**
 * The order matters: the two lines by BrightOwl must stay neighbors to show one viewer writing
 * twice in a row. Where a line has fragments, they carry the emotes that `text` holds only as
 * words.
 */
const LINES: readonly Omit<ChatLine, 'id'>[] = [
  { user: 'luna', platform: 'twitch', role: 'mod', text: 'hi chat!' },
  {
    user: 'BrightOwl',
    platform: 'youtube',
    avatarUrl: FACE,
    text: "that last round was amazing, gg everyone! I can't believe you clutched it with one hp left lol",
  },
  { user: 'BrightOwl', platform: 'youtube', avatarUrl: FACE, text: 'and you did it twice' },
  {
    user: 'pixelace99',
    platform: 'kick',
    text: 'wink wink heart',
    fragments: [emote('wink', WINK), { type: 'text', text: ' ' }, emote('wink', WINK), emote('heart', HEART)],
  },
  { user: 'さくら', platform: 'tiktok', text: '初見です！今のプレイ、めちゃくちゃ上手いですね' },
  { user: 'كريم', platform: 'facebook', text: 'هذا أفضل بث شاهدته اليوم' },
  {
    user: 'leafy',
    platform: 'rumble',
    text: 'that play was wink actually',
    fragments: [
      { type: 'text', text: 'that play was ' },
      emote('wink', WINK),
      { type: 'text', text: ' actually' },
    ],
  },
];

/** What a chat really holds: short and long lines, one after the other by one viewer, emotes, and other scripts. */
export const SAMPLES = LINES.map((line, id) => ({ ...line, id }) as ChatLine & { id: number });

/**
 * These lack the `kind` that marks a row as an event; `Traffic` adds it and puts numbers in place
 * of these ids.
 */
export const EVENTS = [
  { id: 'e1', type: 'follow', eventClass: 'follow', platform: 'kick', user: 'maplemod' },
  {
    id: 'e2',
    type: 'gift',
    eventClass: 'virtual_gift',
    platform: 'tiktok',
    user: 'さくら',
    giftName: 'Rose',
    repeatCount: 5,
  },
];
