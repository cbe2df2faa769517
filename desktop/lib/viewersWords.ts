/** What viewers write stands in texts that the streamer made, and must never decide what these do. */

/** An address whose host is named. */
const HOST_NAMED = /^\s*https?:\/\/[^\s/?#\\]+[/?#]/i;
export const namesHost = (address: string) => HOST_NAMED.test(address);
/**
 * What a bot takes for a command, in any of the ways to type it. Ours may post as the streamer, whom every bot obeys.
 */
const COMMAND = /^[\s!/！﹗︕‼⁉／]*[!/！﹗︕‼⁉／]/;

/**
 * How a value stands in an address behind all that comes `before` it: inside one part of what follows the host. It
 * neither names the host nor leads to another page there.
 */
export const inAddress = (value: string, before: string) =>
  namesHost(before) && !/^\.+$/.test(value) ? encodeURIComponent(value.toWellFormed()) : '';

export const withoutCommand = (line: string) => line.replace(COMMAND, '');

/** The line for chat that a template has become: a command only where the template is one. */
export const inChat = (line: string, template: string) =>
  COMMAND.test(template) ? line : withoutCommand(line);
