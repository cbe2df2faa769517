/*
 * The YouTube privacy choices with their wording, and links into YouTube Studio.
 */
import { msg, t } from '../../../i18n/index.ts';

export const PRIVACIES = ['public', 'unlisted', 'private'] as const;
export type Privacy = (typeof PRIVACIES)[number];

/**
 * The texts are only marked with `msg` here and go through `t` where they are shown, because this
 * table is built once on load. The Record type demands an entry for each privacy value.
 */
export const PRIVACY_WORDS: Record<Privacy, { label: string; word: string; text: string }> = {
  public: {
    label: msg('Public'),
    word: msg('public'),
    text: msg('Anyone can watch, and YouTube shows it to people.'),
  },
  unlisted: {
    label: msg('Unlisted'),
    word: msg('unlisted'),
    text: msg('Only people with the link can watch.'),
  },
  private: {
    label: msg('Private'),
    word: msg('private'),
    text: msg('Only you, and people you invite on YouTube, can watch.'),
  },
};

/**
 * The cast is needed because `includes` on the literal tuple accepts only its own members, not any
 * string.
 */
export const isPrivacy = (value: string): value is Privacy =>
  (PRIVACIES as readonly string[]).includes(value);

/**
 * A value outside the list is returned as it came, untranslated.
 */
export const privacyWord = (value: string) => (isPrivacy(value) ? t(PRIVACY_WORDS[value].word) : value);

export const studioPage = (id: string) =>
  id
    ? `https://studio.youtube.com/video/${encodeURIComponent(id)}/livestreaming`
    : 'https://studio.youtube.com';
