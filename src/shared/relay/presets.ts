/** What the presets say of one destination: what it is called, where it streams to, and what it still lacks. */
import { msg } from '../msg.ts';
import type { RelayDestination } from './destinations.ts';
import {
  type PlatformPreset,
  PRESETS,
  type PresetId,
  RELAY_PLATFORM_IDS,
  RETIRED,
} from './platforms/index.ts';

export const isPresetId = (id: unknown): id is PresetId =>
  typeof id === 'string' && Object.hasOwn(PRESETS, id);

export const presetOf = (platform: string): PlatformPreset =>
  isPresetId(platform) ? PRESETS[platform] : PRESETS.custom;

/** What it gets, viewers see once the streamer has pressed something on its own site. */
export const isPressedThere = (platform = '') => presetOf(platform).goLiveHelp !== undefined;

const retired = (platform: string) =>
  Object.hasOwn(RETIRED, platform) ? RETIRED[platform as keyof typeof RETIRED] : null;

/** Why it takes no streams any more; empty for all others. */
export const retiredNote = (platform: string) => retired(platform)?.note ?? '';

/** The streamer's, or somebody's whom they know. */
export const isOwnServer = (platform: unknown) =>
  isPresetId(platform) && PRESETS[platform].category === 'custom';

export const relayPlatformLabel = (platform: string) =>
  isPresetId(platform) ? PRESETS[platform].label : (retired(platform)?.label ?? 'Custom');

/** "Twitch (second account)". A server of one's own has no platform to name: without a name it gives nothing. */
export function nameWithPlatform(platform: string, name: string) {
  const label =
    platform !== 'custom' && (isPresetId(platform) || retired(platform)) && relayPlatformLabel(platform);
  const own = name.trim();
  if (!label || !own) return own || label || '';
  return own.toLowerCase().includes(label.toLowerCase()) ? own : `${label} (${own})`;
}

function withAppPath(server: string) {
  const address = URL.parse(server);
  if (!address || (address.pathname !== '' && address.pathname !== '/')) return server;
  address.pathname = '/app';
  return address.href;
}

export function normalizeServer(platform: string, server: string) {
  const address = server.trim();
  return (address && presetOf(platform).needsAppPath ? withAppPath(address) : address).replace(/\/+$/, '');
}

/** The address that it streams to. */
export const serverFor = ({ platform, server }: Pick<RelayDestination, 'platform' | 'server'>) =>
  normalizeServer(platform, server || presetOf(platform).server || '');

export const protocolOf = (server: string) => /^([a-z]+):\/\//i.exec(server)?.[1]?.toLowerCase() ?? '';

const PROTOCOLS = ['rtmp', 'rtmps', 'srt'];

/** What keeps it from starting, as sentences that whoever shows them translates. */
export function validateDestination(
  destination: Pick<RelayDestination, 'platform' | 'server' | 'key'>,
): string[] {
  const { platform, key } = destination;
  const gone = retiredNote(platform);
  if (gone) return [gone];

  const problems: string[] = [];
  const preset = presetOf(platform);
  const server = serverFor(destination);
  const protocol = protocolOf(server);
  if (!server) problems.push(preset.serverHint ?? msg('Add the server address.'));
  else if (preset.srtOnly && protocol !== 'srt') {
    problems.push(msg('The server address must start with srt://.'));
  } else if (!PROTOCOLS.includes(protocol)) {
    problems.push(msg('The server address must start with rtmp:// or rtmps:// or srt://.'));
  }
  // An SRT server carries any key in its stream id.
  if (!key && !preset.keyOptional && protocol !== 'srt') problems.push(msg('Add the stream key.'));
  return problems;
}

/** What the add dialog needs, in its order. */
export const publicPresets = () =>
  RELAY_PLATFORM_IDS.map(id => {
    const preset = PRESETS[id];
    return {
      id,
      label: preset.label,
      server: preset.server ?? '',
      serverRequired: !preset.server,
      serverHint: preset.serverHint ?? '',
      keyPerSession: preset.keyPerSession ?? false,
      keyOptional: preset.keyOptional ?? false,
      keyHelp: preset.keyHelp ?? null,
      goLiveHelp: preset.goLiveHelp ?? null,
      eligibility: preset.eligibility ?? '',
      orientation: preset.vertical ? ('vertical' as const) : ('horizontal' as const),
      category: preset.category,
      color: preset.color,
      ink: preset.ink ?? '',
      mark: preset.mark ?? '',
      blurb: preset.blurb,
    };
  });
export type PublicPreset = ReturnType<typeof publicPresets>[number];
