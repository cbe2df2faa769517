/*
 * Gathers what the setup guide needs to choose its screens. The relay's status and settings are
 * joined with the plugin manifest, the phone app, the OBS link and the road the streamer once
 * picked. From these come the road and the other facts, returned together with the sources they
 * were drawn from. Only the picked road is stored here; the rest follows from the inputs at each
 * render.
 */
import { useState } from 'react';
import { streamAppById } from '#shared/streamApps/index.ts';
import { useObsLink } from '../../../live/obsLink.ts';
import { keep, recall } from '../../../services/stored.ts';
import { isLinux } from '../../../services/system.ts';
import type { RelayState } from '../state/useRelay.ts';
import { isAppConnected } from './knownSource.ts';
import { pickedMode } from './pc/obsModes.ts';
import { usePhoneApp } from './phone/usePhoneApp.ts';
import { livePlaces, placesOf } from './pieces/index.ts';
import { usePluginManifest } from './plugin/manifest.ts';
import { pluginInstallState, pluginSignInState } from './plugin/state.ts';
import type { GuideFacts, Road } from './screens.ts';
import { ingestWording } from './sourceNames.ts';
import { obsCheckOutcome } from './test/outcome.ts';
import { useSource } from './useSource.ts';

const HOW = 'sendaro.guide.obsRoad';

/** All that the guide knows: worked out anew with each status. */
export function useFlow(relay: RelayState, isUpdate: boolean) {
  const { status, isCloud, settings } = relay;
  const manifest = usePluginManifest();
  const source = useSource(relay);
  const { elsewhere } = useObsLink();
  // Passed as a function, so the stored choice is read on the first render only.
  const [wanted, setWanted] = useState<string | null>(() => recall(HOW));
  const words = ingestWording(status ?? {});
  const { kind } = words;
  // Until a status says otherwise, neither is possible: a phone then has no road, and OBS gets the
  // plugin or pasting.
  const { takePhones = false, pointObs = false } = status?.can ?? {};
  const phone = usePhoneApp(relay, takePhones && kind === 'phone');
  // There is none for Linux.
  const isPluginOffered = !pointObs && manifest.state === 'ready' && !isLinux;

  /** OBS streams to Twitch itself, and the plugin sends a copy here. */
  const isCopy = settings.obsMode === 'plugin';

  // The order matters: an app or a phone is settled before anything about OBS is asked, and
  // `pointObs` comes before the plugin. With `isCopy` true the answer is 'plugin' even if 'paste'
  // was picked.
  function roadOf(): Road | null {
    if (kind === 'app') return 'app';
    if (kind === 'phone') return takePhones ? 'phone' : null;
    if (pointObs) return elsewhere ? 'otherPc' : 'here';
    // What is said of the other road would break a copy, also while nobody knows of a download.
    return isCopy || (isPluginOffered && wanted !== 'paste') ? 'plugin' : 'paste';
  }
  const places = placesOf(status);
  const facts: GuideFacts = {
    road: roadOf(),
    isUpdate,
    places,
    phoneApp: phone.app,
    mode: pickedMode(settings.obsMode),
    installState: pluginInstallState(status?.obsPlugin),
    signInState: pluginSignInState(status?.obsPlugin),
    isConnected: isAppConnected(status),
    outcome: obsCheckOutcome(status?.obsCheck),
    isLive: livePlaces(status).length > 0,
  };
  return {
    ...facts,
    relay,
    status,
    isCloud,
    takePhones,
    source,
    phone,
    isPluginOffered,
    isCopy,
    places,
    kind,
    words,
    mode: pickedMode(settings.obsMode),
    manifest: manifest.state === 'ready' ? manifest.info : null,
    app: streamAppById(status?.ingestApp),
    plugin: status?.obsPlugin,
    // The choice is set for this render and stored for later visits. Picking 'paste' must also end
    // the copy mode, since `roadOf` would otherwise keep answering 'plugin'. Picking 'plugin'
    // leaves `obsMode` as it is.
    setRoad(next: 'plugin' | 'paste') {
      setWanted(next);
      keep(HOW, next);
      if (next === 'paste' && isCopy) void relay.setRelay({ obsMode: 'manual' });
    },
  };
}
export type Flow = ReturnType<typeof useFlow>;
