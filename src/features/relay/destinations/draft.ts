/*
 * Keeps what is typed for one destination and works out on each render what is wrong with it and
 * whether it can be saved. Only the typed values are state; faults and the missing part are
 * derived from them, the preset, the saved values and the last refusal. The form reads `isBlocked`
 * before it submits and then sends what `toSave` builds.
 */
import { useState } from 'react';
import type { DestinationPatch, RelayDestinationStatus } from '#shared/contract/relay.ts';
import type { Feed } from '#shared/relay/destinations.ts';
import type { PublicPreset } from '#shared/relay/presets.ts';
import { comma, t } from '../../../i18n/index.ts';
import { isNoKey, isWrongServer, keyFromAddress, missingBeginning, serverSchemes } from './keyRules.ts';

/** What the form starts from: a saved destination, or a platform alone. */
export type Initial = Pick<RelayDestinationStatus, 'platform'> &
  Partial<Pick<RelayDestinationStatus, 'id' | 'name' | 'server' | 'feed' | 'keyConfigured'>>;

export type PlatformKey = RelayDestinationStatus['platform'];

export const feedFor = (preset: Pick<PublicPreset, 'orientation'> | undefined): Feed =>
  preset?.orientation === 'vertical' ? 'vertical' : 'main';

interface Deps {
  initial: Initial;
  presets: readonly PublicPreset[];
  isCloud: boolean;
  /** Why the last save was refused. */
  error: string;
}

/** What is typed of one destination, and what is wrong with it. */
export function useDestinationDraft({ initial, presets, isCloud, error }: Deps) {
  const isNew = initial.id === undefined;
  const [platform, setPlatform] = useState(initial.platform);
  const [name, setName] = useState(initial.name ?? '');
  const [server, setServer] = useState(initial.server ?? '');
  const [feed, setFeed] = useState<Feed>(initial.feed ?? 'main');
  // A saved key is never shown.
  const [key, setKey] = useState('');
  const [wasCut, setCut] = useState(false);

  const preset = presets.find(({ id }) => id === platform);
  const label = preset ? t(preset.label) : platform;
  const isKeyOptional = preset?.keyOptional ?? false;
  const savedServer = initial.server ?? '';

  // Only on the cloud does a new server make a saved key insufficient. Spaces at the ends don't
  // count, and typing the old address back clears this again.
  const isServerChanged =
    isCloud && !isNew && initial.keyConfigured === true && server.trim() !== savedServer.trim();
  // Tied to the wording of the refusal: it must hold these English words, in upper or lower case,
  // or the form shows it as an ordinary error.
  const isKeyAskedAgain = /stream key again/i.test(error);
  // A new destination needs a key, and a saved one with its key and server unchanged doesn't. An
  // optional key is needed only when the refusal asked for it.
  const isKeyNeeded =
    isKeyAskedAgain || (!isKeyOptional && (isNew || !initial.keyConfigured || isServerChanged));
  // A saved server counts as given, even when its box has been emptied.
  const isServerMissing = preset?.serverRequired === true && !server.trim() && !savedServer;

  const beginning = missingBeginning(platform, key);
  const serverFault = isWrongServer(platform, server)
    ? t("That server address doesn't look right: it starts with {schemes}. Copy it again from {platform}.", {
        schemes: serverSchemes(platform).join(comma()),
        platform: label,
      })
    : '';
  // A wrong beginning is reported first, as it can name the right one. A platform without a preset
  // is judged by the rules for `custom`.
  const keyFault = beginning
    ? t("That isn't a {platform} stream key: those start with {prefix}. Copy it again from {platform}.", {
        platform: label,
        prefix: beginning,
      })
    : isNoKey(preset ?? { category: 'custom' }, key)
      ? t(
          "That doesn't look like a stream key: those are long codes with no spaces. Copy it again from {platform}.",
          { platform: label },
        )
      : '';
  /** Said beside the button: the others stand under their boxes. */
  const missing = isServerMissing
    ? t('Add the server address.')
    : isKeyNeeded && !key.trim()
      ? t('Paste the stream key.')
      : '';

  // In `toSave`, a fetched or made key takes the place of a typed one, which then isn't sent.
  // Otherwise " abc " goes out as "abc", and an empty box adds no `key` property at all.
  return {
    isNew,
    platform,
    preset,
    label,
    name,
    server,
    feed,
    key,
    wasCut,
    isKeyOptional,
    isServerChanged,
    isKeyAskedAgain,
    serverFault,
    keyFault,
    missing,
    isBlocked: Boolean(serverFault || keyFault || missing),
    setName,
    setServer,
    setFeed,
    pickPlatform(next: PlatformKey) {
      setPlatform(next);
      // A saved destination keeps the canvas chosen for it; a new one takes that of the picked
      // platform. Name, server and key stay as typed.
      if (isNew) setFeed(feedFor(presets.find(({ id }) => id === next)));
    },
    typeKey(text: string) {
      setKey(text);
      setCut(false);
    },
    /** True when it was a server's address, of which only the key is kept. */
    pasteKey(text: string) {
      // The pasted text is compared with the typed, the saved and the preset's server. Without a
      // match the draft stays as it was, and the caller lets the paste go on.
      const found = keyFromAddress(text, [server, savedServer, preset?.server ?? '']);
      if (!found) return false;
      setKey(found);
      setCut(true);
      return true;
    },
    /** What is saved; without a typed key the saved one stays. */
    toSave: (extra: Pick<DestinationPatch, 'fetchKey' | 'createWith'> = {}): DestinationPatch => ({
      ...(!isNew && { id: initial.id }),
      platform,
      name: name.trim(),
      server: server.trim(),
      feed,
      ...(extra.fetchKey || extra.createWith ? extra : key.trim() && { key: key.trim() }),
    }),
  };
}
export type DestinationDraft = ReturnType<typeof useDestinationDraft>;
