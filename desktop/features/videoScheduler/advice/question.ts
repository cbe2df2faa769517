/*
 * Puts the computed scores and the post's details into one request for the language model.
 * questionFor writes the scores as lines of text, through lineOf, and adds the fixed task and a
 * tool whose input schema is the wanted answer. The model name is left for the caller to add. The
 * schema is built from a few small helpers when the module loads, and is the same for every
 * question.
 */
import type { ScoredSlot } from '#shared/contract/videoScheduler.ts';
import { SCHEDULER_PLATFORMS } from '#shared/contract/videoScheduler.ts';
import { WEEKDAYS } from '#shared/weekdays.ts';
import type { ModelRequest } from '../../../connectors/languageModel.ts';

export interface Content {
  title: string;
  description: string;
  tags: readonly string[];
  contentCategory: string;
  contentType: string;
  timezone: string;
}

/**
 * The caller looks for the answer under this same name, so the tool, tool_choice and that search
 * have to agree.
 */
export const TOOL = 'time_recommendations';

const TASK = `You are a video content strategist. A scoring layer has already rated every hour of the week on each platform, from the creator's real post history, the platforms' audience availability data and algorithm priors. You receive those scores.

Your tasks:
1. Pick the top 3 slots per platform from the ranked list.
2. Write specific reasons that cite the actual data, such as "Your Thursday evening posts average 1.8x your baseline" or "Instagram shows 87/100 of your followers online".
3. Name 3 alternative slots with honest trade-offs.
4. Recommend a cross-platform staggering plan.
5. Be honest about data quality: say plainly when this is a cold start with few posts.

The scoring layer did the arithmetic. You add meaning, nuance and the cross-platform plan. Answer with valid JSON only: no markdown, and no text outside the JSON.`;

/**
 * Spreading undefined adds nothing, so a field without a description has no such key in the
 * schema. The helpers below rely on the same trick.
 */
const text = (description?: string) => ({ type: 'string', ...(description && { description }) });
const number = (description?: string) => ({ type: 'number', ...(description && { description }) });
const oneOf = (...values: string[]) => ({ type: 'string', enum: values });
const list = (items: object, maxItems?: number) => ({ type: 'array', items, ...(maxItems && { maxItems }) });
/**
 * Properties are required unless named after the first argument, so a new one becomes mandatory by
 * default.
 */
const record = (properties: Record<string, object>, ...optional: string[]) => ({
  type: 'object',
  properties,
  required: Object.keys(properties).filter(name => !optional.includes(name)),
});

/**
 * The breakdown by layer is optional twice over: the slot may lack it, and each of its three texts
 * may be missing.
 */
const SLOT = record(
  {
    dayOfWeek: text(),
    time: text('HH:MM 24h'),
    score: number(),
    confidence: number('0-100'),
    dataQuality: oneOf('high', 'medium', 'low'),
    audienceActivity: oneOf('very_high', 'high', 'medium', 'low'),
    competitionLevel: oneOf('high', 'medium', 'low'),
    reasoning: text('Specific 1-2 sentences referencing actual data.'),
    layerBreakdown: record(
      { historicalPerformance: text(), audienceAvailability: text(), algorithmPrior: text() },
      ...['historicalPerformance', 'audienceAvailability', 'algorithmPrior'],
    ),
  },
  'layerBreakdown',
);
/**
 * The caller checks just that the reply is an object, so these limits and names are a demand on
 * the model, not a guarantee for whoever reads the answer.
 */
const ANSWER = record({
  platforms: list(
    record(
      {
        platform: oneOf(...SCHEDULER_PLATFORMS),
        top3: list(SLOT, 3),
        alternatives: list(
          record({
            dayOfWeek: text(),
            time: text(),
            score: number(),
            tradeoff: text('Why this is rank 4-6, not top 3. One sentence.'),
          }),
          3,
        ),
        platformInsight: text(),
        dataConfidenceSummary: text(),
        tagSuggestions: list(text(), 10),
      },
      'tagSuggestions',
    ),
  ),
  crossPlatformStrategy: text(),
  postingOrder: list(record({ platform: text(), offsetHours: number(), rationale: text() })),
  summary: text(),
  dataQualityNote: text('Honest note on reliability. Call out cold-start if < 20 posts.'),
});

/**
 * One slot as one line, in the form that the Format line in questionFor explains to the model;
 * change both together. A score that is null is written out as prior-only or N/A, so it can't be
 * mistaken for a 0. Hours get two digits, as in 09:00.
 */
function lineOf({ dayOfWeek, hour, score, confidence, dataQuality, layers }: ScoredSlot) {
  const { historical, availability, prior } = layers;
  const hist =
    historical.score === null
      ? 'hist=prior-only(posts=0)'
      : `hist=${historical.score}(posts=${historical.posts})`;
  const avail = availability.score === null ? 'avail=N/A' : `avail=${availability.score}(instagram_api)`;
  const at = `${WEEKDAYS[dayOfWeek]} ${String(hour).padStart(2, '0')}:00`;
  return `  ${at} → score=${score} conf=${confidence}% quality=${dataQuality} | ${hist} ${avail} prior=${prior}`;
}

/**
 * Long content is cut to bound the question: 200 characters of description, 10 tags and 12 slots a
 * platform. The slots are taken from the front, so they must come in sorted with the best first.
 * Empty texts are replaced by a word in brackets.
 */
export function questionFor(
  content: Content,
  scored: Record<string, ScoredSlot[]>,
): Omit<ModelRequest, 'model'> {
  const { title, description, tags, contentCategory, contentType, timezone } = content;
  const lines = [
    'CONTENT:',
    `Title: ${title || '(untitled)'}`,
    `Category: ${contentCategory} | Type: ${contentType}`,
    `Description: ${description.slice(0, 200) || '(none)'}`,
    `Tags: ${tags.slice(0, 10).join(', ') || '(none)'}`,
    `Timezone: ${timezone}`,
    '',
    'PRE-COMPUTED SLOT SCORES (top 12 per platform):',
    'Format: Day HH:00 → score=N conf=N% quality=X | hist=N(posts=N) avail=N prior=N',
    ...Object.entries(scored).flatMap(([platform, slots]) => [
      '',
      `${platform.toUpperCase()}:`,
      ...slots.slice(0, 12).map(lineOf),
    ]),
    '',
    'Select top 3 + 3 alternatives per platform. Add reasoning and cross-platform strategy. Be specific about the data.',
  ];
  // The fixed system text is marked for prompt caching, while all that varies stands in the user
  // message after it; anything variable put into TASK would spoil the reuse. tool_choice makes the
  // model answer through the tool, so the reply arrives as structured input.
  return {
    max_tokens: 4096,
    system: [{ type: 'text', text: TASK, cache_control: { type: 'ephemeral' } }],
    messages: [{ role: 'user', content: lines.join('\n') }],
    tools: [{ name: TOOL, description: 'Output structured time recommendations', input_schema: ANSWER }],
    tool_choice: { type: 'tool', name: TOOL },
  };
}
