/*
 * Makes Ko-fi and the other tip services as two features that report through the same `onEvent` of
 * the hub. Ko-fi needs no start or stop here: it works through its routes and its part of `hello`,
 * while the tips also start, stop and follow wake-ups.
 */
import { createKofi, createTips } from '../../features/tips/index.ts';
import { mountDonationRoutes } from '../routes/donations.ts';
import { mountKofiRoutes } from '../routes/kofi.ts';
import type { Ground, Wired } from './ground.ts';

/** The tips of Ko-fi and of every other service that the streamer has connected. */
export function wireTips(ground: Ground) {
  const { services, store, hub, wake, t } = ground;
  const { onEvent, tell } = hub;
  const kofi = createKofi({ store, onEvent });
  const tips = createTips({ store, addresses: services, onEvent, tell, t });
  wake.onWake('tips', tips.wake);

  const wired: Wired = {
    hello: { kofi: kofi.view },
    routes({ route, control }) {
      mountKofiRoutes(route, control, { ...ground, kofi });
      mountDonationRoutes(route, { ...ground, tips });
    },
    start: tips.start,
    stop: tips.stop,
  };
  return { ...wired, kofi, tips };
}
