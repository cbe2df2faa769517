/*
 * Signs the app in to and out of the Sendaro account, either directly with what the page sends or
 * through the browser. The browser way takes several calls: `start` opens the address, the page
 * keeps asking `poll`, and the browser comes back to `done` with a grant, unless `cancel` ends it
 * first. Failures reach the app's page as a 400 with a sentence, and the browser's tab as a card.
 */
import { isWebAddress } from '../../lib/outside.ts';
import { sendCard } from '../plainPage.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

type Deps = Pick<Ground, 'cloud' | 'store' | 'shell' | 'language' | 't'>;

/** A failure's message is a sentence for the streamer. */
export const orRefuse =
  (mount: Route): Route =>
  (key, handler) =>
    mount(key, async call => {
      // The `await` is needed: without it a handler's rejected promise would leave the `try`
      // before it fails, and the `catch` would miss it.
      try {
        return await handler(call);
      } catch (error) {
        return reply(400, { error: (error as Error).message });
      }
    });

/** The sign-in to the streamer's Sendaro account. */
export function mountCloudRoutes(mount: Route, { cloud, store, shell, language, t }: Deps) {
  const { browser } = cloud;
  // Whatever isn't `pc`, an unset value included, counts as `cloud`.
  const where = (): 'pc' | 'cloud' => (store.settings.relay.where === 'pc' ? 'pc' : 'cloud');
  const route = orRefuse(mount);

  route('GET /api/relay/cloud', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, cloud: cloud.status() };
  });
  route('POST /api/relay/cloud/signin', async ({ body }) => ({
    ok: true,
    cloud: await cloud.signIn(body),
    where: where(),
  }));
  route('POST /api/relay/cloud/signout', async () => ({ ok: true, cloud: await cloud.signOut() }));

  route('POST /api/relay/cloud/link/start', async ({ body, req }) => {
    // The port is the one this very request came in on.
    const started = await browser.start(body.url, req.socket.localPort);
    // Only a web address is handed to the system. The page gets `started` either way.
    if (isWebAddress(started.url)) await shell.openExternal(started.url);
    return { ok: true, ...started };
  });
  route('POST /api/relay/cloud/link/poll', async () => {
    const progress = await browser.poll();
    // The account is added only when the sign-in is done; until then the page gets just the
    // progress.
    if (!('done' in progress)) return { ok: true, ...progress, where: where() };
    return { ok: true, ...progress, cloud: cloud.status(), where: where() };
  });
  route('POST /api/relay/cloud/link/cancel', () => {
    browser.cancel();
    return { ok: true };
  });

  // Uses `mount`, not `route`: a person reads this answer in a browser tab, so a failure has to be
  // a card and not JSON.
  mount('GET /api/relay/cloud/link/done', async ({ query, res }) => {
    const show = (status: number, title: string, text: string) =>
      sendCard(res, status, { title, text, language: language(), mark: status === 200 ? 'good' : 'bad' });
    try {
      await browser.done(query.grant);
      const { email } = cloud.status();
      show(
        200,
        t("You're signed in"),
        email
          ? t('Sendaro is signed in as {email}. You can close this tab and go back to the app.', { email })
          : t('Sendaro is signed in. You can close this tab and go back to the app.'),
      );
    } catch (error) {
      show(400, t("Couldn't sign in the app"), (error as Error).message);
    }
    return undefined;
  });
}
