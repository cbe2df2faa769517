/*
 * Lists, runs and reports on actions. An action can be set off by a test run with an invented
 * event, by a press, or by a link with a secret, and in each case the actions feature decides
 * whether it may run while the route turns that decision into a status. The invented event is put
 * together from the first trigger's sample and whatever viewer details the request brings.
 */
import express from 'express';
import { STEP_TYPES } from '#shared/actions/stepTypes.ts';
import { TEST_USER } from '#shared/actions/testUser.ts';
import { TRIGGER_TYPES } from '#shared/actions/triggerTypes.ts';
import { itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import type { Hotkeys } from '../../features/actions/hotkeys.ts';
import type { Actions } from '../../features/actions/index.ts';
import { type Route, reply } from '../router.ts';
import { by } from '../testMode/testEvents.ts';
import { sampleFor } from '../testMode/triggerSamples.ts';
import type { Ground } from '../wiring/ground.ts';

/** Some apps send a link nothing but words. */
export const ACTION_BODIES = { '/api/actions/webhook': express.text() };

/** Nothing has set it off. */
const BY_HAND = { kind: 'event', type: 'manual', platform: 'twitch', text: '' };

/** What the action's first trigger waits for, by a viewer who isn't there. No page counts it. */
function simulated(viewer: unknown, sample: Members) {
  const event: Members = Object.keys(sample).length > 0 ? sample : BY_HAND;
  // The caller's value wins unless it is empty, then the sample's or the given fallback. An empty
  // fallback is kept and doesn't bring the sample back, as only undefined calls up the default.
  const text = (field: string, otherwise: unknown = event[field]) =>
    toText(own(viewer, field)) || toText(otherwise);
  // Nobody stands behind a timer or a key.
  const user = own(viewer, 'user') === '' ? '' : text('user', TEST_USER);
  // For "Ann" this is "ann" unless the caller names another; for nobody it stays empty.
  const userName = text('userName', user.toLowerCase());
  // Serves as both text and userInput, so a typed "hello" replaces the sample's words in a redeem
  // as well.
  const said = text('text');
  // The fields of by() come first, so those below win. A viewer follows unless told otherwise, but
  // is a moderator or subscriber only on request.
  return {
    ...by(event, user, userName),
    kind: text('kind'),
    type: text('type'),
    platform: text('platform'),
    ...('userInput' in event && { userInput: said }),
    role: text('role', user && 'broadcaster'),
    isModerator: Boolean(own(viewer, 'isModerator')),
    isSubscriber: Boolean(own(viewer, 'isSubscriber')),
    isFollower: user !== '' && own(viewer, 'isFollower') !== false,
    text: said,
    simulated: true,
    // Whom the streamer has typed in is meant.
    isNamed: user !== '' && user !== TEST_USER,
  };
}

interface Deps extends Pick<Ground, 't' | 'store'> {
  actions: Actions;
  hotkeys: Pick<Hotkeys, 'status'>;
}

export function mountActionRoutes(route: Route, control: Route, { actions, hotkeys, store, t }: Deps) {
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

  control('POST /api/actions/run/:id', ({ params, body }) => {
    const { settings } = store;
    // An unknown id gives no trigger and no special case here; manualFire turns it down and the
    // answer is 404.
    const action = settings.actions.items.find(({ id }) => id === params.id);
    const [first] = itemsOf(action?.triggers);
    const sample = sampleFor(first, settings);
    return actions.manualFire(params.id, simulated(body.mock, sample), 'test')
      ? { ok: true }
      : reply(404, { error: 'action not found' });
  });
  route('POST /api/actions/press/:id', ({ params }) =>
    actions.press(params.id) ? { ok: true } : reply(404, { error: t("That action isn't there anymore") }),
  );

  route('POST /api/actions/webhook/:slug', ({ params, query, req }) => {
    // The token in the address goes before the header, even when it is empty, since ?? passes over
    // only null and undefined.
    const fired = actions.processWebhookIn(params.slug, req.body, query.token ?? req.get('x-webhook-token'));
    // Null means refused, while 0 means let in with nothing fired, so the two must not be treated
    // alike.
    return fired === null ? reply(401, { error: 'unknown link or wrong secret' }) : { ok: true, fired };
  });

  route('GET /api/hotkeys/status', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, ...hotkeys.status() };
  });
}
