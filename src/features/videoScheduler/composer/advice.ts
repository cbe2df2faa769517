/*
 * Turns saved advice of uncertain form into one fixed shape, so that whoever shows it need not
 * check each field. readAdvice picks the mapping by whether the older list is there, and both
 * mappings read field by field through the small helpers at the top. A missing or misplaced value
 * becomes an empty text, 0 or an empty list instead of an error.
 */
import type { BestTimeAnswer, BestTimeSlot, WeekSlot } from '#shared/contract/videoScheduler.ts';
import { isList, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';

const textIn = (value: unknown, name: string) => toText(own(value, name));
/**
 * The fallback also catches NaN, which would otherwise spread through whatever is calculated or
 * shown.
 */
const numberIn = (value: unknown, name: string) => toNumber(own(value, name)) || 0;
/**
 * Entries that come out as empty text are dropped, so a list never holds blank tags.
 */
const textsIn = (value: unknown, name: string) => itemsOf(own(value, name)).map(toText).filter(Boolean);

const weekSlot = (slot: unknown): WeekSlot => ({
  dayOfWeek: textIn(slot, 'dayOfWeek'),
  time: textIn(slot, 'time'),
});

function slotOf(slot: unknown): BestTimeSlot {
  // May be missing altogether; the three texts below then come out empty, and the breakdown object
  // still exists.
  const layers = own(slot, 'layerBreakdown');
  return {
    ...weekSlot(slot),
    score: numberIn(slot, 'score'),
    confidence: numberIn(slot, 'confidence'),
    dataQuality: textIn(slot, 'dataQuality'),
    audienceActivity: textIn(slot, 'audienceActivity'),
    competitionLevel: textIn(slot, 'competitionLevel'),
    reasoning: textIn(slot, 'reasoning'),
    layerBreakdown: {
      historicalPerformance: textIn(layers, 'historicalPerformance'),
      audienceAvailability: textIn(layers, 'audienceAvailability'),
      algorithmPrior: textIn(layers, 'algorithmPrior'),
    },
  };
}

/**
 * The older mapping spreads this result and replaces just `top3` and `platformInsight`, so a field
 * added here reaches both forms.
 */
const platformOf = (advice: unknown) => ({
  platform: textIn(advice, 'platform'),
  top3: itemsOf(own(advice, 'top3')).map(slotOf),
  alternatives: itemsOf(own(advice, 'alternatives')).map(slot => ({
    ...weekSlot(slot),
    score: numberIn(slot, 'score'),
    tradeoff: textIn(slot, 'tradeoff'),
  })),
  platformInsight: textIn(advice, 'platformInsight'),
  dataConfidenceSummary: textIn(advice, 'dataConfidenceSummary'),
  // Shown with a "#", which some write along.
  tagSuggestions: textsIn(advice, 'tagSuggestions').map(tag => tag.replace(/^#+/, '')),
});

/** An older form of the advice had other names. */
const olderPlatformOf = (advice: unknown) => ({
  ...platformOf(advice),
  top3: itemsOf(own(advice, 'recommendedSlots'))
    .slice(0, 3)
    .map(slotOf)
    .map(slot => ({ ...slot, confidence: slot.score, dataQuality: 'low' })),
  platformInsight: textIn(advice, 'platformInsights'),
});

/** What a language model wrote, which may lack anything and have anything in its place. */
export function readAdvice(saved: BestTimeAnswer | null) {
  if (!saved) return null;
  // Any list here selects the older form, even an empty one, and `platforms` is then ignored.
  const older = own(saved, 'recommendations');
  return {
    platforms: isList(older) ? older.map(olderPlatformOf) : itemsOf(saved.platforms).map(platformOf),
    crossPlatformStrategy: textIn(saved, 'crossPlatformStrategy'),
    postingOrder: itemsOf(saved.postingOrder).map(step => ({
      platform: textIn(step, 'platform'),
      offsetHours: numberIn(step, 'offsetHours'),
      rationale: textIn(step, 'rationale'),
    })),
    summary: textIn(saved, 'summary'),
    dataQualityNote: textIn(saved, 'dataQualityNote'),
  };
}
/**
 * Derived from the reader, so the type follows whatever shape it returns.
 */
export type Advice = NonNullable<ReturnType<typeof readAdvice>>;
