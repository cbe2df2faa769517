/*
 * Holds the patterns and sentences by which raw errors are recognised and reworded. `plainError`
 * first uses `TECHNICAL` and `BARE` to decide whether a text is a developer's message, and
 * `PLATFORMS` and `TWITCH_WORDS` to name the service. It then takes the first rule that fits,
 * after the speech and chat rules, and adds the rule's advice for the current site. Technical text
 * that no rule fits still gets a general sentence, so a pattern added to `TECHNICAL` alone already
 * changes what users read.
 */
import { msg } from '../msg.ts';

/** The first key found in an error's text or route names the service that it is about. */
export const PLATFORMS: readonly (readonly [key: string, name: string])[] = [
  ['twitch', 'Twitch'],
  ['youtube', 'YouTube'],
  ['kick', 'Kick'],
  ['tiktok', 'TikTok'],
  ['spotify', 'Spotify'],
  ['discord', 'Discord'],
  ['facebook', 'Facebook'],
  ['instagram', 'Instagram'],
  ['rumble', 'Rumble'],
  ['trovo', 'Trovo'],
  ['streamlabs', 'Streamlabs'],
  ['streamelements', 'StreamElements'],
  ['elevenlabs', 'ElevenLabs'],
  ['vrchat', 'VRChat'],
  ['kofi', 'Ko-fi'],
  ['ko-fi', 'Ko-fi'],
  ['patreon', 'Patreon'],
  ['anthropic', 'Claude'],
  ['openai', 'OpenAI'],
  ['google', 'Google'],
];

/** Words of Twitch's API that don't name Twitch. */
export const TWITCH_WORDS = /\bhelix\b|eventsub|channel:|moderator:|user:read|user:write|bits:read/;

/**
 * Bare alternatives without a group of their own: `TECHNICAL` wraps them in one and ends it with
 * `\b`. A code listed here only makes a text count as technical. ECONNABORTED, for example, fits
 * `ECONN[A-Z]+` but none of `RULES`, so they give it no sentence of its own.
 */
const SYSTEM_CODES =
  'ECONN[A-Z]+|ENOTFOUND|ETIMEDOUT|EAI_AGAIN|EADDRINUSE|EACCES|EPERM|ENOENT|ENOSPC|EPIPE|EBUSY|EHOSTUNREACH|ENETUNREACH';

/** A developer's message. Case counts: "undefined" in prose is rare, "Status 404" is a heading. */
export const TECHNICAL = new RegExp(
  [
    String.raw`\b(?:HTTP ?\d{3}|status(?:code)?:? ?\d{3}|[45]\d\d (?:bad request|not found|forbidden|unauthori[sz]ed)`,
    '(?:Type|Reference|Syntax|Range)Error|Cannot read propert|is not a function|is not defined|undefined',
    String.raw`exit code \d|errno|(?:${SYSTEM_CODES})\b|UND_ERR_[A-Z_]+)`,
    String.raw`\[object `,
    String.raw`\bat \S+ \(.+?:\d+:\d+\)`,
    String.raw`\{"[a-z_]+":`,
  ].join('|'),
);

/** A status phrase or a library's word that is the whole message. */
export const BARE =
  /^(?:bad request|unauthori[sz]ed|forbidden|conflict|gone|unprocessable entity|too many requests|internal server error|bad gateway|service unavailable|gateway timeout|network error|token expired|failed to fetch|fetch failed)\.?$/i;

/**
 * Also the keys of `ADVICE`, so a new site needs its own wording for every advice.
 */
export type Site = 'app' | 'web';
/**
 * No rule below uses "report": `plainError` adds it itself when a technical text fits no rule.
 */
export type Advice = 'reconnect' | 'account' | 'report';

/**
 * A `say` without a `sayOf` is used whether or not the platform is known, so it has to read well
 * in both cases. Either may contain {platform} and {site}.
 */
export interface Wording {
  say: string;
  /** Instead of `say`, once the platform is known. */
  sayOf?: string;
}

