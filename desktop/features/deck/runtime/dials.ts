/*
 * Turns and presses of the dials become changes in OBS or in the app's settings, and each dial
 * says what its strip shows. `move` finds the dial by id, turns it, then presses it, and makes a
 * text of whatever was thrown; `strip` draws the same dial. OBS volumes are written while the dial
 * turns, but the speech volume waits in `wanted` until the dial rests, so `stop` has to run at the
 * end to save the last of it. The scene dial only picks while it turns, and a press switches.
 */
import { clamp } from '#shared/settings/rules.ts';
import { ttsEngineOf } from '#shared/speechCatalog.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { oneAfterAnother } from '../../../lib/oneAfterAnother.ts';
import { settle } from '../../../lib/settle.ts';
import { DIALS, type DialId } from '../catalog/index.ts';
import type { DeckStripSpec } from '../keyArt/index.ts';
import type { Handed } from './handed.ts';
import type { ObsReadings, SpecialInput } from './obsReadings.ts';
import { createScenePicker } from './scenePicker.ts';
import { skipSpoken } from './skipSpoken.ts';

/** Saving sends all settings to every page: it waits until the dial rests. */
const REST_MS = 500;

type Strip = Omit<DeckStripSpec, 'icon' | 'label'>;
interface Dial {
  turn(ticks: number, context: string): unknown;
  /** Answers what the strip shows for a moment, if anything. */
  press(context: string): string | Promise<string>;
  strip(context: string): Strip | Promise<Strip>;
}

/**
 * The text may pass 100% while the bar ends at full: a level of 1.2 gives "120%" and a percent of
 * 1.
 */
const percentOf = (level: number, muted = false): Strip => ({
  value: `${Math.round(level * 100)}%`,
  percent: Math.min(1, level),
  muted,
});

const STEP = 0.02;
/** Until then, what was set counts, and not what somebody outside still says. */
const FRESH_MS = 1500;

interface VolumeOptions {
  /** 0 to 1, and above where the streamer has made it louder than it was recorded; undefined while nobody knows. */
  read: () => Promise<number | undefined>;
  write: (level: number) => unknown;
}

/** Turns come many times a second: they are added up, and the last value is set, one request at a time. */
function createVolumeDial({ read, write }: VolumeOptions) {
  let wanted = 0;
  let wantedAt = Number.NEGATIVE_INFINITY;
  let ticks = 0;
  const fresh = () => (performance.now() - wantedAt < FRESH_MS ? wanted : undefined);

  const send = oneAfterAnother(async () => {
    // Within FRESH_MS of the last write the next turn builds on `wanted`, so quick turns add up
    // without asking again.
    const level = fresh() ?? (await read());
    if (level === undefined) return;
    // A level of 0.5 and 3 ticks give 0.56. The ceiling is 1, or the present level where that is
    // higher: from 1.2 the dial can only go down, and 3 ticks back give 1.14.
    wanted = clamp(level + ticks * STEP, 0, Math.max(1, level));
    // Cleared before the write is awaited, so ticks that arrive during it are kept for the next
    // round.
    ticks = 0;
    wantedAt = performance.now();
    await write(wanted);
  });

  return {
    turn(more: number) {
      ticks += more;
      return send();
    },
    level: async () => fresh() ?? (await read()),
  };
}

