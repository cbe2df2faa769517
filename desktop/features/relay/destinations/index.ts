import type { KeyAccount } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { publicView, type RelayDestination } from '#shared/relay/destinations.ts';
import { isPresetId, presetOf, relayPlatformLabel } from '#shared/relay/presets.ts';
import { isObject, type Members, own, toText } from '#shared/settings/rules.ts';
import type { Store } from '../../../store/index.ts';
import { editDestinations } from './edit.ts';
import { isOwnAddress, OWN_ADDRESS } from './ownAddress.ts';

/** By platform: the stream key of the account that is signed in. Fails with a sentence for the streamer. */
export type KeySources = Record<string, () => Promise<{ key: string; server: string }>>;
export type KeyAccounts = () => Record<string, KeyAccount>;

interface Deps {
  store: Pick<Store, 'relay' | 'setRelayDestinations'>;
  /** Switches the simulcast on. */
  turnOn(): void;
  /** Where this PC's relay takes the stream in. */
  rtmpPort: number;
  keySources: KeySources;
  /** Has a video service make the stream key. */
  createInput(patch: Members): Promise<Members>;
  t: Translate;
  onSaved(list: readonly RelayDestination[]): void;
}

/** The one writer of the saved destinations. What refuses, fails with a sentence. */
export function createDestinations({ store, turnOn, rtmpPort, keySources, createInput, t, onSaved }: Deps) {
  const saved = () => store.relay.destinations;
  const save = (list: readonly RelayDestination[]) => {
    const stored = store.setRelayDestinations(list);
    onSaved(stored);
    if (stored.length > 0 && store.relay.startsWithPlatform) turnOn();
    return stored;
  };

  async function withFetchedKey(patch: Members) {
    const platform = toText(patch.platform) || (saved().find(one => one.id === patch.id)?.platform ?? '');
    const fetchKey = Object.hasOwn(keySources, platform) && keySources[platform];
    const label = relayPlatformLabel(platform);
    if (!fetchKey) {
      throw new Error(
        isPresetId(platform)
          ? t("Sendaro can't fetch {platform}'s key. Paste it instead.", { platform: label })
          : t("Sendaro can't fetch this platform's key. Paste it instead."),
      );
    }
    const { key, server } = await fetchKey();
    console.log(`[relay] fetched the ${label} stream key from the connected account`);
    // Elsewhere the platform's usual address takes the key.
    return { ...patch, key, ...(!presetOf(platform).server && { server }) };
  }

  return {
    withFetchedKey,
    /** Answers it without its key. */
    async save(patch: unknown) {
      const made = isObject(patch) && own(patch, 'createWith') ? await createInput(patch) : patch;
      const whole = isObject(made) && own(made, 'fetchKey') ? await withFetchedKey(made) : made;
      // Another one may have been saved while the platform was asked.
      const { list, id } = editDestinations(saved(), whole);
      const { server = '', enabled } = list.find(one => one.id === id) ?? {};
      if (enabled && isOwnAddress(server, rtmpPort)) throw new Error(OWN_ADDRESS);
      return publicView(save(list)).find(one => one.id === id)!;
    },
    remove(id: string) {
      save(saved().filter(one => one.id !== id));
    },
  };
}
