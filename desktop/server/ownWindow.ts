import type { Request, RequestHandler } from 'express';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { PublicDestination, RelayDestination } from '#shared/relay/destinations.ts';
import { unmaskServer } from '#shared/relay/serverSecrets.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import { readEdits } from '#shared/settings/edits.ts';
import { requiredApps } from '#shared/settings/preflight.ts';
import { isText, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import { orElse } from '../lib/guard.ts';
import { createSparingWarn } from '../lib/sparingWarn.ts';
import {
  backup,
  movesFolders,
  movesKeys,
  movesRequests,
  type Store,
  variablesOfHosts,
} from '../store/index.ts';
import type { Callers } from './callers.ts';
import { editedSections, withoutOwned } from './routes/ownedSettings.ts';
import { actionOf, readCode } from './routes/shareCodes.ts';

interface Deps {
  callers: Pick<Callers, 'isWindow'>;
  store: Store;
  /** The platforms of the relay in the cloud, as it last told of them. */
  cloudDestinations: () => readonly PublicDestination[];
  t: Translate;
}

/** Whether a program that can be started later would be another one. */
function changesPrograms(sent: Members, { preflight }: Store['settings']) {
  const paths = new Map(preflight.requiredApps.map(({ id, path }) => [id, path]));
  const apps = requiredApps(own(sent.preflight, 'requiredApps')) ?? [];
  return apps.some(({ id, path }) => path !== (paths.get(id) ?? ''));
}

/** Whether a stream key that is stored, or fetched from an account, would go to an address of the sender's choice. */
function movesStreamKey(patch: Members, known: Partial<RelayDestination & PublicDestination>) {
  const { platform = known.platform, key } = patch;
  const stored = known.server ?? '';
  const server = isText(patch.server) ? unmaskServer(patch.server, stored).trim() : stored;
  if (patch.fetchKey && server) return true;
  const stays = Boolean(known.key || known.keyConfigured) && (!isText(key) || key.trim() === known.key);
  const isMasked = toText(patch.server).includes(SECRET_MASK);
  return (stays || isMasked) && (server !== stored || platform !== known.platform);
}

/**
 * Every program on this PC reaches the server, also those of its other users. What would hand them the streamer's keys,
 * or start a program in the streamer's name, is for the app's main window alone.
 */
export function createOwnWindowGate({
  callers,
  store,
  cloudDestinations,
  t,
}: Deps): Record<string, RequestHandler> {
  const changes = (sent: Members) =>
    [changesPrograms, movesKeys, movesRequests, movesFolders].some(isUnsafe =>
      isUnsafe(sent, store.settings),
    );

  function editsDestination({ body }: Request) {
    const patch = membersOf(body);
    const inCloud = store.settings.relay.where === 'cloud';
    const list: readonly Partial<PublicDestination>[] = inCloud
      ? cloudDestinations()
      : store.relay.destinations;
    const known = list.find(({ id }) => id === patch.id);
    // The cloud may have one that this PC hasn't heard of yet.
    if (inCloud && !known && patch.id) return patch.server !== undefined || patch.platform !== undefined;
    return movesStreamKey(patch, known ?? {});
  }

  const guarded: Record<string, (request: Request) => boolean> = {
    '/api/backup/export': ({ query }) => [query.secrets].flat().includes('1'),
    '/api/backup/restore': ({ body }) =>
      // The route says what is wrong with a file that can't be read.
      orElse(false, () => changes(backup.prepareRestore(own(body, 'backup'), store).settings)),
    // Whoever may start actions could then fill the variable that names where one of the streamer's sends its key.
    '/api/share/import': ({ body }) =>
      orElse(false, () => {
        const { type, data } = readCode(toText(own(body, 'code')));
        return type === 'action' && movesRequests({ actions: { items: [actionOf(data)] } }, store.settings);
      }),
    '/api/preflight/launch': () => true,
    // Into a storage of theirs, any video that only the streamer may open.
    '/api/video-scheduler/upload/start': () => true,
    '/api/settings': ({ method, body }) =>
      changes(
        method === 'PATCH'
          ? editedSections(store, readEdits(body))
          : withoutOwned(membersOf(body), own(body, '_ownedEdits')),
      ),
    '/api/actions/viewers': ({ body }) =>
      variablesOfHosts(store.settings).has(`user.var.${toText(own(body, 'name'))}`),
    '/api/relay': editsDestination,
    // Somebody else's account would be sent the streamer's sign-ins, bot and chat. The code of one that has begun is
    // enough to finish it there.
    '/api/relay/cloud/signin': () => true,
    '/api/relay/cloud/link/start': () => true,
    '/api/relay/cloud/link/poll': () => true,
    // It would cut off a program that is being set up.
    '/api/relay/ingest/regenerate': () => true,
    // The window shows that code too.
    '/api/bug-report/screenshot': () => true,
    // Whoever is invited may run the streams of the account.
    '/api/cloud-account/api/team': ({ method }) => method === 'POST',
  };

  const warn = createSparingWarn();
  const gate =
    (isGuarded: (request: Request) => boolean): RequestHandler =>
    (req, res, next) => {
      if (callers.isWindow(req) || !isGuarded(req)) return next();
      warn("[http] only for the app's own window:", req.method, req.baseUrl + req.path);
      res.status(403).json({ error: t("Only Sendaro's own window can do this.") });
    };
  return Object.fromEntries(Object.entries(guarded).map(([path, isGuarded]) => [path, gate(isGuarded)]));
}
