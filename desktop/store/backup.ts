import { msg } from '#shared/msg.ts';
import {
  isList,
  isObject,
  isText,
  isTooDeep,
  itemsOf,
  type Members,
  membersOf,
  own,
  toText,
} from '#shared/settings/rules.ts';
import { withOwnFolders } from './folders.ts';
import { renameLegacyKeys } from './load/index.ts';
import { loadSettings } from './load/sections.ts';
import { isSecretText } from './secretNames.ts';
import { counterparts, SECRET_MASK } from './secrets.ts';
import { isLuredAway } from './sentTo.ts';
import { isRecord, isSecret, mapMembers, stripSecrets } from './stripSecrets.ts';
import type { Store } from './types.ts';

export { stripSecrets };

const SCHEMA = 'sendaro/backup/v1';
const OLDER_SCHEMA = 'ostrell/backup/v1';
const PLATFORM_KEY = /^[a-z][a-z0-9_]{0,31}$/;

export interface BackupFile {
  schema: string;
  app: string;
  /** The app version that made it. */
  version: string;
  createdAt: string;
  includesSecrets: boolean;
  settings: Members;
  connections: Record<string, Members>;
  viewerNotes?: Members;
}

export interface PreparedRestore {
  settings: Members;
  connections: Record<string, Members>;
  viewerNotes: Members;
}

/**
 * A deep copy of `incoming` with this PC's secrets where it brings none: restoring one's own backup never blanks a
 * password. List items are matched by their id, at any depth, and never by their position.
 */
export function keepCurrentSecrets<T>(
  incoming: T,
  current: unknown,
  /** What is this PC's own too, whatever is brought. */
  isOurs: (name: string, parent: string) => boolean = () => false,
  parent = '',
): T {
  if (isList(incoming)) {
    const known = counterparts(current);
    return incoming.map((item, index) =>
      keepCurrentSecrets(item, own(item, 'id') ? known(item, index) : undefined, isOurs, parent),
    ) as T;
  }
  if (!isObject(incoming)) return incoming;
  const kept = mapMembers(
    membersOf(current),
    (value, name) => {
      if (isOurs(name, parent)) return true;
      const brought = own(incoming, name) ?? '';
      return Boolean(value) && isSecret(value, name, parent) && (brought === '' || brought === SECRET_MASK);
    },
    (value, name) => (isLuredAway(name, incoming, current) ? '' : value),
  );
  const members = mapMembers(
    incoming,
    () => true,
    (value, name) => keepCurrentSecrets(value, own(current, name), isOurs, name),
  );
  return { ...members, ...kept } as T;
}

/** The plain fields of each platform's connection. */
function plainConnections(connections: unknown, keep: (value: unknown, name: string) => boolean) {
  const platforms = mapMembers(membersOf(connections), isObject);
  return mapMembers(
    platforms,
    () => true,
    platform => mapMembers(platform as Members, (value, name) => !isRecord(value) && keep(value, name)),
  ) as Record<string, Members>;
}

export interface BackupSource {
  settings: object;
  connections: object;
  version: string;
  includeSecrets?: boolean;
  viewerNotes?: Members | null;
}

export function build({ settings, connections, version, includeSecrets = false, viewerNotes }: BackupSource) {
  const backup: BackupFile = {
    schema: SCHEMA,
    app: 'Sendaro',
    version: toText(version),
    createdAt: new Date().toISOString(),
    includesSecrets: includeSecrets,
    settings: (includeSecrets ? structuredClone(settings) : stripSecrets(settings)) as Members,
    connections: plainConnections(connections, (_, name) => includeSecrets || !isSecretText(name, '')),
  };
  if (isObject(viewerNotes) && Object.keys(viewerNotes).length > 0) {
    backup.viewerNotes = structuredClone(viewerNotes);
  }
  return backup;
}

/** Throws the sentence for the streamer, or brings an older file up to today's form in place. */
function validate(backup: unknown): asserts backup is BackupFile {
  const notOurs = msg('That file is not a Sendaro backup.');
  if (!isObject(backup) || isTooDeep(backup)) throw new Error(notOurs);
  if (backup.schema === OLDER_SCHEMA) backup.schema = SCHEMA;
  if (backup.schema !== SCHEMA) {
    const newer = isText(backup.schema) && backup.schema.startsWith('sendaro/backup/');
    throw new Error(
      newer
        ? msg('That backup was made by a newer version of Sendaro. Update the app, then restore it.')
        : notOurs,
    );
  }
  if (!isObject(backup.settings)) throw new Error(msg('That backup has no settings in it.'));
  renameLegacyKeys(backup);
}

