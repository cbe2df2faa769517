interface Options {
  askAfterMs: number;
  dropAfterMs: number;
  /** Asks the other side for a sign of life, again and again until one comes. */
  ask: () => void;
  drop: () => void;
}

/** Notices a connection that died without a word, as it does when the network changes. */
export function watchSilence({ askAfterMs, dropAfterMs, ask, drop }: Options) {
  const asking = setInterval(ask, askAfterMs);
  const dropping = setTimeout(drop, dropAfterMs);

  return {
    heard() {
      asking.refresh();
      dropping.refresh();
    },
    stop() {
      clearInterval(asking);
      clearTimeout(dropping);
    },
  };
}
