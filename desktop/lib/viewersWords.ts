/** What viewers write stands in texts that the streamer made, and must never decide what these do. */

/** An address whose host is named. */
const HOST_NAMED = /^\s*https?:\/\/[^\s/?#\\]+[/?#]/i;
export const namesHost = (address: string) => HOST_NAMED.test(address);
/**
 * What a bot takes for a command, in any of the ways to type it. Ours may post as the streamer, whom every bot obeys. Some
 * of them take control characters for blanks.
 */
const COMMAND = /^[\s\p{Cc}!/！﹗︕‼⁉／]*[!/！﹗︕‼⁉／]/u;

/**
 * How a value stands in an address behind all that comes `before` it: inside one part of what follows the host. It
 * neither names the host nor leads to another page there.
 */
export const inAddress = (value: string, before: string) =>
  namesHost(before) && !/^\.+$/.test(value) ? encodeURIComponent(value.toWellFormed()) : '';

export const withoutCommand = (line: string) => line.replace(COMMAND, '');

/** An answer in our words. Where it begins with a command that somebody named, it first says whom it is for. */
export const inAnswer = (answer: string, to: string) => (COMMAND.test(answer) ? `@${to} ${answer}` : answer);

/** Twitch takes it away, and the rest is the line. */
const ACTION = /^\s*\/me\s/i;
export const withoutAction = (line: string) => line.replace(ACTION, '');

/** The line for chat that a template has become: a command only where the template is one. */
export function inChat(line: string, template: string): string {
  const action = ACTION.exec(line)?.[0];
  if (action && ACTION.test(template)) {
    return action + inChat(line.slice(action.length), withoutAction(template));
  }
  return COMMAND.test(template) ? line : withoutCommand(line);
}
