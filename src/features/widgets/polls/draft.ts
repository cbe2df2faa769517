import type { SavedPoll } from '#shared/settings/polls.ts';
import { clamp, toNumber } from '#shared/settings/rules.ts';

export const EMPTY_POLL: SavedPoll = { question: '', options: ['', ''] };

export const SECONDS_MIN = 15;
export const SECONDS_MAX = 1800;

/** What was really filled in. */
export const cleanDraft = ({ question, options }: SavedPoll): SavedPoll => ({
  question: question.trim(),
  options: options.map(option => option.trim()).filter(Boolean),
});

export const isSamePoll = (a: SavedPoll, b: SavedPoll) =>
  JSON.stringify(cleanDraft(a)) === JSON.stringify(cleanDraft(b));

/** A length that makes no sense is the usual one. */
export const secondsIn = (typed: string | number, usual: number) =>
  clamp(Math.round(toNumber(typed)) || usual, SECONDS_MIN, SECONDS_MAX);
