/** The words by which chat calls a command. */
import type { Settings } from './settings/index.ts';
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

/** The word as it is typed in chat: "uptime" answers to "!uptime" too. Empty for a blank one. */
export function triggerOf(word: unknown) {
  const trigger = toText(word).trim().toLowerCase();
  return !trigger || trigger.startsWith('!') ? trigger : `!${trigger}`;
}

export const triggersFor = ({ name, aliases }: Triggered) =>
  [name, ...(isList(aliases) ? aliases : [])].map(triggerOf).filter(Boolean);

/** Those of read-aloud, which gets each line before the bot does. A word without its "!" never answers there. */
export function speechCommands({ ttsEngine, nativeTts }: Pick<Settings, 'ttsEngine' | 'nativeTts'>) {
  const { skip, stop, voices, voice } = nativeTts.commands;
  const isNative = ttsEngine.toLowerCase() === 'native';
  return [skip, stop, voices, voice].map(({ trigger, enabled }) => ({
    name: trigger,
    enabled: enabled && isNative && trigger.trim().startsWith('!'),
  }));
}

/** What stands behind the command, as typed; null when the trimmed line doesn't call it. */
export function matchCmd(line: string, command: Triggered): string | null {
  const typed = line.toLowerCase();
  const trigger = triggersFor(command).find(word => typed === word || typed.startsWith(`${word} `));
  if (trigger === undefined) return null;
  // Not by length: "İ" is longer in lower case.
  return line.split(' ').slice(trigger.split(' ').length).join(' ').trim();
}
