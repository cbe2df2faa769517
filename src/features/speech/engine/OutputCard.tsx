/*
 * Lets the streamer choose the device that TTS plays on and the master volume, both written
 * through writeCfg. The hook lists the audio outputs on mount and again on request, and the card
 * joins that list with the saved choice. The label is saved along with the id, because a device
 * that is absent can't supply its own name.
 */
import { RefreshCw } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import { Field, IconButton, SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { Slider } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { canControlAudio } from '../obsSource.ts';
import { useSpeech } from '../useSpeech.ts';

type Device = Pick<MediaDeviceInfo, 'deviceId' | 'label'>;

/** Browsers name the speakers only to a page that may use the microphone. */
function useOutputDevices() {
  const [devices, setDevices] = useState<readonly Device[]>([]);

  // Kept stable by useCallback: the effect below depends on it, and a new function per render
  // would list the devices again after each setDevices, without end.
  const list = useCallback(async () => {
    try {
      const all = await navigator.mediaDevices.enumerateDevices();
      setDevices(all.filter(({ kind }) => kind === 'audiooutput'));
    } catch (error) {
      // A failure leaves the last list standing. On the first load that list is empty, and the
      // menu still offers the system default.
      console.warn('[tts.devices] the speakers could not be listed:', error);
    }
  }, []);
  useEffect(() => void list(), [list]);

  async function showNames() {
    try {
      const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
      // The stream was opened just to get the permission; stopping its tracks lets go of the
      // microphone at once.
      for (const track of microphone.getTracks()) track.stop();
      // The entries fetched earlier keep their blank labels, so the names appear only after a
      // fresh listing.
      await list();
    } catch {
      toast.error(t('Permission was not granted, so device names stay hidden.'));
    }
  }

  // Judged by the first device alone. With no devices the label is undefined, not an empty text,
  // so no button is offered.
  return { devices, isNameless: devices[0]?.label === '', list, showNames };
}

/**
 * A nameless device with the id "a1b2c3d4e5f6" is shown by its first eight characters, "a1b2c3d4".
 */
const nameOf = ({ deviceId, label }: Device) => label || t('Output ({id}…)', { id: deviceId.slice(0, 8) });

export function OutputCard() {
  const { cfg, writeCfg } = useSpeech();
  const { id, name: app } = useStreamAppWords();
  const { devices, isNameless, list, showNames } = useOutputDevices();

  const chosen = { deviceId: cfg.outputDeviceId, label: cfg.outputDeviceLabel };
  // Entries with an empty id are left out, since that value already stands for the system default
  // in the menu.
  const known = devices.filter(({ deviceId }) => deviceId);
  // Unplugged for now, or one that only another browser profile knows by this id.
  const isAway = chosen.deviceId && !known.some(({ deviceId }) => deviceId === chosen.deviceId);
  // With A and B plugged in and C saved, the menu offers A, B and C. Without C its value would
  // match no option.
  const offered = isAway ? [...known, chosen] : known;

  return (
    <SectionCard
      title={t('Output')}
      hint={t(
        'Where TTS audio plays. Pick a virtual audio cable (VB-Cable, Voicemeeter) and route it into {app} to keep the voice separate from your headphones. Empty = system default.',
        { app },
      )}
    >
      <div className="speech-fields">
        <Field
          label={t('Audio output device')}
          hintInline={
            isNameless
              ? t(
                  'Click "Show names" to see your speakers by name. Your computer asks once for microphone access to list them; nothing is recorded.',
                )
              : canControlAudio(id) &&
                t('Only works while "Control audio via OBS" is off on the TTS audio source.')
          }
        >
          <div className="sd-line">
            <SelectMenu
              size="md"
              value={chosen.deviceId}
              options={[
                { value: '', label: t('(system default)') },
                ...offered.map(device => ({
                  value: device.deviceId,
                  label: device.label ? <span translate="no">{device.label}</span> : nameOf(device),
                })),
              ]}
              onChange={outputDeviceId => {
                // Searches offered, not known, so picking the absent device again keeps its saved
                // label. The system default matches nothing and stores an empty label.
                const device = offered.find(({ deviceId }) => deviceId === outputDeviceId);
                writeCfg({ outputDeviceId, outputDeviceLabel: device?.label ?? '' });
              }}
            />
            {isNameless && (
              <button
                type="button"
                className="ui-btn-secondary"
                title={t('Lets the app list your speakers by name. Nothing is recorded.')}
                onClick={showNames}
              >
                {t('Show names')}
              </button>
            )}
            <IconButton icon={RefreshCw} iconSize={15} title={t('Refresh device list')} onClick={list} />
          </div>
        </Field>
        <Slider
          label={t('Master volume')}
          hint={t('Turns every voice up or down together.')}
          min={0}
          max={100}
          suffix="%"
          value={cfg.masterVolume}
          onChange={masterVolume => writeCfg({ masterVolume })}
        />
      </div>
    </SectionCard>
  );
}
