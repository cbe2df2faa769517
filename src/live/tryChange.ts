import type { Slice } from './slice.ts';

/**
 * Shows a change at once, and takes it back where it couldn't be saved. `save` answers what the server made of it, or
 * nothing. What has changed meanwhile stays as it is.
 */
export async function tryChange<Value extends object>(
  { now, set }: Pick<Slice<Value>, 'now' | 'set'>,
  patch: Partial<Value>,
  save: () => Promise<Partial<Value> | null | undefined>,
): Promise<boolean> {
  const before = now();
  set({ ...before, ...patch });
  const saved = await save();
  const current = now();
  const settled = { ...current };
  for (const name of Object.keys(patch) as (keyof Value)[]) {
    if (current[name] === patch[name]) settled[name] = (saved ?? before)[name]!;
  }
  set(settled);
  return Boolean(saved);
}
