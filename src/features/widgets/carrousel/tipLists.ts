import type { CarrouselOverlay, TipRule } from '#shared/settings/carrousel.ts';
import { ALWAYS, ruleForTip } from './tips.ts';

const LISTS = ['tips', 'tipImages', 'tipConditions', 'tipConditionArgs', 'tipRules'] as const;

/** What is known of the tips, each in a list of its own. All are kept as long as there are tips. */
export type TipLists = Pick<CarrouselOverlay, (typeof LISTS)[number]>;

export function tipLists(config: CarrouselOverlay): TipLists {
  const each = <Value>(read: (index: number) => Value) => config.tips.map((_, index) => read(index));
  return {
    tips: config.tips,
    tipImages: each(index => config.tipImages[index] ?? ''),
    tipConditions: each(index => config.tipConditions[index] || 'always'),
    tipConditionArgs: each(index => config.tipConditionArgs[index] ?? ''),
    // A tip that still has the condition of an older version keeps it.
    tipRules: each(index => ruleForTip(config, index)),
  };
}

const inAll = (lists: TipLists, change: <Value>(list: readonly Value[]) => Value[]) =>
  Object.fromEntries(LISTS.map(name => [name, change<unknown>(lists[name])])) as unknown as TipLists;

export const withoutTip = (lists: TipLists, index: number) =>
  inAll(lists, list => list.filter((_, at) => at !== index));

/** Changes places with the next one. */
export const swapTips = (lists: TipLists, index: number) =>
  inAll(lists, list => {
    const next = [...list];
    next.splice(index, 2, ...next.slice(index, index + 2).reverse());
    return next;
  });

export const withTip = (lists: TipLists): TipLists => ({
  tips: [...lists.tips, ''],
  tipImages: [...lists.tipImages, ''],
  tipConditions: [...lists.tipConditions, 'always'],
  tipConditionArgs: [...lists.tipConditionArgs, ''],
  tipRules: [...lists.tipRules, ALWAYS],
});

export const changeTip = <Name extends 'tips' | 'tipImages' | 'tipRules'>(
  lists: TipLists,
  name: Name,
  index: number,
  value: Name extends 'tipRules' ? TipRule : string,
): TipLists => ({
  ...lists,
  [name]: (lists[name] as unknown[]).map((old, at) => (at === index ? value : old)),
});
