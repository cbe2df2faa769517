/*
 * Holds made-up chat lines, each with a user, a platform and a text. They carry no id, so whoever
 * draws them as rows has to add one.
 */
import { verbatim } from '#shared/msg.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';

const line = (user: string, platform: PlatformId, text: string) => ({ user, platform, text });

/** What viewers might say: stands in for a chat that has no line yet. */
export const WELCOME_SAMPLE_CHAT = [
  line('juno', 'twitch', verbatim('that drop was clean')),
  line('pixelfox', 'youtube', verbatim('what headset is this')),
  line('mellow.m', 'tiktok', verbatim('first time catching you live')),
  line('dexter', 'kick', verbatim('W stream')),
  line('lua_br', 'youtube', verbatim('hi from Brazil!')),
  line('owlbert', 'twitch', verbatim('gg')),
  line('sunny', 'tiktok', verbatim('how long have you been streaming?')),
  line('rikku', 'kick', verbatim('lets gooo')),
] as const;

/**
 * Depends on the order above: these are the lines from Twitch, YouTube and TikTok.
 */
export const SETUP_SAMPLE_CHAT = WELCOME_SAMPLE_CHAT.slice(0, 3);
