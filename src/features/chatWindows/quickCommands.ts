/** What the quick-command tiles of the chat windows do. */
import type { Settings } from '#shared/settings/index.ts';

type ReadAloud = Settings['tts'];

/** Whom every platform reads aloud; "mixed" when they differ, null when none of them says. */
export function ttsAudienceOf(tts: ReadAloud) {
  const audiences = new Set(
    Object.values(tts)
      .map(({ audience }) => audience)
      .filter(Boolean),
  );
  const [first = null] = audiences;
  return audiences.size > 1 ? 'mixed' : first;
}

export const ttsEnabledAny = (tts: ReadAloud) => Object.values(tts).some(({ enabled }) => enabled);

/** The same change for every platform. */
export const changeAllTts = (
  tts: ReadAloud,
  change: Partial<Pick<ReadAloud[string], 'audience' | 'enabled'>>,
): ReadAloud =>
  Object.fromEntries(Object.entries(tts).map(([platform, rules]) => [platform, { ...rules, ...change }]));

/** The chat modes of Twitch as the window has set them: Twitch is never asked. */
export interface ChatModes {
  slow: boolean;
  emote: boolean;
  follower: boolean;
  sub: boolean;
}

interface ModeDeps {
  chatModes: ChatModes;
  setChatModes: (next: (modes: ChatModes) => ChatModes) => void;
  /** Rejects when Twitch didn't take it. */
  send: (on: boolean) => Promise<unknown>;
}

/** The tile lights at once, and goes out again when Twitch refuses. */
export async function toggleTwitchChatMode(
  mode: keyof ChatModes,
  { chatModes, setChatModes, send }: ModeDeps,
) {
  const on = !chatModes[mode];
  const show = (lit: boolean) => setChatModes(modes => ({ ...modes, [mode]: lit }));
  show(on);
  await send(on).catch(() => show(!on));
}
