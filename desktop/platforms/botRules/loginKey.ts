export { loginKey } from '#shared/viewerNames.ts';

/** Neither a sentence nor a link: what a viewer typed, as the bot may repeat it. */
export const canBeLogin = (typed: string) => /^[\w-]{1,30}$/.test(typed);
