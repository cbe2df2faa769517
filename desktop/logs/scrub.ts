const HIDDEN = '[hidden]';

/** Whoever reports cuts far shorter; this only bounds the work. */
const MAX_READ = 20_000;

const SECRET_NAMES = 'token|key|secret|password|passwd|passphrase|pwd|sig|signature|cookie|credential';
/** A whole word that names a secret, with its "=" or ":". The word is taken in one piece, which keeps long ones cheap. */
const SECRET_NAME = String.raw`(?<![\w-])(?=[\w-]*(?:auth|(?:${SECRET_NAMES})s?(?![\w-])))(?=([\w-]+))\2\s*(?:\\*["']\s*)?[=:]\s*\\*["']?`;

/** In this order: what a later rule would tear apart is hidden first. */
const PRIVATE: readonly (readonly [RegExp, string])[] = [
  [/\bBearer\s+\S+/gi, `Bearer ${HIDDEN}`],
  // A JSON Web Token begins with "{"" in Base64.
  [/\beyJ[\w-]+\.[\w-]+(?:\.[\w-]+)?/g, HIDDEN],
  [
    new RegExp(String.raw`(${SECRET_NAME}(?:(?:basic|digest|oauth|bot)\s+)?)[^\s"'&,;]+`, 'gi'),
    `$1${HIDDEN}`,
  ],
  [/\b((?:https?|wss?|rtmps?|srt):\/\/[^\s"'?#]*)[?#][^\s"']*/gi, `$1?${HIDDEN}`],
  [/\b(rtmps?:\/\/[^\s"'/]*\/(?:[^\s"'/]+\/)*?(?:live2?|app)\/)[^\s"'/]+/gi, `$1${HIDDEN}`],
  [/(?<![\w.+-])[\w.+-]+@[a-z\d-]+(?:\.[a-z\d-]+)+/gi, '[email]'],
  // Windows allows blanks in the name, which then runs to the next slash.
  [/\b([a-z]:[\\/]+Users[\\/]+)(?:[^\\/:*?"<>|\r\n]+(?=[\\/])|[^\\/\s"']+)/gi, '$1[user]'],
  [/((?<![^\s"'(=:/])(?:Users|home)\/)[^/\s"']+/g, '$1[user]'],
];

const LONG_RUN = /[\w+=-]{24,}/g;

/** Hides everything in a text that could be private or open a door. */
export function scrub(text: unknown): string {
  let clean = String(text ?? '').slice(0, MAX_READ);
  for (const [pattern, instead] of PRIVATE) clean = clean.replace(pattern, instead);
  return clean.replace(LONG_RUN, run => (/\d/.test(run) && /[a-z]/i.test(run) ? HIDDEN : run));
}