/** What follows a sentence, in the words of the place where it is read. */
export const ADVICE: Record<Site, Record<Advice, Wording>> = {
  app: {
    reconnect: {
      say: msg('Click Platforms at the top and reconnect that account.'),
      sayOf: msg('Click Platforms at the top, then Reconnect next to {platform}.'),
    },
    account: { say: msg("Check you're logged in with the right account under Platforms at the top.") },
    report: { say: msg('If it keeps happening, use Report a bug in the menu.') },
  },
  web: {
    reconnect: {
      say: msg('Open Platforms in the dashboard menu and connect that account again.'),
      sayOf: msg('Open Platforms in the dashboard menu and connect {platform} again.'),
    },
    account: { say: msg("Check you're signed in with the right account on the Platforms page.") },
    report: { say: msg('If it keeps happening, use the Contact page.') },
  },
};

/**
 * `site` and `path` are conditions that must hold where they are given. After that, either
 * `status` or `text` is enough. A rule with a `status` can therefore win on the number alone,
 * whatever the text says.
 */
export interface Rule extends Wording {
  /**
   * Leave out the `g` and `y` flags: these expressions are shared between calls, and `test` would
   * then remember its position and miss matches.
   */
  text: RegExp;
  /** Only for what this request brought. */
  path?: RegExp;
  /**
   * Gets 0 when no status is known, and also when the text isn't technical, so that "That name is
   * taken" with a 409 stays. It must return false for 0, or the rule would fit every text that
   * reaches it.
   */
  status?: (status: number) => boolean;
  advice?: Advice;
  /**
   * Left out, the rule holds on both. A rule for one site must stand before a general one that
   * fits the same text, as with "Failed to fetch".
   */
  site?: Site;
}

/** A virus scanner or a company's filter has signed the website anew, or the clock is wrong. */
export const INSECURE =
  /certificate|self.signed|unable to verify|\bUNABLE_TO_|CERT_|_CERT\b|\b(?:HOSTNAME_MISMATCH|INVALID_CA|INVALID_PURPOSE)\b/i;

/**
 * "Not Found" with a 404 shows why the number matters: the text of the 404 rule needs the digits,
 * so only `is(404)` catches it.
 */
const is = (wanted: number) => (status: number) => status === wanted;

