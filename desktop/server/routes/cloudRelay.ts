/*
 * Forwards the relay page's calls to the cloud service while the settings place the relay there,
 * and lets everything else fall through to later handlers. On the way out, a masked server gets
 * its password back from a map that was filled when earlier answers were masked. On the way in, a
 * JSON answer may pass through withPlugin, which adds this PC's OBS checks, and then through
 * withOwn, which masks servers and adds what only this PC knows. Answers that are not JSON go to
 * passOn instead.
 */
import type { Express } from 'express';
import type { CloudIngest } from '#shared/contract/cloudRelay.ts';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { sortItems } from '#shared/relay/rules/index.ts';
import { maskServer, unmaskServer } from '#shared/relay/serverSecrets.ts';
import { isObject, isText, itemsOf, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import { type ObsFixer, type ObsPlugin, pluginItems } from '../../features/obs/index.ts';
import type { CloudRelay } from '../../features/relay/cloud/relay.ts';
import {
  wholeCheck,
  wholeDestination,
  wholeReports,
  wholeStatus,
} from '../../features/relay/cloud/status.ts';
import type { Relay } from '../../features/relay/index.ts';
import type { YoutubeLive } from '../../features/relay/youtubeLive/index.ts';
import { orElse } from '../../lib/guard.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { bytesOf } from '../../lib/outside.ts';
import { notForActions } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { fileOf, passOn } from './passOn.ts';

/** About this PC, wherever the relay runs. */
const STAYS = /^\/(?:cloud(?:\/.*)?|obs-script\/reveal|presets|still|obs-fix|youtube\/go-live|here\/.*)$/;

interface Deps extends Pick<Ground, 'callers' | 'cloud' | 'hub' | 'store' | 't'> {
  relay: Pick<Relay, 'getStatus' | 'withFetchedKey'>;
  obsFix: Pick<ObsFixer, 'can'>;
  plugin: ObsPlugin;
  /** OBS runs on another PC. */
  isObsElsewhere(): boolean;
  cloudRelay: CloudRelay;
  youtubeLive: Pick<YoutubeLive, 'state'>;
}

/** Who has the rest can stream in the streamer's name, or end their phone's stream. */
const withoutKeys = ({
  server = '',
  secureServer = '',
}: Partial<CloudIngest & RelayStatus['ingest']> = {}) => ({
  server,
  secureServer,
  main: '',
  vertical: '',
});

/** While the stream is sent from the cloud, the relay's page speaks to the relay there. Ahead of this PC's own routes. */
export function mountCloudRelay(app: Express, deps: Deps) {
  const { callers, cloud, hub, store, relay, obsFix, plugin, isObsElsewhere, cloudRelay, youtubeLive, t } =
    deps;
  // Asked anew on each use, so a sign-in after mounting is noticed.
  const email = () => cloud.status().email;

  /** The servers of the streamer's platforms by their ids, with the passwords that pages see masked. */
  const servers = new Map<unknown, string>();

  // Remembers each full server under its destination's id before masking it. Entries are
  // overwritten but not removed, and an id that no answer has named yet has none.
  function withoutPasswords(destinations: unknown) {
    return itemsOf(destinations).map(destination => {
      const whole = wholeDestination(destination);
      const server = toText(whole.server);
      servers.set(whole.id, server);
      return { ...whole, server: maskServer(server) };
    });
  }
  // A page sends back the masked server that it was shown, and the one remembered for the same id
  // fills it in. A server that is not text is left out of the body.
  const withPassword = ({ server, ...rest }: Members) => ({
    ...rest,
    ...(isText(server) && { server: unmaskServer(server, servers.get(rest.id) ?? '') }),
  });

  /** What only this PC knows: the accounts that are signed in here, and its OBS. */
  function withOwn(answer: unknown, isStreamer: boolean) {
    const told = own(answer, 'status');
    // Answers without a status object, such as plain errors, go back as they came.
    if (!isObject(answer) || !isObject(told)) return answer;
    const status = wholeStatus(told);
    const { keySources, keyAccounts, video, direct } = relay.getStatus();
    // OBS's own stream may go to a platform that the service knows nothing of; to another server, it goes to the service.
    const isObs =
      (status.ingestApp ?? 'obs') === 'obs' && !['phone', 'video'].includes(status.ingestSource ?? '');
    // With direct as ['twitch', 'custom'], only 'twitch' is added, and the Set below keeps it
    // single if the service listed it too.
    const seenBy = isObs ? direct.filter(platform => platform !== 'custom') : [];
    const isLinked = Boolean(store.youtubeAuth.tokens?.access_token);
    // If the answer has no destination object, the filter leaves an empty list, destination is
    // undefined and nothing is spread below.
    const [destination] = withoutPasswords([answer.destination].filter(isObject));
    // Order matters: later spreads win, so this PC's fields replace those of the service. Its
    // YouTube fields do so only while the service is not linked itself.
    return {
      ...answer,
      ...(destination && { destination }),
      status: {
        ...status,
        ...(!isStreamer && { ingest: withoutKeys(status.ingest) }),
        destinations: withoutPasswords(status.destinations),
        direct: [...new Set([...(status.direct ?? []), ...seenBy])],
        keySources,
        keyAccounts,
        obsPlugin: plugin.status(email()),
        obsFix: { can: obsFix.can(status) },
        videoHere: video?.schedules.length ? video : null,
        // The service may be signed in to YouTube itself.
        ...(!status.youtubeLinked && {
          youtubeLive: youtubeLive.state(),
          youtubeLinked: isLinked,
          youtubeVia: isLinked ? 'app' : '',
        }),
      },
    };
  }

  /** The service sees no OBS: what its check says of the stream is completed here. */
  async function withPlugin(answer: unknown) {
    const told = own(answer, 'preflight');
    // Missing fields count as OBS, so the plugin's items are added unless a phone, a video or
    // another app is named.
    const { ingestSource = '', ingestApp = 'obs', feeds, obsScript } = cloudRelay.last();
    if (!isObject(answer) || !isObject(told)) return answer;
    const preflight = wholeCheck(told);
    if (['phone', 'video'].includes(ingestSource) || ingestApp !== 'obs') return { ...answer, preflight };
    // Awaited before plugin.status is read below, so that the items describe the refreshed state.
    await plugin.refresh();
    const situation = {
      isLive: Boolean(feeds?.main?.online || feeds?.vertical?.online),
      sendsOtherwise: obsScript?.sending === true && obsScript.client !== 'plugin',
      isElsewhere: isObsElsewhere(),
      email: email(),
    };
    const items = sortItems([...preflight.items, ...pluginItems(plugin.status(email()), situation, t)]);
    // Items from here can only turn ok from true to false. A check that failed at the service
    // stays failed, even if no item has the level 'fix'.
    const ok = preflight.ok && !items.some(({ level }) => level === 'fix');
    return { ...answer, preflight: { ...preflight, ok, items } };
  }

  app.use('/api/relay', notForActions, async (req, res, next) => {
    // The setting is read for each request, so a switch needs no new mount. req.path lacks the
    // /api/relay prefix: /cloud and /cloud/x stay here, /cloudy would not.
    if (store.settings.relay.where !== 'cloud' || STAYS.test(req.path)) return next();
    const { method, url } = req;
    // Unlike req.path, url keeps the query. A call to the mount point itself has the url '/',
    // which would otherwise leave a trailing slash.
    const path = `/api/relay${url === '/' ? '' : url}`;
    const isRead = method === 'GET' || method === 'HEAD';
    const name = req.get('x-filename');
    // Noted before the call goes out, so it counts even if the service can't be reached.
    if (method === 'POST' && req.path === '/end') hub.live.noteEnd();
    try {
      const isJson = !isRead && req.is('application/json');
      let body: unknown = isJson ? (req.body ?? {}) : undefined;
      if (method === 'POST' && req.path === '/destinations') {
        body = withPassword(membersOf(body));
        // The server's password is already back at this point, so withFetchedKey works with the
        // real address. The fetchKey field itself is not sent on.
        if (own(body, 'fetchKey')) {
          // The service can't reach the accounts of this PC.
          const { fetchKey: _, ...fetched }: Members = await relay.withFetchedKey(membersOf(body));
          body = fetched;
        }
      }
      const { headers = {}, ...file } = isRead || isJson ? {} : fileOf(req);
      const answer = await cloud.open({
        method,
        path,
        body,
        ...file,
        headers: { ...headers, ...(name && { 'x-filename': name }) },
      });
      const text = answer.headers.get('content-type')?.includes('json')
        ? String(await bytesOf(answer))
        : null;
      // Compared with null, because an empty JSON answer is an empty text and must not take this
      // way.
      if (text === null) return await passOn(res, answer);
      const told = answer.headers.get('cache-control');
      res.status(answer.status).type('json');
      if (told) res.set('Cache-Control', told);
      // Text that does not parse becomes null and is sent on unchanged, with the service's status
      // code.
      const content: unknown = orElse(null, () => JSON.parse(text));
      if (!isObject(content)) return void res.send(text);
      const status = own(content, 'status');
      // Told before withOwn runs, so it hears the service's own status without this PC's
      // additions.
      if (['/status', '/settings'].includes(req.path) && isObject(status)) cloudRelay.heard(status);
      // A failed answer is not filled up into a report: it goes on below with its error.
      if (req.path === '/reports' && answer.ok)
        return void res.json({ ...content, ...wholeReports(content) });
      const whole = req.path === '/preflight' ? await withPlugin(content) : content;
      res.json(withOwn(whole, callers.isStreamer(req)));
    } catch (error) {
      // Covers a failed key fetch on this PC as well as a service that can't be reached.
      res.status(502).json({ error: t('Sendaro Cloud: {error}', { error: messageOf(error) }) });
    }
  });
}
