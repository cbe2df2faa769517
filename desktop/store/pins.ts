import { isList, isObject, type Members, own } from '#shared/settings/rules.ts';

/**
 * A changed default reaches an existing install through every key that its file lacks. Where the old default was
 * something that the streamer relies on, a pin keeps it. Fresh installs get none, and the list only grows.
 */
interface Pin {
  /** The schema version that changed the default. */
  since: number;
  path: string;
  legacy: unknown;
  onlyWhen?: (onDisk: unknown) => boolean;
}

const LEGACY_PINS: Pin[] = [
  // An OBS source must not start drawing alerts that it never drew.
  { since: 2, path: 'settings.alertBoxOverlay.combinedSupporterEvents', legacy: false },
  // Defaults that were one streamer's own.
  {
    since: 3,
    path: 'settings.keywords',
    legacy: [
      ...['wow', 'cool', 'amazing', 'pog', 'lul', 'gg', 'woof', 'bark', 'rip', 'lmao', 'lol'],
      ...['good boy', 'epic'],
    ],
  },
  { since: 3, path: 'settings.videoScheduler.settings.timezone', legacy: 'America/New_York' },
  { since: 4, path: 'settings.dataLog.diagnosticLogDays', legacy: 0 },
  {
    since: 5,
    path: 'settings.relay.where',
    legacy: 'pc',
    onlyWhen: onDisk => {
      const destinations = readPath(onDisk, 'relay.destinations');
      return isList(destinations) && destinations.length > 0;
    },
  },
  { since: 6, path: 'settings.newsFresh', legacy: false },
];

/** Undefined as soon as a step is missing; a saved null counts as present. */
const readPath = (tree: unknown, path: string): unknown =>
  path.split('.').reduce((node, step) => own(node, step), tree);

function writePath(tree: Members, path: string, value: unknown) {
  const steps = path.split('.');
  const last = steps.pop()!;
  let node = tree;
  for (const step of steps) {
    if (!isObject(own(node, step))) node[step] = {};
    node = node[step] as Members;
  }
  node[last] = value;
}

/** Decided by the file as it was read, since the merged tree has every key. */
export function applyLegacyPins(onDisk: unknown, merged: Members, fromSchemaVersion: number) {
  const due = LEGACY_PINS.filter(
    ({ since, path, onlyWhen }) =>
      since > fromSchemaVersion &&
      readPath(onDisk, path) === undefined &&
      (onlyWhen === undefined || onlyWhen(onDisk)),
  );
  for (const { path, legacy } of due) writePath(merged, path, structuredClone(legacy));
  if (due.length > 0) {
    console.log(
      `[store] pinned legacy defaults for existing install: ${due.map(pin => pin.path).join(', ')}`,
    );
  }
}
