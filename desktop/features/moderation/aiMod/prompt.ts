/*
 * Builds the words that ask a language model to judge chat. The system prompt is assembled from
 * the settings: the strictness picks one paragraph, the chosen categories become a list, and the
 * channel's own instructions follow if there are any. The two smaller builders wrap either one
 * message or a numbered batch. Prompt and answer schema draw their category names from the same
 * table, so a new category reaches both. Nothing here calls the model or keeps state.
 */
import type { AutoModSettings } from '../../../platforms/botRules/index.ts';

export type AiSettings = AutoModSettings['ai'];

/** In the order in which the model reads them. */
const CATEGORIES = {
  rageBait:
    'provocation meant to make chat angry: inflammatory hot takes that derail the chat, concern-trolling',
  harassment: 'insults aimed at a person, bullying, dogpiling, repeated unwanted hostility',
  hate: 'slurs or demeaning content against protected groups (race, ethnicity, religion, gender, sexual orientation, disability)',
  sexual: 'explicit sexual descriptions, solicitation, unwanted sexual remarks',
  threats: 'threats of harm, calls to violence, graphic violence',
  spam: 'repeated advertising, phishing and scam links, follow-bot offers',
  selfHarm: 'encouraging self-harm or suicide',
} satisfies Record<keyof AiSettings['categories'], string>;
type Category = keyof typeof CATEGORIES;
/**
 * String keys come out in the order in which they are written, and that order carries over into
 * the schema's enum and the prompt.
 */
const ALL = Object.keys(CATEGORIES) as Category[];
/**
 * Used when all categories are switched off, so that the list in the prompt is never empty.
 */
const WORST: readonly Category[] = ['harassment', 'hate', 'threats'];

/**
 * Keyed by the setting's own type: a new level doesn't compile until it has its paragraph here.
 */
const STRICTNESS: Record<AiSettings['strictness'], string> = {
  lenient:
    'Flag only the most obvious, unambiguous violations. Never flag jokes, sarcasm, banter, teasing, venting or strong opinions. A false positive is worse than a miss.',
  moderate:
    'Flag clear violations. Tolerate friendly banter, playful insults between regulars, sarcasm, gaming trash talk and casual profanity that targets no protected group. What could be a joke is one.',
  strict:
    'Flag genuine violations, but still tell hostility from obvious humour: flag only what is harmful in intent.',
};

/** The verdict that the model is held to, where it can be. */
export const OUTPUT_SCHEMA = {
  type: 'object',
  properties: {
    violation: { type: 'boolean' },
    category: { type: 'string', enum: ['none', ...ALL] },
    reason: { type: 'string' },
  },
  required: ['violation', 'category', 'reason'],
  additionalProperties: false,
};

/** The same for every line under the same settings, so that the service can keep it ready. */
export function buildSystemPrompt({ strictness, categories, customInstructions }: AiSettings) {
  // Filtering ALL keeps the table's order, however the settings are stored: with spam and hate
  // switched on, the list reads hate, then spam.
  const chosen = ALL.filter(category => categories[category]);
  return [
    'You are a live-stream chat moderator. You judge a single chat message and answer in JSON.',
    '',
    STRICTNESS[strictness],
    '',
    'Categories to check:',
    ...(chosen.length > 0 ? chosen : WORST).map(category => `- ${category}: ${CATEGORIES[category]}`),
    '',
    'Never a violation: jokes, sarcasm, irony, hyperbole, gaming trash talk, friendly teasing between regulars, venting, strong opinions, casual profanity aimed at nobody, memes, copypasta, emotes, and anything that could be harmless.',
    '',
    ...(customInstructions ? [`Channel rules override: ${customInstructions}`] : []),
    '',
    'Answer {"violation": false} for everything that is not a clear, unambiguous violation. Answer {"violation": true, "category": "...", "reason": "..."} only when you are fully confident that the message is harmful.',
  ].join('\n');
}

/**
 * Unlike in a batch, the text goes in whole, neither trimmed nor cut.
 */
export const oneLine = (text: string) => `Chat message to evaluate:\n\n${text}`;

/**
 * Each text is trimmed first and then cut to 400 characters, so blanks in front use up none of
 * them. Numbers start at 1: a second text " hi " becomes "2. [2] hi".
 */
export const manyLines = (texts: readonly string[]) =>
  [
    'Evaluate each chat message and return a JSON array.',
    '',
    ...texts.map((text, index) => `${index + 1}. [${index + 1}] ${text.trim().slice(0, 400)}`),
    '',
    'Return a JSON array with one entry per message, in the same order, such as [{"violation": false}, {"violation": true, "category": "harassment", "reason": "..."}].',
  ].join('\n');
