import { isNumber, own, toText } from '#shared/settings/rules.ts';
import type { SceneItem } from '../../../connectors/obsWs/index.ts';
import type { AskedObs } from './obsSnapshot.ts';

const ANSWER_MS = 3000;
/** Below it nobody hears anything. */
const SILENCE = 0.01;

export interface ObsSound {
  name: string;
  /**
   * A microphone, what the PC plays, or anything else, such as a video. Of a camera nobody knows whether it is a webcam,
   * which mostly is mute, or the card that brings a console's sound.
   */
  kind: 'mic' | 'desktop' | 'camera' | 'other';
  muted: boolean;
  /** From 0 to 1, or louder. */
  volume: number;
  /** Set up for all scenes, and not in one of them. */
  everywhere: boolean;
}

export const isTurnedDown = ({ volume }: Pick<ObsSound, 'volume'>) => volume < SILENCE;
export const isHeard = (sound: ObsSound) => !sound.muted && !isTurnedDown(sound);

/** Viewers would hear nothing, although there is something to hear. */
export const isStreamSilent = (sounds: readonly ObsSound[]) => sounds.length > 0 && !sounds.some(isHeard);

const EVERYWHERE = ['mic1', 'mic2', 'mic3', 'mic4', 'desktop1', 'desktop2'];

const ask = (obs: AskedObs, type: string, data?: object) => obs.request(type, data, ANSWER_MS);

/** How one source of OBS sounds. Fails for one whose sound doesn't go through OBS. */
export async function readSound(obs: AskedObs, inputName: string) {
  const [{ inputMuted }, { inputVolumeMul }] = await Promise.all([
    ask(obs, 'GetInputMute', { inputName }),
    ask(obs, 'GetInputVolume', { inputName }),
  ]);
  return { muted: inputMuted === true, volume: isNumber(inputVolumeMul) ? inputVolumeMul : 1 };
}

/** The inputs that viewers would see or hear, those of the scenes within it too. Many scenes may hold the same one. */
async function inputsOn(obs: AskedObs, scene: string, looked = new Set<string>()): Promise<SceneItem[]> {
  if (looked.has(scene)) return [];
  looked.add(scene);
  const items = (await obs.listSceneItems(scene)).filter(({ isSeen }) => isSeen);
  const scenes = items.filter(({ inputKind, isGroup }) => !inputKind && !isGroup);
  const within = await Promise.all(scenes.map(({ name }) => inputsOn(obs, name, looked)));
  return [...items.filter(({ inputKind }) => inputKind), ...within.flat()];
}

const CAMERAS = ['dshow_input', 'macos-avcapture', 'macos-avcapture-fast'];

/** Also what a single program plays: "wasapi_process_output_capture". */
function kindOf(inputKind: string): ObsSound['kind'] {
  if (CAMERAS.includes(inputKind)) return 'camera';
  const way = /_(input|output)_capture$/.exec(inputKind)?.[1];
  return way ? (way === 'input' ? 'mic' : 'desktop') : 'other';
}

/** What else is heard, some of it only with an option. */
const HEARD_WITH = new Map([
  ['ffmpeg_source', ''],
  ['vlc_source', ''],
  ['ndi_source', ''],
  ['decklink-input', ''],
  ['screen_capture', ''],
  ['sck_audio_capture', ''],
  ['browser_source', 'reroute_audio'],
  ['game_capture', 'capture_audio'],
  ['window_capture', 'capture_audio'],
]);
async function isSounding(obs: AskedObs, { name: inputName, inputKind }: SceneItem) {
  const option = HEARD_WITH.get(inputKind);
  if (!option) return option === '' || kindOf(inputKind) !== 'other';
  const settings = await ask(obs, 'GetInputSettings', { inputName }).catch(() => null);
  return own(settings?.inputSettings, option) === true;
}

async function soundsOnAir(obs: AskedObs) {
  const inputs = await inputsOn(obs, await obs.getCurrentScene());
  const sounding = await Promise.all(inputs.map(input => isSounding(obs, input)));
  return inputs
    .filter((_, index) => sounding[index])
    .map(({ name, inputKind }) => ({ name, kind: kindOf(inputKind), everywhere: false }));
}

/** What viewers would hear. Fails when OBS doesn't tell. */
export async function readSounds(obs: AskedObs): Promise<ObsSound[]> {
  const special = await ask(obs, 'GetSpecialInputs');
  const found = [
    ...EVERYWHERE.flatMap(key => {
      const name = toText(own(special, key));
      const kind = key.startsWith('mic') ? ('mic' as const) : ('desktop' as const);
      return name ? { name, kind, everywhere: true } : [];
    }),
    ...(await soundsOnAir(obs).catch(() => [])),
  ];
  const each = found.filter(({ name }, index) => found.findIndex(one => one.name === name) === index);
  const sounds = await Promise.all(
    each.map(sound =>
      readSound(obs, sound.name).then(
        how => ({ ...sound, ...how }),
        () => null,
      ),
    ),
  );
  // Anything else may well be muted for good.
  return sounds
    .filter(sound => sound !== null)
    .filter(sound => ['mic', 'desktop'].includes(sound.kind) || isHeard(sound));
}
