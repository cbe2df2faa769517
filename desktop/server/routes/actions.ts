import express from 'express';
import { STEP_TYPES } from '#shared/actions/stepTypes.ts';
import { TRIGGER_TYPES } from '#shared/actions/triggerTypes.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { Hotkeys } from '../../features/actions/hotkeys.ts';
import type { Actions } from '../../features/actions/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

/** Some apps send a link nothing but words. */
export const ACTION_BODIES = { '/api/actions/webhook': express.text() };

/** A viewer who isn't there; no page counts what they do. */
function simulated(viewer: unknown) {
  const text = (field: string, otherwise: string) => toText(own(viewer, field)) || otherwise;
  const user = text('user', 'TestUser');
  const userName = text('userName', user.toLowerCase());
  return {
    kind: text('kind', 'event'),
    type: text('type', 'manual'),
    platform: text('platform', 'twitch'),
    user,
    userName,
    // The texts of an action for raids call them so.
    fromUser: user,
    fromUserLogin: userName,
    role: text('role', 'broadcaster'),
    isModerator: Boolean(own(viewer, 'isModerator')),
    isSubscriber: Boolean(own(viewer, 'isSubscriber')),
    isFollower: own(viewer, 'isFollower') !== false,
    text: text('text', ''),
    simulated: true,
  };
}

interface Deps extends Pick<Ground, 't'> {
  actions: Actions;
  hotkeys: Pick<Hotkeys, 'status'>;
}

export function mountActionRoutes(route: Route, control: Route, { actions, hotkeys, t }: Deps) {
  route('GET /api/actions/types', () => ({ triggerTypes: [...TRIGGER_TYPES], eventTypes: [...STEP_TYPES] }));
  route('GET /api/actions/history', () => ({ history: actions.getHistory() }));
  route('DELETE /api/actions/history', () => {
    actions.clearHistory();
    return { ok: true };
  });

  route('GET /api/actions/viewers', ({ query }) => ({
    ok: true,
    ...actions.viewerVariables(toText(query.search)),
  }));
  route('POST /api/actions/viewers', ({ body }) => {
    actions.changeViewerVariable(toText(body.viewer), toText(body.name), toText(body.value));
    return { ok: true };
  });

  control('POST /api/actions/run/:id', ({ params, body }) =>
    actions.manualFire(params.id, simulated(body.mock), 'test')
      ? { ok: true }
      : reply(404, { error: 'action not found' }),
  );
  route('POST /api/actions/press/:id', ({ params }) =>
    actions.manualFire(params.id, { kind: 'event', type: 'manual', platform: 'manual', user: '' })
      ? { ok: true }
      : reply(404, { error: t("That action isn't there anymore") }),
  );

  route('POST /api/actions/webhook/:slug', ({ params, query, req }) => {
    const fired = actions.processWebhookIn(params.slug, req.body, query.token ?? req.get('x-webhook-token'));
    return fired === null ? reply(401, { error: 'unknown link or wrong secret' }) : { ok: true, fired };
  });

  route('GET /api/hotkeys/status', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, ...hotkeys.status() };
  });
}
