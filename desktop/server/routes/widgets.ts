/*
 * Gives pages the recent events, the labels and the wheel, each read from its own part of the app,
 * with the saved settings beside the state of labels and wheel. It also clears the events and
 * spins the wheel.
 */
import type { EventList } from '../../features/widgets/eventList.ts';
import type { Labels } from '../../features/widgets/labels/index.ts';
import type { Wheel } from '../../features/widgets/wheelSpin.ts';
import type { Store } from '../../store/index.ts';
import { type Route, reply } from '../router.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  productionMode: () => boolean;
  eventList: EventList;
  labels: Labels;
  wheel: Wheel;
}

export function mountWidgetRoutes(route: Route, { store, productionMode, eventList, labels, wheel }: Deps) {
  route('GET /api/events/recent', ({ query, res }) => {
    res.set('Cache-Control', 'no-store');
    // `productionMode` is asked on each request, so test events vanish from the list as soon as it
    // turns true and return when it turns false.
    return { ok: true, events: eventList.list(query.limit, { includeTests: !productionMode() }) };
  });
  route('POST /api/events/recent/clear', () => {
    eventList.clear();
    return { ok: true };
  });

  route('GET /api/labels', () => ({ ok: true, labels: labels.getState(), config: store.settings.labels }));

  route('GET /api/wheel', () => ({ ok: true, spinning: wheel.isSpinning(), config: store.settings.wheel }));
  route('POST /api/wheel/spin', ({ body }) => {
    // A refused spin keeps its own explanation and only gains the status 400.
    const spun = wheel.spin(body.entries);
    return spun.ok ? spun : reply(400, spun);
  });
}
