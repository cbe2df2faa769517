/** Which chat lines are read aloud, per platform. Lists of words and names are texts, separated by commas. */
const rules = {
  enabled: false,
  /** It was read until one switch turned all chats off, which brings it back. */
  silenced: false,
  /** "everyone", "followers", "subscribers"; on TikTok also "fansClub" and "topGifter", on Twitch "vip". */
  audience: 'everyone',
  minLength: 2,
  maxLength: 200,
  truncateLong: false,
  skipCommands: true,
  skipLinks: true,
  stripUrls: false,
  stripEmojis: true,
  stripMentions: false,
  skipEmoteOnly: true,
  skipDuplicate: true,
  duplicateWindowSec: 60,
  userCooldownSec: 0,
  collapseRepeats: 3,
  lowercaseIfYelling: true,
  blockedWords: '',
  blockedUsers: '',
  replacements: '',
  readUsername: true,
  /** Lines that the app itself posted. */
  readAutomatedMessages: false,
};

export type ReadAloudRules = typeof rules & {
  /** Drops the emotes of every platform before reading; stored with the rules of Twitch. */
  stripTwitchEmotes?: boolean;
  /** Twitch: lines with at least this many bits are read whoever wrote them; 0 switches that off. */
  cheerSpeakBits?: number;
  /** TikTok: the session's top gifters, and everyone whose gifts reached a sum, are read whatever the audience. */
  topGifterSpeak?: boolean;
  topGifterCount?: number;
  topGifterMinCoins?: number;
  historicalGifterSpeak?: boolean;
  historicalGifterMinCoins?: number;
  /** YouTube: Super Chats of at least this many US dollars are always read; 0 switches that off. */
  superchatSpeakUsd?: number;
};

/** Other platforms are never read. */
export const tts: Record<string, ReadAloudRules> = {
  twitch: {
    ...rules,
    stripTwitchEmotes: true,
    cheerSpeakBits: 100,
    blockedUsers: 'nightbot, streamelements, streamlabs, moobot, fossabot',
  },
  tiktok: {
    ...rules,
    audience: 'followers',
    topGifterSpeak: false,
    topGifterCount: 3,
    topGifterMinCoins: 0,
    historicalGifterSpeak: false,
    historicalGifterMinCoins: 1000,
  },
  kick: { ...rules },
  youtube: {
    ...rules,
    blockedUsers: 'nightbot, streamelements, streamlabs',
    superchatSpeakUsd: 5,
  },
  instagram: { ...rules },
  rumble: { ...rules },
};
