import { toText } from '#shared/settings/rules.ts';

/** A viewer as the bot keeps them, however their name was typed. */
export const loginKey = (name: unknown) => toText(name).trim().toLowerCase().replace(/^@/, '');
