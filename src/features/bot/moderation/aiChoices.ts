/*
 * Holds the choices for AI moderation: the model, how strict it is, and what it looks for. Each
 * entry pairs a value with a label and a hint, and as const keeps the values as literals, so a
 * type derived from a list accepts only what it holds.
 */
import { msg } from '#shared/msg.ts';

/**
 * Runs from the cheapest to the most expensive, as the hints say.
 */
export const MODELS = [
  { value: 'claude-haiku-4-5', label: msg('Claude Haiku 4.5'), hint: msg('Fast and cheap.') },
  { value: 'claude-sonnet-4-6', label: msg('Claude Sonnet 4.6'), hint: msg('Understands more, costs more.') },
  {
    value: 'claude-opus-4-8',
    label: msg('Claude Opus 4.8'),
    hint: msg('The most thorough, and the most expensive.'),
  },
] as const;

/**
 * Runs from the fewest flags to the most.
 */
export const STRICTNESS = [
  { value: 'lenient', label: msg('Lenient'), hint: msg('Flags only what is clearly over the line.') },
  {
    value: 'moderate',
    label: msg('Moderate'),
    hint: msg('Lets teasing between friends pass, and flags what is meant to hurt.'),
  },
  { value: 'strict', label: msg('Strict'), hint: msg('Flags borderline messages too.') },
] as const;

/**
 * The values are separate from the labels, so wording can change without touching them.
 */
export const CATEGORIES = [
  { value: 'rageBait', label: msg('Rage bait'), hint: msg('Provokes you or others on purpose.') },
  { value: 'harassment', label: msg('Harassment'), hint: msg('Insults or hounds someone.') },
  { value: 'hate', label: msg('Hate speech'), hint: msg('Attacks people for who they are.') },
  { value: 'sexual', label: msg('Sexual content'), hint: msg('Sexual remarks and advances.') },
  {
    value: 'threats',
    label: msg('Threats / violence'),
    hint: msg('Threatens someone or calls for violence.'),
  },
  { value: 'selfHarm', label: msg('Self-harm'), hint: msg('Urges someone to hurt themselves.') },
  { value: 'spam', label: msg('Spam / scams'), hint: msg('Advertising, follower sales and scams.') },
] as const;
