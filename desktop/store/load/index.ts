import { DEFAULTS, type SettingsTree } from '#shared/settings/index.ts';
import { layered } from '#shared/settings/layers.ts';
import { isNumber, isObject, isText, type Members, own, toNumber } from '#shared/settings/rules.ts';
import { SCHEMA_VERSION } from '#shared/settings/signIns.ts';
import { applyLegacyPins } from '../pins.ts';
import { loadRelay } from '../relay.ts';
import { loadSettings } from './sections.ts';
import { migrateLegacyTriggers } from './triggers.ts';

/** Slices whose saved members stand over the defaults. */
const SLICES = [
  'connections',
  'twitchAuth',
  'twitchBotAuth',
  'spotifyAuth',
  'youtubeAuth',
  'instagramAuth',
  'kickAuth',
  'rumble',
  'kofi',
  'donations',
] as const;

/** A colour preset once made the name pill dark but left the name dark too, so no name was readable on stream. */
const PRESET_PILLS = ['#141417', '#18162d', '#1a0933', '#041e1c', '#1f0a14'];
const DARK_NAME_TEXT = ['#1a1735', '#141417'];

/** Moves the chat bot's older settings key; answers the same object. */
export function renameLegacyKeys<T>(parsed: T): T {
  const settings = own(parsed, 'settings');
  if (isObject(settings) && settings.ostrellBot !== undefined && settings.sendaroBot === undefined) {
    settings.sendaroBot = settings.ostrellBot;
    delete settings.ostrellBot;
  }
  return parsed;
}

/** One streamer's own channel was once everybody's default. It hides the TikTok and Instagram accounts of all others. */
const OLD_CHANNEL = 'sendaro';

function repair({ settings, twitchAuth, connections }: SettingsTree) {
  const { analytics } = settings;
  const isTheirs = [twitchAuth.user?.login, connections.tiktok.username].includes(OLD_CHANNEL);
  if (analytics.defaultChannel === OLD_CHANNEL && !isTheirs) analytics.defaultChannel = '';
  const dark = (value: unknown, colours: string[]) => isText(value) && colours.includes(value.toLowerCase());
  if (dark(settings.usernamePillColor, PRESET_PILLS) && dark(settings.usernameColor, DARK_NAME_TEXT)) {
    settings.usernameColor = '#ffffff';
  }
  // First-run setup let one test message through, and the app closed before it locked again.
  if (settings.setupTestUnlock === true) {
    settings.productionMode = true;
    settings.setupTestUnlock = false;
  }
}

/** The tree of a file as it was parsed, secrets in the clear. `changed`: it must be written back. */
export function loadTree(saved: Members): { tree: SettingsTree; changed: boolean } {
  const { firstVersion, firstRunAt, schemaVersion } = (own(saved, 'meta') ?? {}) as Members;
  const slices = SLICES.map(name => [name, layered(DEFAULTS[name], own(saved, name))]);
  const tree = {
    meta: {
      schemaVersion: SCHEMA_VERSION,
      firstVersion: isText(firstVersion) ? firstVersion : '',
      firstRunAt: isNumber(firstRunAt) && Number.isFinite(firstRunAt) && firstRunAt > 0 ? firstRunAt : 0,
    },
    ...Object.fromEntries(slices),
    relay: loadRelay(own(saved, 'relay')),
    settings: loadSettings(own(saved, 'settings')),
  } as SettingsTree;

  const changed = migrateLegacyTriggers(tree.settings);
  applyLegacyPins(saved, tree, toNumber(schemaVersion) || 0);
  repair(tree);
  return { tree, changed };
}

/**
 * The tree of an empty file. Without a version it is an existing install that lost its file, which keeps what its
 * streamer relied on.
 */
export function defaultTree(newInstall: { version: string } | null): SettingsTree {
  const meta = { schemaVersion: SCHEMA_VERSION, firstVersion: newInstall?.version, firstRunAt: Date.now() };
  return loadTree(newInstall ? { meta } : {}).tree;
}
