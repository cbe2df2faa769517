import type { MusicEventVars } from '#shared/contract/music.ts';
import { cut } from '#shared/settings/rules.ts';

/** The values of an event as "name=value", each no longer than there is room for. */
export const detailsOf = (vars: MusicEventVars, longest: number) =>
  Object.entries(vars).map(([name, value]) => `${name}=${cut(String(value), longest)}`);
