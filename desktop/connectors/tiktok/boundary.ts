import type { ChatMessage } from '#shared/records.ts';
import type { Diagnostics } from './diagnostics.ts';
import { textStructToString } from './payload.ts';

const STRING_FIELDS_TO_SANITIZE = ['user', 'uniqueId', 'text', 'giftName', 'value'];

/** The last stop before the hub: texts are texts, and each record says whose live it comes from. */
export function sanitizeOutboundMsg(
  message: ChatMessage,
  username: string,
  { noteUnreadable }: Pick<Diagnostics, 'noteUnreadable'>,
): ChatMessage {
  const fields: Record<string, unknown> = message;
  for (const name of STRING_FIELDS_TO_SANITIZE) {
    if (typeof fields[name] !== 'object' || fields[name] === null) continue;
    const text = textStructToString(fields[name]);
    if (!text) noteUnreadable(name, fields);
    fields[name] = text || (name === 'user' ? 'anon' : '');
  }
  if (username) fields.streamChannel ??= username;
  return message;
}
