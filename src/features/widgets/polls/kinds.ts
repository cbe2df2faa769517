/*
 * Holds the texts and limits that set the three forms apart, so PollForm needs few checks of its
 * own. Texts are only marked with msg here and go through t when shown; letters and most cap the
 * length of each text and the number of options.
 */
import { msg } from '#shared/msg.ts';

/** The three ways to ask viewers, as their forms word them. */
export const KINDS = {
  chat: {
    start: msg('Start chat poll'),
    length: msg('Runs for'),
    letters: { question: 200, option: 80 },
    most: 8,
    option: msg('Option {n}'),
    add: msg('Option'),
    remove: msg('Remove option'),
    tooFew: msg('Add at least 2 options.'),
  },
  twitch: {
    start: msg('Start Twitch poll'),
    length: msg('Runs for'),
    letters: { question: 60, option: 25 },
    most: 5,
    option: msg('Option {n}'),
    add: msg('Option'),
    remove: msg('Remove option'),
    tooFew: msg('Add at least 2 options.'),
  },
  prediction: {
    start: msg('Start prediction'),
    length: msg('Entry window'),
    letters: { question: 45, option: 25 },
    most: 10,
    option: msg('Outcome {n}'),
    add: msg('Outcome'),
    remove: msg('Remove outcome'),
    tooFew: msg('Add at least 2 outcomes.'),
  },
} as const;
/**
 * Taken from the keys, so a new entry above extends it by itself.
 */
export type Kind = keyof typeof KINDS;
