/*
 * Registers the routes that start and stop a private test of what OBS sends, apply a fix in OBS
 * and hand out a still picture of a feed. Starting and stopping both go through `change`, the
 * wrapper shared with the relay routes, while the other two answer for themselves.
 */
import { toText } from '#shared/settings/rules.ts';
import type { ObsFixer, PrivateTest, Stills } from '../../features/obs/index.ts';
import type { Relay } from '../../features/relay/index.ts';
import type { Simulcast } from '../../features/relay/simulcast.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { createChange } from './relay.ts';

interface Deps extends Pick<Ground, 't'> {
  relay: Relay;
  check: PrivateTest;
  fix: ObsFixer;
  stills: Stills;
  simulcast: Pick<Simulcast, 'status'>;
}

/** What OBS sends: looked at, judged and put right. */
export function mountPrivateTestRoutes(route: Route, { relay, check, fix, stills, simulcast, t }: Deps) {
  const change = createChange({ relay, t });

  route('POST /api/relay/obs-check/start', () =>
    change(() => {
      // The refusal is thrown, so it takes the same way out through `change` as a failure of
      // `check.start`, and the test isn't started.
      const refusal = relay.whyNoTest();
      if (refusal) throw new Error(refusal);
      check.start();
    }),
  );
  // Only a literal true asks to go live, so a missing or malformed value can't do it by accident.
  route('POST /api/relay/obs-check/stop', ({ body }) => change(() => check.stop(body.goLive === true)));

  route('POST /api/relay/obs-fix', async ({ body, res }) => {
    res.set('Cache-Control', 'no-store');
    try {
      // Without a simulcast status the fix gets an empty object, never null.
      return { ok: true, changed: await fix.apply(toText(body.id), (await simulcast.status()) ?? {}) };
    } catch (error) {
      return reply(409, { ok: false, error: messageOf(error) });
    }
  });
  route('GET /api/relay/still', async ({ query, res }) => {
    // Any feed other than `vertical` means the main one.
    const picture = await stills.get(query.feed === 'vertical' ? 'vertical' : 'main');
    res.set('Cache-Control', 'no-store');
    // Having no picture is no error: the page gets an empty 204.
    if (picture) res.type('image/jpeg').send(picture);
    else res.status(204).end();
  });
}
