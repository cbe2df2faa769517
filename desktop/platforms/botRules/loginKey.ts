import { toText } from '#shared/settings/rules.ts';

/** A viewer as the bot keeps them, however their name was typed. Many type an @ first, and YouTube's names have one. */
export const loginKey = (name: unknown) => toText(name).trim().toLowerCase().replace(/^@/, '');

/** Neither a sentence nor a link: what a viewer typed, as the bot may repeat it. */
export const canBeLogin = (typed: string) => /^[\w-]{1,30}$/.test(typed);
