import { layered } from '#shared/settings/layers.ts';
import { isObject, isText, itemsOf, type Members, own } from '#shared/settings/rules.ts';

/**
 * The built-in list of older versions, which put joke words in place of swear words. Recognised so that a saved
 * copy gives way to today's list, while every word that the streamer added or reworded stays.
 */
const OLD_LIST = {
  id: 'furry',
  name: 'Furry',
  to: new Map([
    ['dammit', 'darnit'],
    ['hellhole', 'heckhole'],
    ['crappy', 'cruddy'],
  ]),
};
const NEW_ID = 'clean';

const records = (value: unknown): Members[] => itemsOf(value).filter(isObject);
const word = (rule: unknown) => {
  const from = own(rule, 'from');
  return isText(from) ? from.trim().toLowerCase() : '';
};

function fromOldList(preset: Members, builtInName: unknown): Members {
  if (preset.id !== OLD_LIST.id) return preset;
  return {
    ...preset,
    id: NEW_ID,
    name: !preset.name || preset.name === OLD_LIST.name ? builtInName : preset.name,
    rules: records(preset.rules).filter(
      rule => !OLD_LIST.to.has(word(rule)) || OLD_LIST.to.get(word(rule)) !== rule.to,
    ),
  };
}

/** Newly shipped words join a saved copy, but none that was taken out. A word that is there keeps its rule. */
function withShippedRules(preset: Members, builtIn: Members | undefined): Members {
  if (!builtIn) return preset;
  const rules = itemsOf(preset.rules);
  const known = new Set(['', ...rules.map(word), ...itemsOf(preset.removed)]);
  const added = records(builtIn.rules).filter(rule => !known.has(word(rule)));
  return {
    ...builtIn,
    ...preset,
    name: preset.name || builtIn.name,
    rules: [...rules, ...structuredClone(added)],
  };
}

export function loadCensor(defaults: Members, saved: unknown): Members {
  const merged = layered(defaults, saved);
  if (merged.activePresetId === OLD_LIST.id) merged.activePresetId = NEW_ID;

  const builtIns = records(structuredClone(defaults.presets)).filter(preset => preset.builtin);
  const byId = new Map(builtIns.map(preset => [preset.id, preset]));
  const presets = records(own(saved, 'presets'))
    .map(preset => fromOldList(preset, byId.get(NEW_ID)?.name))
    .map(preset => withShippedRules(preset, byId.get(preset.id)));
  const missing = builtIns.filter(({ id }) => !presets.some(preset => preset.id === id));
  return {
    ...merged,
    presets: presets.length > 0 ? [...presets, ...missing] : structuredClone(defaults.presets),
  };
}