/** In this order: a missing permission wins over "permission denied", this PC over the internet. */
export const RULES: readonly Rule[] = [
  // Only the link to Spotify says it so, before anybody has signed in.
  { text: /^Not authorized$/, say: msg('Connect Spotify in Music → Setup first.') },
  {
    text: /\bNo active device found\b/,
    say: msg("Spotify isn't playing on any device. Open it and play any song, then try again."),
  },
  {
    text: /partner or affiliate status|broadcaster (?:must|needs to) (?:have|be)[^.]*(?:partner|affiliate)|must be (?:a )?(?:partner|affiliate)\b/i,
    say: msg("Channel points need Twitch Affiliate or Partner, and your channel doesn't have it yet."),
  },
  {
    text: /CREATE_CUSTOM_REWARD_DUPLICATE_REWARD|duplicate reward|reward with (?:the|that) (?:same )?(?:title|name) already/i,
    say: msg('You already have a Twitch reward with that name. Pick a different name.'),
  },
  {
    text: /CREATE_CUSTOM_REWARD_TOO_MANY_REWARDS/i,
    say: msg('Your channel has 50 rewards, the most that Twitch allows. Delete one, then try again.'),
  },
  {
    text: /can only be (?:modified|updated|deleted) by the (?:app|client)|client id .+ does not match|not created by this client/i,
    say: msg(
      'Twitch only lets the app that made this reward change it. Change it on Twitch, or make a new reward in Sendaro.',
    ),
  },
  {
    text: /\bmissing (?:required )?scopes?\b|insufficient (?:scope|permission)|requires? (?:the )?[a-z]+:[a-z_:]+ scope|missing [a-z]+:[a-z_:]+ scope/i,
    say: msg('That account needs one more permission for this.'),
    sayOf: msg('{platform} needs one more permission for this.'),
    advice: 'reconnect',
  },
  {
    status: is(401),
    text: /invalid (?:oauth|access) token|access token (?:is )?(?:invalid|expired|revoked)|^token (?:is )?(?:invalid|expired|revoked)\.?$|invalid_grant|invalid_token|\bunauthori[sz]ed\b|not authenticated|login authentication failed|\blogin_required\b/i,
    say: msg('That account was logged out.'),
    sayOf: msg('{platform} logged Sendaro out.'),
    advice: 'reconnect',
  },
  {
    status: is(429),
    text: /(?:HTTP|status|code):? ?429\b|too many requests|rate.?limit exceeded|you are being rate.?limited/i,
    say: msg('Too many tries at once. Wait a minute, then try again.'),
    sayOf: msg('{platform} says to slow down. Wait a minute, then try again.'),
  },
  {
    text: /\bENOSPC\b|no space left/i,
    say: msg('Your PC is out of disk space. Free some up, then try again.'),
  },
  {
    text: /\bEADDRINUSE\b|address already in use/i,
    say: msg('Another program on this PC is in the way. Close other streaming apps, then try again.'),
  },
  {
    text: /\b(?:EACCES|EPERM|EBUSY)\b|permission denied|operation not permitted|resource busy/i,
    say: msg(
      'Windows blocked Sendaro from using a file. Close any program that has it open, then try again.',
    ),
  },
  {
    text: /\bENOENT\b|no such file or directory/i,
    say: msg(
      "Sendaro couldn't find a file it needs. If this keeps happening, reinstall Sendaro from {site}.",
    ),
  },
  {
    text: /\b(?:ETIMEDOUT|ESOCKETTIMEDOUT|ETIME|UND_ERR_CONNECT_TIMEOUT|UND_ERR_HEADERS_TIMEOUT)\b|AbortError|operation was aborted|request\s(?:timed out|aborted)|timed out after \d|timeout of \d+ ?ms/i,
    say: msg('That took too long to answer. Try again in a moment.'),
    sayOf: msg('{platform} took too long to answer. Try again in a moment.'),
  },
  {
    // In a window of the app these mean that the app itself doesn't answer, not the internet.
    site: 'app',
    text: /^(?:TypeError: )?(?:failed to fetch|networkerror when attempting to fetch resource\.?|load failed)$/i,
    say: msg("Couldn't reach Sendaro. Check that it's still running, then try again."),
  },
  {
    text: /\bECONNREFUSED\b.*(?:127\.0\.0\.1|localhost|::1)/is,
    say: msg("A program on this PC isn't answering. Check that it's open, then try again."),
  },
  {
    text: INSECURE,
    say: msg(
      "Couldn't connect securely. Check this PC's date and time. If they're right, allow Sendaro in your antivirus or network filter.",
    ),
    sayOf: msg(
      "Couldn't connect to {platform} securely. Check this PC's date and time. If they're right, allow Sendaro in your antivirus or network filter.",
    ),
  },
  {
    text: /\b(?:ECONNREFUSED|ECONNRESET|ENOTFOUND|EAI_AGAIN|ENETUNREACH|EHOSTUNREACH|EPIPE|UND_ERR_SOCKET|ERR_(?:INTERNET|NAME|CONNECTION|ADDRESS|NETWORK)_[A-Z_]+)\b|fetch failed|failed to fetch|socket hang up|getaddrinfo|^network ?error\.?$/i,
    say: msg("Couldn't connect. Check your internet, then try again."),
    sayOf: msg("Couldn't reach {platform}. Check your internet, then try again."),
  },
  {
    // Fits 500 to 599 by number alone, so it has to stay below the rules for more exact causes. A
    // 500 whose text says EADDRINUSE is answered by the rule about another program on this PC;
    // with this entry above it, the other end would be blamed. The entries below lose to it in the
    // same way: a "SyntaxError: Unexpected token" that came with a 502 is reported as a problem at
    // the other end, not as an unreadable answer.
    status: status => status >= 500 && status <= 599,
    text: /(?:HTTP|status|code):? ?5\d\d\b|internal server error|bad gateway|service unavailable|gateway time-?out/i,
    say: msg('Something on the other end is having problems right now. Try again in a few minutes.'),
    sayOf: msg('{platform} is having problems right now. Try again in a few minutes.'),
  },
  {
    text: /unexpected token|is not valid json|unexpected end of json|json\.parse|invalid json/i,
    say: msg("Got an answer Sendaro couldn't read. Try again in a moment."),
    sayOf: msg("{platform} sent an answer Sendaro couldn't read. Try again in a moment."),
  },
  {
    status: is(403),
    text: /(?:HTTP|status|code):? ?403\b|^403\b|^forbidden\.?$/i,
    say: msg("That wasn't allowed."),
    sayOf: msg("{platform} didn't allow this."),
    advice: 'account',
  },
  {
    status: is(404),
    text: /(?:HTTP|status|code):? ?404\b|^404\b/i,
    say: msg("Couldn't find that. It may have been deleted."),
    sayOf: msg("{platform} couldn't find that. It may have been deleted."),
  },
];
