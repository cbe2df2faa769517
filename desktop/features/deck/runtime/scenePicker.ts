import { keepNewest } from '../../../lib/maps.ts';

/** A scene that was picked and not pressed is forgotten again. */
const PICKED_MS = 6000;
const MOST_DIALS = 16;

/** Which scene each dial points at, by its place on a deck. */
export function createScenePicker() {
  const picks = new Map<string, { scene: string; at: number }>();

  function picked(context: string) {
    const pick = picks.get(context);
    return pick && performance.now() - pick.at < PICKED_MS ? pick.scene : undefined;
  }
  return {
    picked,
    turn(context: string, ticks: number, scenes: readonly string[], current: string) {
      const from = scenes.indexOf(picked(context) ?? current);
      // The last one is followed by the first.
      const at =
        (((from + (Math.round(ticks) || Math.sign(ticks))) % scenes.length) + scenes.length) % scenes.length;
      picks.delete(context);
      picks.set(context, { scene: scenes[at]!, at: performance.now() });
      keepNewest(picks, MOST_DIALS);
    },
    forget: (context: string) => void picks.delete(context),
  };
}
