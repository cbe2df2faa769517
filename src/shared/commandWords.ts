/** The words by which chat calls a command. */
import { isList, own, toText } from './settings/rules.ts';

/** What the rules read of a command, the streamer's own and a built-in one alike. */
interface Triggered {
  name: string;
  aliases?: readonly string[];
  platforms?: Readonly<Record<string, boolean>>;
}

/** A platform that the command doesn't name is allowed. */
export const cmdAllowsPlatform = ({ platforms }: Triggered, platform: string) =>
  own(platforms, platform) !== false;

/** Clips, follow ages and ads exist on Twitch alone: such a command has no choice of platforms. */
export const worksOn = ({ platforms = { twitch: true } }: Triggered, platform: string) =>
  own(platforms, platform) === true;

/** What has become of "´", which many type in "!what´s": a blank, and an accent on it. */
const PARTED = / (?=\p{M})/gu;

/** "İ" in lower case: Turkish phones begin a line with it, as in "!İnstagram". */
const DOTTED_TWICE = /i\u0307/g;

/** As commands are compared. A Japanese keyboard types "！", and a blank as wide as a letter. */
export const asCalled = (text: unknown) =>
  toText(text).normalize('NFKC').replace(PARTED, '').toLowerCase().replace(DOTTED_TWICE, 'i');

/** The word as it is typed in chat: "uptime" answers to "!uptime" too. Empty for a blank one. */
export function triggerOf(word: unknown) {
  // Older versions put a "!" before the wide one.
  const trigger = asCalled(toText(word).replace(/^\s*!！/, '!')).trim();
  return !trigger || trigger.startsWith('!') ? trigger : `!${trigger}`;
}

export const triggersFor = ({ name, aliases }: Triggered) =>
  [name, ...(isList(aliases) ? aliases : [])].map(triggerOf).filter(Boolean);
