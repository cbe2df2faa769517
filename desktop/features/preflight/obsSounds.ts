import { isNumber, itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { AskedObs } from './obsSnapshot.ts';

const ANSWER_MS = 3000;
/** Below it nobody hears anything. */
const SILENCE = 0.01;

/** A microphone, or what the PC plays. */
export interface ObsSound {
  name: string;
  kind: 'mic' | 'desktop';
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

async function soundsOnAir(obs: AskedObs) {
  const sceneName = toText((await ask(obs, 'GetCurrentProgramScene')).currentProgramSceneName);
  if (!sceneName) return [];
  const items = itemsOf((await ask(obs, 'GetSceneItemList', { sceneName })).sceneItems);
  return items.flatMap(item => {
    const name = toText(own(item, 'sourceName'));
    // Also what a single program plays: "wasapi_process_output_capture".
    const way = /_(input|output)_capture$/.exec(toText(own(item, 'inputKind')))?.[1];
    if (!name || !way || own(item, 'sceneItemEnabled') === false) return [];
    return { name, kind: way === 'input' ? ('mic' as const) : ('desktop' as const), everywhere: false };
  });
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
  return sounds.filter(sound => sound !== null);
}
