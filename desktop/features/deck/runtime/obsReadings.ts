import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { entryOf, keepNewest } from '../../../lib/maps.ts';
import { createReading, createSteadyStart, type Reading } from './reading.ts';

/** OBS tells of most changes itself; the rest is found by asking. */
const EVERY_MS = 1000;
const MOST_INPUTS = 40;

/** What OBS itself calls the mic and the desktop; there may be a few of each. */
const SPECIAL = { mic: /^mic\d/, desktop: /^desktop\d/ };
export type SpecialInput = keyof typeof SPECIAL;
/** What scenes have instead. */
const IN_SCENES = { mic: /_input_capture$/, desktop: /_output_capture$/ };

export interface Sound {
  name: string;
  muted: boolean;
  /** 1 is as loud as it was recorded. */
  volume: number;
}

/** What keys and dials show of OBS. Only what somebody looks at is asked for. */
export function createObsReadings(
  obs: Pick<ObsWs, 'request' | 'getCurrentScene' | 'listSceneItems' | 'listVerticalScenes'>,
) {
  const all: Reading<unknown>[] = [];
  /** What OBS won't tell is unknown. */
  const createAsked = <T>(ask: () => Promise<T>) =>
    createReading({ ask: () => ask().catch(() => undefined), everyMs: EVERY_MS });
  const reading = <T>(ask: () => Promise<T>) => {
    const made = createAsked(ask);
    all.push(made);
    return made;
  };
  const recordingSince = createSteadyStart();

  /** Of several that are heard, nobody knows which is the streamer's voice: a key would mute the wrong one. */
  async function inScenes(kinds: RegExp) {
    const names = itemsOf((await obs.request('GetInputList')).inputs)
      .filter(input => kinds.test(toText(own(input, 'inputKind'))))
      .map(input => toText(own(input, 'inputName')));
    const isHeard = await Promise.all(
      names.map(async sourceName => (await obs.request('GetSourceActive', { sourceName })).videoActive),
    );
    const heard = names.filter((_, index) => isHeard[index]);
    const [one = '', ...others] = heard.length > 0 ? heard : names;
    return others.length > 0 ? '' : one;
  }
  const special = reading(async () => {
    const inputs = Object.entries(await obs.request('GetSpecialInputs')).sort(([a], [b]) =>
      a.localeCompare(b),
    );
    async function find(which: SpecialInput) {
      const name = toText(inputs.find(([key, input]) => SPECIAL[which].test(key) && input)?.[1]);
      return { name: name || (await inScenes(IN_SCENES[which])), isInScene: name === '' };
    }
    return { mic: await find('mic'), desktop: await find('desktop') };
  });
  const sounds = new Map<string, Reading<Sound | undefined>>();
  const askSound = async (name: string): Promise<Sound> => {
    const [mute, volume] = await Promise.all([
      obs.request('GetInputMute', { inputName: name }),
      obs.request('GetInputVolume', { inputName: name }),
    ]);
    return { name, muted: mute.inputMuted === true, volume: toNumber(volume.inputVolumeMul) };
  };
  const soundOf = (name: string) => {
    keepNewest(sounds, MOST_INPUTS);
    return entryOf(sounds, name, () => createAsked(() => askSound(name))).now();
  };

  return {
    scenes: reading(async () => {
      const { scenes, currentProgramSceneName } = await obs.request('GetSceneList');
      // OBS begins with the last one.
      const names = itemsOf(scenes).map(scene => toText(own(scene, 'sceneName')));
      return { names: names.reverse(), current: toText(currentProgramSceneName) };
    }).now,
    verticalScenes: reading(obs.listVerticalScenes).now,
    /** By its name in OBS. */
    soundOf,
    async special(which: SpecialInput) {
      const { name, isInScene } = (await special.now())?.[which] ?? {};
      const sound = name ? await soundOf(name) : undefined;
      return sound && { ...sound, isInScene };
    },
    /** Null while it doesn't record. */
    recording: reading(async () => {
      const { outputActive, outputDuration } = await obs.request('GetRecordStatus');
      return outputActive ? { since: recordingSince(Date.now() - toNumber(outputDuration)) } : null;
    }).now,
    /** OBS refuses to answer where the buffer isn't set up. */
    replay: reading(async () => {
      const status = await obs.request('GetReplayBufferStatus').catch(() => null);
      return status?.outputActive === true;
    }).now,
    /** What the scene on screen shows, by name. */
    visible: reading(async () => {
      const items = await obs.listSceneItems(await obs.getCurrentScene());
      // Of two with one name, keys switch the first.
      return Object.fromEntries(items.reverse().map(({ name, isOn }) => [name, isOn]));
    }).now,
    forget() {
      for (const one of [...all, ...sounds.values()]) one.forget();
    },
  };
}
export type ObsReadings = ReturnType<typeof createObsReadings>;
