import { toText } from '../settings/rules.ts';

/** Kick writes emotes into the text, as "[emote:305:KEKW]". */
export const KICK_EMOTE = /\[emote:(\d+):([^\]]+)\]/g;

/** What somebody wrote, for whoever draws it as plain text: Kick's emotes are there by their names. */
export const plainWords = ({ platform, text }: { platform: string; text?: unknown }) =>
  platform === 'kick' ? toText(text).replace(KICK_EMOTE, '$2') : toText(text);
