/*
 * Offers colour controls two sets of colours through a context: those in use somewhere in the
 * settings, and those the streamer saved. Saving and removing go through the global settings, from
 * where the new list comes back as a new context value.
 */
import { type ReactNode, useMemo } from 'react';
import { isList, isObject } from '#shared/settings/rules.ts';
import { SwatchesContext } from '../components/controls/index.ts';
import { useAppWindow, useLive } from '../live/index.tsx';
import { derive } from '../live/slice.ts';

const MOST_SAVED = 36;
const isSame = (one: string) => (other: string) => one.toLowerCase() === other.toLowerCase();

/** Every colour that stands anywhere in the settings, once. */
function usedColours(settings: object): string[] {
  const found = new Set<string>();
  const look = (value: unknown) => {
    if (typeof value === 'string') {
      // The text must be a six-digit colour from start to end; one inside a longer text does not
      // count.
      if (/^#[0-9a-f]{6}$/i.test(value)) found.add(value);
    } else if (isList(value)) value.forEach(look);
    else if (isObject(value)) Object.values(value).forEach(look);
  };
  // Saved colours are handed over separately, so they do not count as used.
  for (const [key, value] of Object.entries(settings)) if (key !== 'customSwatches') look(value);
  return [...found];
}

/** Gives the colour controls of the window the streamer's own colours. */
export function Swatches({ children }: { children: ReactNode }) {
  const { live, updateGlobalSettings } = useAppWindow();
  const saved = useLive('settings', ({ customSwatches }) => customSwatches);

  const used = useMemo(() => derive([live.settings], usedColours), [live]);
  const swatches = useMemo(
    () => ({
      // Worked out when a control asks: otherwise every edit would draw every colour control anew.
      get recent() {
        return used.now();
      },
      saved,
      add(color: string) {
        // Eight digits, with transparency, may be saved too. "#FFAA00" is not added beside
        // "#ffaa00".
        if (!/^#([0-9a-f]{6}|[0-9a-f]{8})$/i.test(color) || saved.some(isSame(color))) return;
        // The newest stands first. With 36 saved, a new one pushes out the last.
        updateGlobalSettings({ customSwatches: [color, ...saved].slice(0, MOST_SAVED) });
      },
      remove(color: string) {
        const isIt = isSame(color);
        updateGlobalSettings({ customSwatches: saved.filter(one => !isIt(one)) });
      },
    }),
    [used, saved, updateGlobalSettings],
  );
  return <SwatchesContext value={swatches}>{children}</SwatchesContext>;
}