/** The dials of the Stream Deck +. */
export function createDials(handed: Handed, readings: ObsReadings) {
  const { store, saveSettings, obs, speech, t } = handed;
  function requireObs() {
    if (!obs.isConnected()) throw new Error(t('Open OBS'));
  }
  const closed = (): Strip => ({ value: t('Open OBS'), tone: 'dim' });

  function obsSound(which: SpecialInput, missing: () => string): Dial {
    const find = async () => {
      requireObs();
      const sound = await readings.special(which);
      if (!sound) throw new Error(missing());
      return sound;
    };
    // Ears hear half of it long before the number is halved.
    const dial = createVolumeDial({
      // The dial works with the cube root of OBS's multiplier: 0.125 is shown as 50%, and writing
      // 0.5 sends 0.125 again. Both directions must use the same power, or the volume would drift
      // with each turn.
      read: async () => Math.cbrt((await find()).volume),
      async write(level) {
        const { name } = await find();
        await obs.request('SetInputVolume', { inputName: name, inputVolumeMul: level ** 3 });
      },
    });
    return {
      turn: dial.turn,
      async press() {
        const { name, muted } = await find();
        await obs.setInputMute(name, !muted);
        // The reading still holds the old mute state; without this the next strip or press could
        // go by it.
        readings.forget();
        return muted ? t('On') : t('Muted');
      },
      async strip() {
        // Nothing here catches what a strip throws, as `move` does for turns and presses, so a
        // closed OBS is answered with a picture of its own.
        if (!obs.isConnected()) return closed();
        const sound = await readings.special(which);
        if (!sound) return { value: missing(), tone: 'dim' };
        const shown = percentOf((await dial.level()) ?? 0, sound.muted);
        return sound.muted ? { ...shown, value: t('Muted') } : shown;
      },
    };
  }

  /** Each engine has a volume of its own; Speaker.bot keeps its volume to itself. */
  const engine = () => ttsEngineOf(store.settings);
  // From 0 to 100, and null while no turn waits to be saved.
  let wanted: number | null = null;
  function savedVolume(): number | undefined {
    const { nativeTts, ttsmonster, talkmodachi } = store.settings;
    const volumes = {
      native: nativeTts.masterVolume,
      ttsmonster: ttsmonster.volume,
      talkmodachi: talkmodachi.volume,
    };
    return { speakerbot: undefined, ...volumes }[engine()];
  }
  function saveVolume() {
    if (wanted === null) return;
    const volume = wanted;
    // Emptied before saving, so that `volume` goes back to the settings and a later call doesn't
    // save the same turn twice.
    wanted = null;
    const name = engine();
    if (name === 'native') saveSettings({ nativeTts: { masterVolume: volume } });
    else if (name !== 'speakerbot') saveSettings({ [name]: { volume } });
  }
  const rest = settle(saveVolume, REST_MS);
  const volume = () => wanted ?? savedVolume();

  const picker = createScenePicker();

  const dials: Record<DialId, Dial> = {
    'vol-mic': obsSound('mic', () => t('No mic found')),
    'vol-desktop': obsSound('desktop', () => t('No sound')),
    'vol-tts': {
      turn(ticks) {
        const before = volume();
        // Undefined stands for Speaker.bot here, whose volume can't be set from the dial.
        if (before === undefined) throw new Error(t('Use Speaker.bot'));
        // Two points a tick, counted from the unsaved value if there is one: 51 and 3 ticks make
        // 57.
        wanted = clamp(Math.round(before + ticks * 2), 0, 100);
        rest.request();
      },
      press: () => skipSpoken({ speech, t }),
      strip() {
        const now = volume();
        return now === undefined ? { value: 'Speaker.bot', tone: 'dim' } : percentOf(now / 100);
      },
    },
    scenes: {
      async turn(ticks, context) {
        requireObs();
        const scenes = await readings.scenes();
        if (scenes?.names.length) picker.turn(context, ticks, scenes.names, scenes.current);
      },
      async press(context) {
        requireObs();
        const scene = picker.picked(context);
        if (scene) await obs.setScene(scene);
        // Reached only if OBS took the scene; when `setScene` throws, the pick stays on the strip
        // for another press.
        picker.forget(context);
        readings.forget();
        return '';
      },
      async strip(context) {
        if (!obs.isConnected()) return closed();
        const { names = [], current = '' } = (await readings.scenes()) ?? {};
        const value = picker.picked(context) ?? current;
        // The bar shows the place in the list: the third of four scenes gives 0.75. The accent
        // marks the scene that is on, as opposed to one merely picked.
        return { value, percent: (names.indexOf(value) + 1) / names.length, accent: value === current };
      },
    },
  };
  // Ids come from outside as plain strings; `hasOwn` keeps inherited names such as "toString" from
  // passing for a dial.
  const find = (id: string) => (Object.hasOwn(dials, id) ? dials[id as DialId] : undefined);

  return {
    async move(id: string, context: string, { ticks, press }: { ticks: number; press: boolean }) {
      const dial = find(id);
      if (!dial) return { ok: false, text: t('Update app') };
      try {
        // Turning comes before pressing, so a message with both switches to the scene that its
        // last ticks picked.
        if (ticks !== 0) await dial.turn(ticks, context);
        return { ok: true, text: press ? await dial.press(context) : '' };
      } catch (error) {
        return { ok: false, text: t(messageOf(error)) };
      }
    },
    async strip(id: string, context: string): Promise<DeckStripSpec> {
      const dial = find(id);
      if (!dial) return { icon: 'TriangleAlert', label: t('Update app'), tone: 'warn' };
      const { icon, short } = DIALS[id as DialId];
      return { icon, label: t(short), ...(await dial.strip(context)) };
    },
    stop() {
      // The timer is dropped and the volume saved right away, or a turn from the last half second
      // would be lost.
      rest.cancel();
      saveVolume();
    },
  };
}
