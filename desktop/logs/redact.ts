const NAMES = 'bearer|token|key|secret|password|passwd|passphrase|authorization|streamkey|stream_key';
const BETWEEN = String.raw`["'\s:=\\]`;

const HIDDEN: readonly (readonly [RegExp, string])[] = [
  // Twitch's chat takes a sign-in as "oauth:…", which is too short for the last rule.
  [/\b(?:(?:live|sk|rk|pk|key|tok|oauth|rtmp)_|oauth:)[\w-]{8,}/gi, '[hidden]'],
  // A name and password in front of the host.
  [/(:\/\/)[^\s"'/@:]+:[^\s"'/@]+(?=@)/g, '$1[hidden]'],
  // "access_token=" and "apiKey:" count as "token" and "key" do; in "Authorization: Bearer …" the secret comes last.
  [
    new RegExp(
      String.raw`(\b(?:(?:${NAMES})${BETWEEN}+|\w*(?:${NAMES})["'\s\\]*[:=]${BETWEEN}*)(?:(?:bearer|basic|digest|oauth|bot|token)\s+)?)[^\s"',}]{6,}`,
      'gi',
    ),
    '$1[hidden]',
  ],
  [/(\brtmps?:\/\/[^\s"'/]*\/(?:[^\s"']*\/)?)[^\s"'/]+/gi, '$1[hidden]'],
  [/\b[\w-]{32,}\b/g, '[hidden]'],
];

/** A log line without anything that looks like a key, for a bug report. Unlike `scrub` it leaves addresses readable. */
export const redact = (line: string) =>
  HIDDEN.reduce((clean, [pattern, instead]) => clean.replace(pattern, instead), line);
