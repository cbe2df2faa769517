/*
 * Fetches the JSON description of the OBS plugin for this system and hands it to components as
 * loading, none or ready. The first answer is kept in `known` at module level, so later mounts
 * start with it and skip the request.
 */
import { useEffect, useState } from 'react';
import { toText } from '#shared/settings/rules.ts';
import { APP_BASE } from '../../../../services/address.ts';
import { isMac } from '../../../../services/system.ts';

/** What the service says of its plugin for OBS. */
export interface PluginManifest {
  file: string;
  version: string;
  bytes: number;
  /** Where its source code is. */
  source: string;
}
export type ManifestState = { state: 'loading' | 'none' } | { state: 'ready'; info: PluginManifest };

const DESCRIPTION = `${APP_BASE}/download/obs-plugin${isMac ? '-mac' : ''}.json`;
export const PLUGIN_DOWNLOAD = `${APP_BASE}/download/${isMac ? 'obs-mac' : 'obs'}`;

/**
 * File and version are required: without either there is nothing to offer. A size that is missing
 * or not a number becomes 0.
 */
function read(json: Record<string, unknown> | null): ManifestState {
  const file = toText(json?.file);
  const version = toText(json?.version);
  if (!file || !version) return { state: 'none' };
  return {
    state: 'ready',
    info: { file, version, bytes: Number(json?.bytes) || 0, source: toText(json?.source) },
  };
}

let known: ManifestState | null = null;

/** Asked for once; only where nothing answered, the next one asks again. */
export function usePluginManifest(): ManifestState {
  const [manifest, setManifest] = useState<ManifestState>(known ?? { state: 'loading' });
  useEffect(() => {
    if (known) return;
    let isHere = true;
    const show = (next: ManifestState) => isHere && setManifest(next);
    fetch(DESCRIPTION, { cache: 'no-store' }).then(
      async answer => {
        // An error status or a body that isn't JSON turns into null, which reads as "none" and is
        // kept as well. Only a failed request leaves `known` empty.
        known = read(answer.ok ? await answer.json().catch(() => null) : null);
        show(known);
      },
      () => show({ state: 'none' }),
    );
    // The request runs on after an unmount and still fills `known`; only the state update is
    // skipped.
    return () => {
      isHere = false;
    };
  }, []);
  return manifest;
}
