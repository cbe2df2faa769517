import { CHAT_STYLE_IDS } from '#shared/chatStyleIds.ts';

const LOOK_MS = 60_000;
/** Whoever switches to a scene with chat later than that goes uncounted. */
const LOOKS_MAX = 15;

interface Deps {
  /** The chat overlay is open in a streaming program, not in the app's own preview. */
  isOnStream: () => boolean;
  /** The chosen style. */
  style: () => string;
  send: (event: { path: string; label: string; detail: string }) => unknown;
}

/** Tells once a stream which look of the chat viewers really see. Trying one in the app doesn't count. */
export function createChatStyleUsage({ isOnStream, style, send }: Deps) {
  let timer: NodeJS.Timeout | undefined;
  let looks = 0;

  function stop() {
    clearInterval(timer);
    timer = undefined;
  }
  function look() {
    looks++;
    if (isOnStream()) {
      stop();
      const detail = CHAT_STYLE_IDS.find(id => id === style()) ?? 'default';
      send({ path: 'main', label: 'Chat style on stream', detail });
    } else if (looks >= LOOKS_MAX) stop();
  }

  return {
    streamStarted() {
      if (timer) return;
      looks = 0;
      timer = setInterval(look, LOOK_MS).unref();
      look();
    },
    streamEnded: stop,
  };
}
