import { toText } from '../settings/rules.ts';

/** Kick writes emotes into the text, as "[emote:305:KEKW]". */
export const KICK_EMOTE = /\[emote:(\d+):([^\]]+)\]/g;

/** Blanks tell what pictures would: "KEKWKEKWlol" is no word. */
const withNames = (text: string) =>
  text
    .replace(/(\S)(?=\[emote:\d)/g, '$1 ')
    .replace(/(\[emote:\d+:[^\]]+\])(?=[\p{L}\p{N}])/gu, '$1 ')
    .replace(KICK_EMOTE, '$2');

/** What somebody wrote, for whoever draws it as plain text: Kick's emotes are there by their names. */
export const plainWords = ({ platform, text }: { platform: string; text?: unknown }) =>
  platform === 'kick' ? withNames(toText(text)) : toText(text);
