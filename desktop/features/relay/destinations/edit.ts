/*
 * Applies one patch to the saved relay destinations and returns a new list with the id of the
 * entry concerned. An entry is found by its id, or else by platform, key, feed and, for one's own
 * servers, address; failing that, a new one is appended. The patch is then applied member by
 * member, and the list goes through sanitize at the end. Nothing is stored here, so a refusal
 * leaves the caller's list as it was.
 */
import { randomBytes } from 'node:crypto';
import { msg } from '#shared/msg.ts';
import {
  FEEDS,
  MAX_DESTINATIONS,
  type RelayDestination,
  sanitize,
  TITLE_MODES,
} from '#shared/relay/destinations.ts';
import { isOwnServer, isPresetId, presetOf, serverFor } from '#shared/relay/presets.ts';
import { unmaskServer } from '#shared/relay/serverSecrets.ts';
import { isObject, isSwitch, isText, type Members, own } from '#shared/settings/rules.ts';

const NOTHING = msg('Nothing to save.');

const newDestination = (): RelayDestination => ({
  id: randomBytes(6).toString('hex'),
  platform: 'custom',
  name: '',
  server: '',
  key: '',
  feed: 'main',
  enabled: true,
  keySetAt: 0,
});

/** The account that is about to be added a second time. */
function sameAccount(list: readonly RelayDestination[], patch: Members, key: string) {
  // Compared with the patch as it came: a feed that is missing or unknown matches an entry on
  // either feed.
  const { platform, feed } = patch;
  const server = isText(patch.server) ? patch.server.trim() : '';
  return list.find(
    one =>
      one.platform === platform &&
      one.key === key &&
      (!FEEDS.some(name => name === feed) || one.feed === feed) &&
      // Two of them may well have the same key, such as "live".
      (!isOwnServer(platform) || serverFor(one) === serverFor({ platform: one.platform, server })),
  );
}

/** SRT takes no other ones, and FFmpeg would ask no server. */
const hasImpossiblePassphrase = (server: string) =>
  /^srt:.*[?&]passphrase=(?:[^&]{1,9}|[^&]{80,})(?:&|$)/i.test(server);

/**
 * Writes into the destination it is given, which must therefore be a copy. Values of the wrong
 * type are passed over, not refused.
 */
function change(destination: RelayDestination, patch: Members, now: number) {
  const { platform, feed, enabled, title } = patch;
  if (isPresetId(platform)) {
    // A new platform brings its own feed only if the patch has no feed member; a valid one is
    // applied further down.
    if (platform !== destination.platform && !Object.hasOwn(patch, 'feed')) {
      destination.feed = presetOf(platform).vertical ? 'vertical' : 'main';
    }
    destination.platform = platform;
  }
  if (isText(patch.name)) destination.name = patch.name;
  // The old address is needed here, as a patch may carry the masked one that was shown.
  if (isText(patch.server)) destination.server = unmaskServer(patch.server, destination.server);
  const key = isText(patch.key) ? patch.key.trim() : destination.key;
  // The time moves only when the trimmed key differs, so saving the same key again keeps it.
  if (key !== destination.key) Object.assign(destination, { key, keySetAt: now });
  destination.feed = FEEDS.find(name => name === feed) ?? destination.feed;
  if (isSwitch(enabled)) destination.enabled = enabled;
  destination.titleMode = TITLE_MODES.find(mode => mode === patch.titleMode) ?? destination.titleMode;
  if (isText(title)) destination.title = title;
}

/**
 * The list with one destination added or edited. What the patch leaves out stays, the key too. Fails with a sentence
 * that whoever shows it translates.
 */
export function editDestinations(current: readonly RelayDestination[], patch: unknown, now = Date.now()) {
  if (!isObject(patch)) throw new Error(NOTHING);
  // Shallow copies, because the entries are changed in place below.
  const list = current.map(one => ({ ...one }));
  const id = own(patch, 'id');
  let edited = list.find(one => one.id === id);
  if (id && !edited) throw new Error(msg("That platform isn't there any more."));

  const key = isText(patch.key) ? patch.key.trim() : '';
  // Only a patch that isn't for a known id and has a key can match an account; without a key, a
  // new entry is made.
  if (!edited && key) {
    edited = sameAccount(list, patch, key);
    if (edited && !Object.hasOwn(patch, 'enabled')) edited.enabled = true;
  }
  if (!edited) {
    if (!isText(patch.platform)) throw new Error(NOTHING);
    if (list.length >= MAX_DESTINATIONS) {
      throw new Error(msg("That's the most platforms the relay takes (20)."));
    }
    edited = newDestination();
    list.push(edited);
  }
  change(edited, patch, now);
  // Checked after the change, when the mask has given way to the real passphrase, and only if the
  // patch has a server.
  if (isText(patch.server) && hasImpossiblePassphrase(edited.server)) {
    throw new Error(msg('An SRT passphrase has 10 to 79 characters.'));
  }
  return { list: sanitize(list), id: edited.id };
}
