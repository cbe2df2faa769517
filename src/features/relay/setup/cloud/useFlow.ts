/*
 * Gathers in one object what the screens need, derived from the relay's status, the plugin's
 * manifest and one stored choice. The wanted way into OBS is the one thing this hook puts in state
 * itself; the values next to it are worked out on each render.
 */
import { useState } from 'react';
import { streamAppById } from '#shared/streamApps/index.ts';
import { keep, recall } from '../../../../services/stored.ts';
import { isLinux } from '../../../../services/system.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { isAppConnected } from '../connected.ts';
import { placesOf } from '../pieces/index.ts';
import { ingestWording, type ObsRoad } from '../test/index.ts';
import { useSource } from '../useSource.ts';
import { pluginInstallState, pluginSignInState } from './cloudFlow.ts';
import { usePluginManifest } from './pluginManifest.ts';

const HOW = 'sendaro.guide.obsRoad';

/** What the screens go by: worked out anew with each status. */
export function useFlow(relay: RelayState) {
  const { status } = relay;
  const manifest = usePluginManifest();
  const { isSaving, pick } = useSource(relay);
  const [wanted, setWanted] = useState<string | null>(() => recall(HOW));
  // There is none for Linux.
  const isPluginOffered = manifest.state === 'ready' && !isLinux;
  // The plugin is the default once offered: nothing stored gives 'plugin', while a stored 'paste'
  // wins. Until the manifest is ready this is 'paste', and as both OBS routes have six screens, a
  // later switch keeps the index valid.
  const how: ObsRoad = isPluginOffered && wanted !== 'paste' ? 'plugin' : 'paste';
  return {
    ...{ relay, status, how, isSaving, isPluginOffered },
    manifest: manifest.state === 'ready' ? manifest.info : null,
    places: placesOf(status),
    app: streamAppById(status?.ingestApp),
    kind: ingestWording(status ?? {}).kind,
    plugin: status?.obsPlugin,
    installState: pluginInstallState(status?.obsPlugin),
    signInState: pluginSignInState(status?.obsPlugin),
    isConnected: isAppConnected(status, true),
    // State changes the screens now; the stored copy is what the next mount begins with.
    setHow(next: ObsRoad) {
      setWanted(next);
      keep(HOW, next);
    },
    pickSource: pick,
  };
}
export type Flow = ReturnType<typeof useFlow>;
