/*
 * Lets clients list, create, change, delete and control the stream timers, and set how they look.
 * The timers object does the work and signals a failure with a falsy result, which becomes a 404
 * here, or a 400 when no timer could be added. The look takes another way: it is saved in the
 * store and then broadcast.
 */
import { sanitizeTimerItems } from '#shared/settings/timers.ts';
import type { StreamTimers } from '../../features/widgets/timers/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { readLook } from './readLook.ts';
import { showInSettings } from './showInSettings.ts';

const missing = () => reply(404, { error: 'timer not found' });

export function mountTimerRoutes(route: Route, ground: Ground, timers: StreamTimers) {
  const { store, hub, t } = ground;
  const shown = showInSettings(ground);

  route('GET /api/timers', ({ res }) => {
    // The answer carries the server's clock, which would be wrong in a cached copy.
    res.set('Cache-Control', 'no-store');
    const { enabled, overlay } = store.settings.timers;
    return { ok: true, enabled, items: timers.list(), overlay, serverNow: Date.now() };
  });

  route('POST /api/timers', ({ body }) => {
    const timer = shown(timers.create(body));
    if (timer) return { ok: true, timer };
    const { most } = sanitizeTimerItems;
    return reply(400, { error: t('There is room for {most} timers. Delete one first.', { most }) });
  });
  route('PATCH /api/timers/:id', ({ params, body }) => {
    const timer = shown(timers.update(params.id, body));
    return timer ? { ok: true, timer } : missing();
  });
  route('DELETE /api/timers/:id', ({ params }) =>
    shown(timers.remove(params.id)) ? { ok: true } : missing(),
  );
  route('POST /api/timers/:id/control', ({ params, body }) => {
    const controlled = timers.control(params.id, body.action, body.seconds);
    // Two failures are told apart: no result at all means 404, while a result whose ok is false
    // goes out whole as the body of a 400.
    if (!controlled) return missing();
    return controlled.ok ? controlled : reply(400, controlled);
  });

  route('POST /api/timers/config', ({ body }) => {
    const look = readLook(body);
    if (!look) return reply(400, { error: 'nothing to update' });
    store.updateSettings({ timers: look });
    hub.broadcastSettings();
    return { ok: true };
  });
}
