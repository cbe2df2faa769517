import { clamp, itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { AudioDevice } from './index.ts';

/** "output volume:44, input volume:50, alert volume:100, output muted:false" */
export function parseVolumeSettings(text: string) {
  // A screen's loudspeakers may have no volume of their own: "missing value".
  const volume = /output volume:\s*(\d+)/.exec(text)?.[1];
  return {
    volume: volume === undefined ? -1 : clamp(Number(volume), 0, 100) / 100,
    muted: /output muted:\s*true/.test(text),
  };
}

/** Only the default output tells its volume. */
export const parseMacDevices = (
  profile: unknown,
  usual: ReturnType<typeof parseVolumeSettings>,
): AudioDevice[] =>
  itemsOf(own(profile, 'SPAudioDataType'))
    .flatMap(entry => itemsOf(own(entry, '_items')))
    .filter(device => own(device, 'coreaudio_device_output'))
    .map(device => {
      const isDefault = own(device, 'coreaudio_default_audio_output_device') === 'spaudio_yes';
      return {
        name: toText(own(device, '_name')) || 'Unknown device',
        isDefault,
        ...(isDefault ? usual : { volume: -1, muted: false }),
        sessions: [],
      };
    });