/** What older versions kept as `was` and this one knows as `members` of `section`. */
const MOVED = [
  {
    was: ['music', 'redeemPlayEnabled'],
    section: 'music',
    members: ['requestSource', 'playEnabled', 'redeemPlayEnabled'],
  },
  { was: ['carrouselOverlay', 'tipConditions'], section: 'carrouselOverlay', members: ['tipRules'] },
  {
    was: ['chatEvents', 'enabled'],
    section: 'sendaroBot',
    members: ['enabled', 'logMax', 'platforms', 'rateLimits'],
  },
  { was: ['vrChatOverlay', 'chimes'], section: 'chatSounds', members: ['chimes'] },
];

/** Converts it as a start does. Merged as it is, it would give way to what this install holds under the new names. */
function convertMoved(settings: Members) {
  const converted = loadSettings(settings);
  for (const { was, section, members } of MOVED) {
    const older = was.reduce<unknown>(own, settings) !== undefined;
    if (!older || own(settings[section], members[0]!) !== undefined) continue;
    const moved = members.map(name => [name, own(own(converted, section), name)]);
    settings[section] = { ...membersOf(settings[section]), ...Object.fromEntries(moved) };
  }
}

export function prepareRestore(
  backup: unknown,
  current: Pick<Store, 'settings' | 'connections' | 'unsealed'>,
): PreparedRestore {
  validate(backup);
  // The app's own copies lie sealed.
  const kept = keepCurrentSecrets(current.unsealed(backup.connections), current.connections);
  const connections = Object.entries(plainConnections(kept, () => true));
  const settings = keepCurrentSecrets(current.unsealed(backup.settings), current.settings);
  convertMoved(settings);
  // Webhook triggers of an old file must still become actions, although this install has that behind it.
  if (itemsOf(own(settings.triggers, 'events')).length > 0) {
    settings.actions = { migratedFromLegacyTriggers: false, ...membersOf(settings.actions) };
  }
  return {
    settings: withOwnFolders(settings, current.settings),
    connections: Object.fromEntries(connections.filter(([platform]) => PLATFORM_KEY.test(platform))),
    viewerNotes: isObject(backup.viewerNotes) ? structuredClone(backup.viewerNotes) : {},
  };
}

/**
 * What runs goes on as it runs: an older copy would end a countdown with hours left, and during a stream (`isOnAir`)
 * also the simulcast, and take back what viewers have given tonight.
 */
export function keepWhatRuns(restored: Members, current: Store['settings'], isOnAir: boolean) {
  function keep<Item extends { id: string }>(
    items: unknown,
    here: Item[],
    pick: (item: Item) => object | null,
  ) {
    for (const item of itemsOf(items)) {
      const same = here.find(({ id }) => id === own(item, 'id'));
      if (same && isObject(item)) Object.assign(item, pick(same));
    }
  }
  keep(own(restored.timers, 'items'), current.timers.items, ({ state, endsAt, remainingMs }) =>
    state === 'running' || state === 'paused' ? { state, endsAt, remainingMs } : null,
  );
  if (!isOnAir) return;
  keep(own(restored.goals, 'items'), current.goals.items, ({ current, completedAt }) => ({
    current,
    completedAt,
  }));
  const { enabled, where, whereBy, ingestSource } = current.relay;
  restored.relay = { ...membersOf(restored.relay), enabled, where, whereBy, ingestSource };
}

/**
 * A backup holds no platforms. Where there are none, a simulcast that is on would only take OBS off its own: it waits for
 * the first one.
 */
export function leaveObsAlone(restored: Members, store: Pick<Store, 'relay' | 'setRelayStartsWithPlatform'>) {
  if (!restored.relay) return;
  const relay = membersOf(restored.relay);
  const isOnHere = own(relay, 'enabled') === true && own(relay, 'where') !== 'cloud';
  const waits = isOnHere && store.relay.destinations.length === 0;
  if (waits) restored.relay = { ...relay, enabled: false };
  store.setRelayStartsWithPlatform(waits);
}
