import type { Express } from 'express';
import { isObject, type Members, membersOf, own } from '#shared/settings/rules.ts';
import type { ObsFixer } from '../../features/obs/index.ts';
import type { Relay } from '../../features/relay/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { Ground } from '../wiring/ground.ts';
import { fileOf, passOn } from './passOn.ts';

/** About this PC, wherever the relay runs. */
const STAYS = /^\/(?:cloud(?:\/.*)?|obs-script\/reveal|presets|still|obs-fix|youtube\/go-live)$/;

interface Deps extends Pick<Ground, 'cloud' | 'store' | 't'> {
  relay: Pick<Relay, 'getStatus' | 'withFetchedKey'>;
  obsFix: Pick<ObsFixer, 'can'>;
}

/** While the stream is sent from the cloud, the relay's page speaks to the relay there. Ahead of this PC's own routes. */
export function mountCloudRelay(app: Express, { cloud, store, relay, obsFix, t }: Deps) {
  /** What only this PC knows: the accounts that are signed in here, and its OBS. */
  function withOwn(answer: unknown) {
    const status = own(answer, 'status');
    if (!isObject(answer) || !isObject(status)) return answer;
    const { keySources, keyAccounts } = relay.getStatus();
    return { ...answer, status: { ...status, keySources, keyAccounts, obsFix: { can: obsFix.can(status) } } };
  }

  app.use('/api/relay', async (req, res, next) => {
    if (store.settings.relay.where !== 'cloud' || STAYS.test(req.path)) return next();
    const { method, url } = req;
    const path = `/api/relay${url === '/' ? '' : url}`;
    const isRead = method === 'GET' || method === 'HEAD';
    const name = req.get('x-filename');
    try {
      const isJson = !isRead && req.is('application/json');
      let body: unknown = isJson ? (req.body ?? {}) : undefined;
      if (method === 'POST' && req.path === '/destinations' && own(body, 'fetchKey')) {
        // The service can't reach the accounts of this PC.
        const fetched: Members = await relay.withFetchedKey(membersOf(body));
        const { fetchKey: _, ...destination } = fetched;
        body = destination;
      }
      const { headers = {}, ...file } = isRead || isJson ? {} : fileOf(req);
      const answer = await cloud.open({
        ...{ method, path, body, ...file },
        headers: { ...headers, ...(name && { 'x-filename': name }) },
      });
      const text = answer.headers.get('content-type')?.includes('json') ? await answer.text() : null;
      if (text === null) return await passOn(res, answer);
      const told = answer.headers.get('cache-control');
      res.status(answer.status).type('json');
      if (told) res.set('Cache-Control', told);
      try {
        res.json(withOwn(JSON.parse(text)));
      } catch {
        res.send(text);
      }
    } catch (error) {
      res.status(502).json({ error: t('Sendaro Cloud: {error}', { error: messageOf(error) }) });
    }
  });
}
