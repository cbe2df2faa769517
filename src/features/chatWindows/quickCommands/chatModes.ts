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
