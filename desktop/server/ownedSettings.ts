import { SERVER_OWNED_PATHS } from '#shared/ownedSettings.ts';
import { isObject, type Members, own } from '#shared/settings/rules.ts';
import { maskSecrets } from '../store/index.ts';

/** The patch without the engines' own values, except those in `keep`. The patch itself stays as it was sent. */
export function stripServerOwned(patch: Members, keep: ReadonlySet<string>): Members {
  const stripped = { ...patch };
  for (const path of SERVER_OWNED_PATHS) {
    if (keep.has(path)) continue;
    const steps = path.split('.');
    const last = steps.pop()!;
    let holder: Members | undefined = stripped;
    for (const step of steps) {
      const inner = own(holder, step);
      if (holder && isObject(inner)) holder[step] = { ...inner };
      holder = isObject(inner) ? (holder?.[step] as Members) : undefined;
    }
    if (holder) delete holder[last];
  }
  return stripped;
}

/** The engines' values as pages may see them; a value whose section is missing is left out. */
export function ownedValues(settings: object): Partial<Record<(typeof SERVER_OWNED_PATHS)[number], unknown>> {
  const found = SERVER_OWNED_PATHS.flatMap(path => {
    const steps = path.split('.');
    const last = steps.pop()!;
    const holder = steps.reduce<unknown>((node, step) => own(node, step), settings);
    const value = own(holder, last);
    return value === undefined ? [] : [[path, maskSecrets({ [last]: value }, steps.at(-1))[last]]];
  });
  return Object.fromEntries(found);
}
