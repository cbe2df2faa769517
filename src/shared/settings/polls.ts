/*
 * Cleans the streamer's saved polls and declares the poll settings with their defaults. The
 * section hands whatever came in as `saved` to the list rule, which tries each entry by itself: an
 * entry that can't be voted on is dropped, while a value that is no list is refused as a whole.
 */
import { cut, isList, isObject, isText, list, strict } from './rules.ts';
import { section } from './schema.ts';

export interface SavedPoll {
  question: string;
  options: string[];
}

export const SAVED_POLLS_MAX = 20;

const line = (value: unknown, max: number) => (isText(value) ? cut(value.trim(), max) : '');

function savedPoll(value: unknown): SavedPoll | undefined {
  if (!isObject(value) || !isList(value.options)) return undefined;
  // Blank options go before the cut to 10, so they take no places.
  const options = value.options
    .map(option => line(option, 100))
    .filter(Boolean)
    .slice(0, 10);
  return options.length < 2 ? undefined : { question: line(value.question, 200), options };
}

/**
 * Refused entries are dropped before the cut: 25 sent with 6 unusable leave 19.
 */
export const sanitizeSavedPolls = (value: unknown): SavedPoll[] | undefined =>
  list(Number.POSITIVE_INFINITY, savedPoll)(value)?.slice(0, SAVED_POLLS_MAX);

export const polls = section({
  /** How chat votes: by the option's "number", by "command" (!vote 2), or "both". */
  voteMode: 'both',
  allowVoteChange: true,
  defaultDurationSec: 60,
  saved: strict(sanitizeSavedPolls, []),
  overlay: {
    width: 420,
    bgColor: '#0b0b10dd',
    fillColor: '#8b5cf6',
    textColor: '#ffffff',
    fontSize: 15,
    fontFamily: 'Nunito',
    borderRadius: 12,
    showVoteCounts: true,
    highlightLeader: false,
  },
});
