import { hide, OWN_FOLDER, type Rules, userFolders } from '../lib/userFolders.ts';

const HIDDEN = '[hidden]';

// A new kind of key goes into one of the next two, and is hidden from everything that leaves.

/** What stands behind such a name is a secret. */
const NAMES = 'token|key|secret|password|passwd|passphrase|streamid';
/** Known by their looks alone. */
const KEYS: Rules = [
  // Twitch's chat takes a sign-in as "oauth:…", which is too short to count as a long run.
  [/\b(?:(?:live|sk|rk|pk|key|tok|oauth|rtmp)_|oauth:)[\w-]{8,}/gi, HIDDEN],
  // A JSON Web Token begins with "{"" in Base64.
  [/\beyJ[\w-]+\.[\w-]+(?:\.[\w-]+)?/g, HIDDEN],
  // A name and password in front of the host.
  [/(:\/\/)[^\s"'/@:]+:[^\s"'/@]+(?=@)/g, `$1${HIDDEN}`],
];

const BETWEEN = String.raw`["'\s:=\\]`;
const SPOKEN = `${NAMES}|bearer|authorization|streamkey|stream_key`;

const inLogs = (user: string): Rules => [
  ...KEYS,
  ...userFolders(user),
  // "access_token=" and "apiKey:" count as "token" and "key" do; in "Authorization: Bearer …" the secret comes last.
  [
    new RegExp(
      String.raw`(\b(?:(?:${SPOKEN})${BETWEEN}+|\w*(?:${SPOKEN})["'\s\\]*[:=]${BETWEEN}*)(?:(?:bearer|basic|digest|oauth|bot|token)\s+)?)[^\s"',}]{6,}`,
      'gi',
    ),
    `$1${HIDDEN}`,
  ],
  [/(\brtmps?:\/\/[^\s"'/]*\/(?:[^\s"']*\/)?)[^\s"'/]+/gi, `$1${HIDDEN}`],
  [/\b[\w-]{32,}\b/g, HIDDEN],
];

/** Whoever reports cuts far shorter; this only bounds the work. */
const MAX_READ = 20_000;

/** A whole word that names a secret, with its "=" or ":". The word is taken in one piece, which keeps long ones cheap. */
const NAMED = String.raw`(?<![\w-])(?=[\w-]*(?:auth|(?:${NAMES}|pwd|sig|signature|cookie|credential)s?(?![\w-])))(?=([\w-]+))\2\s*(?:\\*["']\s*)?[=:]\s*\\*["']?`;

/** In this order: what a later rule would tear apart is hidden first. */
const inReports = (user: string): Rules => [
  ...KEYS,
  [/\bBearer\s+\S+/gi, `Bearer ${HIDDEN}`],
  [new RegExp(String.raw`(${NAMED}(?:(?:basic|digest|oauth|bot)\s+)?)[^\s"'&,;]+`, 'gi'), `$1${HIDDEN}`],
  [/\b((?:https?|wss?|rtmps?|srt):\/\/[^\s"'?#]*)[?#][^\s"']*/gi, `$1?${HIDDEN}`],
  [/\b(rtmps?:\/\/[^\s"'/]*\/(?:[^\s"'/]+\/)*?(?:live2?|app)\/)[^\s"'/]+/gi, `$1${HIDDEN}`],
  [/(?<![\w.+-])[\w.+-]+@[a-z\d-]+(?:\.[a-z\d-]+)+/gi, '[email]'],
  ...userFolders(user),
];

const LONG_RUN = /[\w+=-]{24,}/g;

/** `user`: how the folder of whoever uses this PC is called. */
export function createCleaners(user: string) {
  const [logRules, reportRules] = [inLogs(user), inReports(user)];
  return {
    /** A log line without keys and names, for a bug report. Unlike `scrub` it leaves addresses readable. */
    redact: (line: string) => hide(line, logRules),
    /** Hides everything in a text that could be private or open a door. */
    scrub(text: unknown): string {
      const clean = hide(String(text ?? '').slice(0, MAX_READ), reportRules);
      return clean.replace(LONG_RUN, run => (/\d/.test(run) && /[a-z]/i.test(run) ? HIDDEN : run));
    },
  };
}
export const { redact, scrub } = createCleaners(OWN_FOLDER);
