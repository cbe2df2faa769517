/**
 * The environment variables that tests and practice copies set, read in one place. An empty value counts as
 * unset everywhere.
 */
export function readSwitches(env: NodeJS.ProcessEnv = process.env) {
  const port = Number(env.SENDARO_TEST_PORT);
  return {
    /** The local server's port of a test copy, which also sends no reports. */
    testPort: Number.isInteger(port) && port > 0 && port < 65536 ? port : null,
    /** A practice copy beside the installed one, with its own data and port. */
    sandbox: Boolean(env.SENDARO_SANDBOX),
    /** Links that would open in the system browser are only noted. */
    noBrowser: env.SENDARO_NO_BROWSER === '1',
    /** Serves pages without a window of its own: most tests look at them in their own browser. */
    noWindow: env.SENDARO_NO_WINDOW === '1',
    underTest: Boolean(env.SENDARO_TEST_PORT) || env.NODE_ENV === 'test',
    /** A version, as "1.2.3" or "1.2.3:live": plays an update through without one. */
    fakeUpdate: env.SENDARO_FAKE_UPDATE ?? '',
    /** JSON: a service's short name to the base address to use instead of the real one. */
    serviceAddresses: env.SENDARO_SERVICE_ADDRESSES ?? '',
    /** The same for the live sockets of single tip services. These win. */
    tipSockets: {
      streamlabs: env.SENDARO_STREAMLABS_SOCKET_URL ?? '',
      streamelements: env.SENDARO_STREAMELEMENTS_SOCKET_URL ?? '',
    },
    /** Where a practice copy fetches the simulcast's programs. */
    toolsSite: env.SENDARO_TOOLS_SITE ?? '',
    /** Where pages come from instead of the build. */
    pages: env.SENDARO_PAGES ?? '',
    /** The address of the service's language model, instead of its own one. */
    aiProxy: env.SENDARO_PROXY_URL ?? '',
    /** One console line per chat message, for looking into read-aloud. */
    speechDebug: env.TTS_DEBUG === '1',
    /** Console lines on what the streamer's actions make of every event, as they have for every command. */
    actionsDebug: env.SENDARO_ACTIONS_DEBUG === '1',
    /** What Speaker.bot and the app say to each other. */
    speakerBotDebug: env.SPEAKERBOT_DEBUG === '1',
    /** Console lines on TikTok chat with emotes, on gifts, and on messages that can't be read. */
    tiktokDebug: {
      chat: env.TIKTOK_DEBUG === '1',
      gifts: env.TIKTOK_GIFT_DEBUG === '1',
      errors: env.TIKTOK_CHAT_DEBUG === '1',
    },
    /** A program that speaks as macOS' `say` does, for a system without voices of its own. */
    say: env.SENDARO_SAY ?? '',
    /** How long a liker or gifter stays on the boards. */
    likesTtlMs: Number(env.TIKTOK_LIKES_TTL_MS) || 30 * 60_000,
  };
}
export type Switches = ReturnType<typeof readSwitches>;
