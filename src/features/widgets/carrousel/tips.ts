import { conditionKey } from '#shared/conditions.ts';
import type { AppState } from '#shared/contract/hub.ts';
import { localClock, localDay } from '#shared/localTime.ts';
import { type CarrouselOverlay, carrouselOverlay, type TipRule } from '#shared/settings/carrousel.ts';
import { isObject, own, toText } from '#shared/settings/rules.ts';

type Flags = AppState['flags'];

export const ALWAYS: TipRule = { op: 'and', terms: [{ type: 'always', arg: '' }], enabled: true };

/** When a tip shows. Older versions saved one condition for each tip. */
export function ruleForTip(
  { tipRules, tipConditions, tipConditionArgs }: CarrouselOverlay,
  index: number,
): TipRule {
  const rule = tipRules[index];
  if (rule?.terms) return rule;
  const type = tipConditions[index] || 'always';
  return { op: 'and', terms: [{ type, arg: tipConditionArgs[index] ?? '' }], enabled: true };
}

function tipRuleVisible(rule: TipRule | null | undefined, flags: Flags): boolean {
  if (rule?.enabled === false) return false;
  if (!rule?.terms?.length) return true;
  const holds = ({ type, arg }: TipRule['terms'][number]) => flags[conditionKey(type, arg)] === true;
  return rule.op === 'or' ? rule.terms.some(holds) : rule.terms.every(holds);
}

/** What the page's own clock fills in. */
export const clockWords = (now: Date, weekday: string) => ({
  date: localDay(now),
  time: localClock(now),
  day: weekday,
  timestamp: Math.floor(now.getTime() / 1000),
});

const WORDS = /\{\s*([a-z_][\w.-]*)\s*\}/gi;
const wordOf = (name: string, values: object) => name.split('.').reduce<unknown>(own, values);

/** Puts values in the place of their names in brackets. What has none stays as it was typed. */
export const fillTip = (text: string, values: object) =>
  text.replace(WORDS, (typed, name: string) => {
    const value = wordOf(name, values);
    return isObject(value) ? typed : toText(value) || typed;
  });

/** It names what is empty just now, such as the song while none plays: nobody should read "{nowPlaying.track}". */
const isWaiting = (text: string, values: object) =>
  [...text.matchAll(WORDS)].some(([, name = '']) => {
    const value = wordOf(name, values);
    return Object.hasOwn(values, name.split('.', 1)[0]!) && !isObject(value) && toText(value) === '';
  });

export interface Tip {
  text: string;
  image: string;
}

const DEFAULT_TIPS: readonly string[] = carrouselOverlay.defaults.tips;

/** The tips that the app brings along are read in the viewers' language until somebody changes them. */
export const tipWords = (text: string, t: (text: string) => string) =>
  DEFAULT_TIPS.includes(text) ? t(text) : text;

/** The tips with something to show, in their order. `flags` null asks for all of them. */
export function shownTips(
  config: CarrouselOverlay,
  flags: Flags | null,
  values: object,
  t: (text: string) => string,
): Tip[] {
  return config.tips
    .map((text, index) => ({
      text: fillTip(tipWords(text, t), values),
      image: config.tipImages[index] ?? '',
      isShown:
        flags === null || (tipRuleVisible(ruleForTip(config, index), flags) && !isWaiting(text, values)),
    }))
    .filter(({ text, image, isShown }) => isShown && (text.trim() || image))
    .map(({ text, image }) => ({ text, image }));
}
