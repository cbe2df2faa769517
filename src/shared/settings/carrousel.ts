/** The tips carrousel: one short tip at a time, each with a rule for when it shows. */
import { msg } from '../msg.ts';
import { asText, group, isList, type Kept, list, notFalse, oneOf, record, strict } from './rules.ts';
import { ARRAY_MAX_LEN, coerceScalar, section } from './schema.ts';

const tipRule = record({
  op: oneOf(['and', 'or']),
  // A term that isn't an object is always true, so that its neighbours still count.
  terms: list(20, group({ type: asText(64, 'always'), arg: asText(500) })),
  /** False hides the tip without deleting it. */
  enabled: notFalse,
});
export type TipRule = Kept<typeof tipRule>;

/** Rule by rule for `tips`. What isn't a rule leaves an empty slot, since positions matter. */
export const sanitizeTipRules = (value: unknown): (TipRule | null)[] | undefined =>
  isList(value) ? value.slice(0, 200).map(item => tipRule(item) ?? null) : undefined;

export const carrouselOverlay = section({
  tips: [
    msg('Thanks for watching!'),
    msg("Follow so you don't miss the next stream"),
    msg('Say hi in chat'),
  ] as string[],
  /** Picture by picture for `tips`: one that is refused leaves its place empty. */
  tipImages: list(ARRAY_MAX_LEN, image => String(coerceScalar(image, 'string') ?? ''), ['', '', '']),
  /** One condition and its argument per tip: the form that older versions saved. */
  tipConditions: ['always', 'always', 'always'],
  tipConditionArgs: ['', '', ''],
  tipRules: strict(sanitizeTipRules, []),
  imageSize: 0,
  imageGap: 10,
  switchMs: 6000,
  alignment: 'left',
  edgeX: 32,
  edgeY: 32,
  vertical: 'bottom',
  fontFamily: 'Nunito',
  fontWeight: 800,
  fontSize: 28,
  bgColor: '#ffffff',
  bgOpacity: 1,
  textColor: '#0b1020',
  paddingX: 28,
  paddingY: 14,
  borderRadius: 999,
  shadow: true,
  shadowStrength: 10,
  animation: 'slide',
  enterMs: 420,
  exitMs: 320,
  widthTweenMs: 420,
  maxWidth: 900,
});
export type CarrouselOverlay = Kept<typeof carrouselOverlay>;
