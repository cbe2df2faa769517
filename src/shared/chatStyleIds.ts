/** Every look of the chat. */
export const CHAT_STYLE_IDS = [
  ...(['default', 'petal', 'broadcast', 'clean', 'terminal', 'neon', 'comic'] as const),
  ...(['frost', 'sticky', 'retro', 'aurora', 'receipt', 'captions', 'quest'] as const),
] as const;
/**
 * Follows the list: without `as const` there, this would be plain `string`.
 */
export type ChatStyleId = (typeof CHAT_STYLE_IDS)[number];
