import type { Translate } from '#shared/platforms/capabilities.ts';
import { FEEDS } from '#shared/relay/destinations.ts';
import type { Engine } from '../engine.ts';
import type { Tools } from '../tools.ts';
import type { Gatekeeper } from './gatekeeper.ts';

interface Deps {
  gate: Pick<Gatekeeper, 'isPrivate'>;
  engine: Pick<Engine, 'channel' | 'isOnline' | 'status'>;
  tools: Pick<Tools, 'arePresent'>;
  isEnabled(): boolean;
  /** A platform has the stream, or had it and tries again. */
  isLive(): boolean;
  t: Translate;
}

/** What a private test asks of the relay. */
export function createPrivateTest({ gate, engine, tools, isEnabled, isLive, t }: Deps) {
  const { channel } = engine;
  /** It was ended, and stands until the media server can say whether somebody streams by now. */
  let isOver = false;

  async function settle() {
    if (!isOver) return;
    const looks = gate.isPrivate() ? FEEDS.map(engine.isOnline) : [];
    const isComing = await Promise.all(looks).then(
      online => online.includes(true),
      () => (engine.status().running ? null : false),
    );
    // Another test has begun meanwhile, or everybody may have the stream.
    if (!isOver || isComing === null) return;
    isOver = false;
    channel.tell({ type: 'tested', isComing });
  }

  return {
    /** Answers whether it is one: a stream that platforms have stays theirs. */
    beginTest(until: number) {
      isOver = false;
      channel.tell({ type: 'test', until, isLive: isLive() });
      return gate.isPrivate();
    },
    /** It waits for no stream any more. `goLive`: the platforms get the one that runs, too. */
    async endTest(goLive: boolean) {
      isOver = !goLive;
      if (goLive) channel.tell({ type: 'goLive' });
      else await settle();
    },
    /** With each look at what comes in. */
    settle,
    /** Why OBS's stream can't be looked at; "" when it can. */
    whyNoTest() {
      if (!isEnabled()) {
        return t('Turn Sendaro on first: the check reads the stream OBS sends to the relay on this PC.');
      }
      if (!tools.arePresent()) {
        return t("The streaming tools aren't ready yet, so the check can't read OBS's stream.");
      }
      return engine.status().running ? '' : t('Sendaro is still starting up. Try again in a few seconds.');
    },
  };
}
