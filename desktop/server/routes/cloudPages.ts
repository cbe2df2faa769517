/*
 * Passes chosen requests from the app's pages on to the Sendaro account and sends the answers
 * back. A request must be on the list in `PAGES` and the account signed in before `cloud.open` is
 * called; `passOn` then writes the answer to the page. The speed test has its own addresses
 * outside the prefix and needs only the sign-in.
 */
import type { Express } from 'express';
import { notForActions } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { asFile, fileOf, passOn } from './passOn.ts';

const PREFIX = '/api/cloud-account';
const UPLOAD = '/api/inbox/files';
const SPEED_UPLOAD = '/api/speedtest/upload';

/** Files travel whole, whatever their type. */
export const CLOUD_BODIES = { [PREFIX + UPLOAD]: asFile, [SPEED_UPLOAD]: asFile };

/** What pages may ask of the account: help, the channel page, notifications and the team. */
const PAGES = {
  GET: [
    'inbox',
    String.raw`inbox/tickets/\d+`,
    String.raw`inbox/files/[\w-]+`,
    'channel-page(/name)?',
    'auth/me',
    'account/notifications',
    'team(/join)?',
  ],
  POST: [
    String.raw`inbox/tickets(/\d+(/(solve|person))?)?`,
    'inbox/files',
    'channel-page',
    'account/(notifications|verify-email)',
    'team/(invite|name|accept|decline|leave)',
    String.raw`team/members/[\w-]+/(role|perms|link|remove)`,
  ],
};
/**
 * Methods other than GET and POST are refused. A pattern has to fit the whole path: `team(/join)?`
 * lets `/api/team` and `/api/team/join` through, but not `/api/team/join/x`.
 */
const mayAsk = (method: string, path: string) =>
  Object.hasOwn(PAGES, method) &&
  PAGES[method as keyof typeof PAGES].some(pattern => new RegExp(`^/api/${pattern}$`).test(path));

/** The parts of the service that the app's own pages show. The sign-in stays in this process. */
export function mountCloudPages(app: Express, { cloud, t }: Pick<Ground, 'cloud' | 't'>) {
  // Express takes the prefix off in here: `/api/cloud-account/api/inbox?x=1` has the path
  // `/api/inbox`, which is checked, and the url `/api/inbox?x=1`, which is passed on with its
  // query.
  app.use(PREFIX, notForActions, async (req, res) => {
    res.set('Cache-Control', 'no-store');
    if (!mayAsk(req.method, req.path)) {
      return void res.status(404).json({ error: t("The app doesn't show that page.") });
    }
    if (!cloud.status().signedIn) {
      const error = t('Sign in to Sendaro first (Platforms, in the top bar).');
      return void res.status(401).json({ error, signedOut: true });
    }
    // Handed on so that a page can ask for a part of a file.
    const { range } = req.headers;
    const isUpload = req.method === 'POST' && req.path === UPLOAD;
    // An upload goes on as the file it is, another POST as its body or an empty object, and a GET
    // without one. `isSlow` goes by the start of the path, so it holds for fetching a file as well
    // as for sending one.
    const answer = await cloud.open({
      method: req.method,
      path: req.url,
      ...(isUpload ? fileOf(req) : req.method === 'POST' && { body: req.body ?? {} }),
      ...(range && { headers: { range } }),
      isSlow: req.path.startsWith(UPLOAD),
    });
    await passOn(res, answer);
  });

  // These paths are the same on the service, so `originalUrl` goes on unchanged, query included.
  // Only a POST carries a file.
  app.all(['/api/speedtest/ping', SPEED_UPLOAD], async (req, res) => {
    res.set('Cache-Control', 'no-store');
    if (!cloud.status().signedIn) {
      const error = t(
        'The speed test measures your connection to Sendaro Cloud, so it needs you signed in to it.',
      );
      return void res.status(401).json({ error });
    }
    const isUpload = req.method === 'POST';
    const answer = await cloud.open({
      method: req.method,
      path: req.originalUrl,
      ...(isUpload && fileOf(req)),
    });
    await passOn(res, answer);
  });
}
