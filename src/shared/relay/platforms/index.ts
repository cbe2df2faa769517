/** The platforms that the relay knows. */
import { msg } from '../../msg.ts';
import { OTHERS } from './others.ts';
import { POPULAR } from './popular.ts';
import type { PlatformPreset } from './preset.ts';

export type { PlatformHelp, PlatformPreset } from './preset.ts';

/** In the order of the add dialog. */
const TABLE = { ...POPULAR, ...OTHERS };
export type PresetId = keyof typeof TABLE;
export const PRESETS: Readonly<Record<PresetId, PlatformPreset>> = TABLE;
export const RELAY_PLATFORM_IDS = Object.keys(TABLE) as PresetId[];

const GONE = {
  trovo: { label: 'Trovo', note: msg('Stopped live streaming on 30 June 2026. Remove it.') },
  dlive: { label: 'DLive', note: msg('Shut down in 2026. Remove it.') },
  kakaotv: { label: 'KakaoTV', note: msg('Shut down on 30 June 2026. Remove it.') },
};
/** No longer offered, but a saved destination keeps its platform, so that it can say why it won't start. */
export const RETIRED: Readonly<Record<keyof typeof GONE, { label: string; note: string }>> = GONE;

export type RelayPlatformId = PresetId | keyof typeof GONE;
