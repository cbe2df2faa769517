import { FEEDS, type Feed } from '#shared/relay/destinations.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { type GateEvent, isPrivate, nextGate, openGate, phaseOf } from './gate.ts';

/** Remembers who may have the stream, also from one run of the app to the next: the program may stream on. */
export function createGatekeeper(keeper: Keeper) {
  const file = keeper.file({
    name: 'relay/gate.json',
    area: 'relay',
    holds: 'object',
    content: () => ({ isPrivate: gate.isPrivate, testUntil: gate.testUntil }),
  });
  const saved = file.load();
  const testUntil = toNumber(own(saved, 'testUntil')) || 0;
  let gate: ReturnType<typeof openGate> = openGate(
    own(saved, 'isPrivate') === true,
    testUntil > Date.now() ? testUntil : 0,
  );

  return {
    tell(event: GateEvent) {
      const before = gate;
      gate = nextGate(before, event);
      for (const feed of FEEDS) {
        const [was, is] = [phaseOf(before, feed), phaseOf(gate, feed)];
        if (was !== is) console.log(`[relay] ${feed}: ${was} → ${is} (${event.type})`);
      }
      // The app may be killed in the next moment.
      if (gate.isPrivate !== before.isPrivate || gate.testUntil !== before.testUntil) file.saveAtOnce();
    },
    isPrivate: () => isPrivate(gate),
    /** Until when a test waits for its stream; 0 while none does. */
    testUntil: () => gate.testUntil,
    phase: (feed: Feed) => phaseOf(gate, feed),
    heldSince: (feed: Feed) => gate.feeds[feed].heldSince,
    /** The end of a stream was told that is still seen to run. */
    isEnding: () => FEEDS.some(feed => gate.feeds[feed].endToldAt > 0),
  };
}
export type Gatekeeper = ReturnType<typeof createGatekeeper>;
