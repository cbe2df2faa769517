/** What FFmpeg said, as one sentence that tells the streamer what to do. */
import type { PusherError, PusherErrorKind } from '#shared/contract/relay.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { RelayDestination } from '#shared/relay/destinations.ts';
import { isOwnServer, nameWithPlatform, protocolOf, serverFor } from '#shared/relay/presets.ts';

type Named = Pick<RelayDestination, 'platform' | 'name'>;

export const displayName = ({ platform, name }: Named, t: Translate) =>
  nameWithPlatform(platform, name) || t('The platform');

export const LOST = msg('Lost the stream from {value}.');
export const SILENT = msg('{name} stopped answering.');
/** Its FFmpeg is too old for it, or no platform would take it. */
export const OTHER_VIDEO = msg(
  "Sendaro can't pass on {codec} video. In {from}, set the video encoder to H.264 (Settings, then Output) and go live again.",
);

/** Windows tells these by number alone. */
const SOCKET_ERRORS: Record<string, string> = {
  10053: 'Connection reset',
  10054: 'Connection reset',
  10060: 'timed out',
  10061: 'Connection refused',
  11001: 'Failed to resolve',
  11004: 'Failed to resolve',
};

interface Failure {
  text: string;
  facebook: boolean;
  /** A server of the streamer's own. */
  own: boolean;
  /** The connection is secured. */
  secure: boolean;
  everLive: boolean;
  downMs: number;
}
type Verdict = readonly [kind: PusherErrorKind, sentence: string, values?: Record<string, string>];
type Rule = readonly [
  pattern: RegExp,
  verdict: Verdict | ((found: RegExpExecArray, failure: Failure) => Verdict | null),
];

const PERSISTENT_KEY = msg(
  '{name} rejected the stream key. Facebook makes a new key for every live video: in Facebook\'s Live Producer, under Streaming software, turn on "Use a persistent stream key", paste that key here and go live again.',
);
const HUNG_UP_ON_FACEBOOK = msg(
  '{name} hung up before the stream started. Facebook makes a new key for every live video: in Facebook\'s Live Producer, under Streaming software, turn on "Use a persistent stream key", paste that key here and go live again.',
);
const BLOCKED: Verdict = [
  'blocked',
  msg(
    'Your firewall or antivirus blocked the connection to {name}. Allow ffmpeg.exe (it comes with Sendaro) in it, then go live again.',
  ),
];
const REFUSED: Verdict = [
  'unreachable',
  msg("{name}'s server refused the connection. Check the server address."),
];
/** It worked a moment ago. */
const AWAY: Verdict = ['unreachable', msg("{name}'s server is gone for the moment. Trying again.")];
const OFFLINE: Verdict = ['offline', msg("Couldn't reach {name}. Your internet connection looks down.")];
/** Others may well be reached. */
const NAMELESS: Verdict = ['unreachable', msg("{name}'s address can't be found right now. Trying again.")];
const INSECURE: Verdict = ['tls', msg('The secure connection to {name} failed.')];
const CLOSED: Verdict = ['dropped', msg('{name} closed the connection.')];
/** No accident any more: a key that was renewed looks like this, too. */
const KEEPS_CLOSING: Verdict = [
  'dropped',
  msg('{name} keeps closing the connection. If you have a new stream key there, copy it from {name}.'),
];
const LASTING_MS = 60_000;
const closedAfter = (downMs: number) => (downMs < LASTING_MS ? CLOSED : KEEPS_CLOSING);
const HUNG_UP_ON_OWN: Verdict = [
  'key_suspect',
  msg(
    '{name} hung up before the stream started. Check the path in its server address and the stream key, and whether somebody else streams there with that key.',
  ),
];
/** A server of one's own may be a plain one, or a secure one. */
const otherProtocol = (used: string, other: string): Verdict => [
  'unreachable',
  msg("{name} doesn't answer to {used}. Try {other} at the beginning of its server address."),
  { used, other },
];

/** The first that fits decides: many failures hold the words of others too. */
const RULES: readonly Rule[] = [
  [
    /(Video|Audio) codec (\w+) not compatible with flv/i,
    ([, track = '', codec = '']) => [
      'format',
      track.toLowerCase() === 'video'
        ? OTHER_VIDEO
        : msg(
            "Sendaro can't pass on {codec} sound. In {from}, set the audio encoder to AAC (Settings, then Output) and go live again.",
          ),
      { codec: codec.toUpperCase() },
    ],
  ],
  [
    /\[(?:h264|hevc|aac)\b[^\]\n]*\].*Invalid data found/i,
    [
      'input',
      msg("The picture or sound coming from {from} was damaged. Stop and start {from}'s stream again."),
    ],
  ],
  [/forbidden by its access permissions/i, BLOCKED],
  [
    /Incorrect passphrase|Password required or unexpected|SRTO_PASSPHRASE/i,
    [
      'key_rejected',
      msg(
        "{name} has another passphrase, or none. It's the part ?passphrase=… of the server address, with 10 to 79 characters.",
      ),
    ],
  ],
  [
    /\bREJECT reported\b/,
    // It may not have noticed yet that the last connection is gone.
    (_, { everLive, downMs }) => (everLive ? closedAfter(downMs) : HUNG_UP_ON_OWN),
  ],
  [
    /\b40[13]\b|unauthori[sz]ed|forbidden|authenticat|BadName|publish.*(?:denied|rejected|failed)|invalid.*(?:key|stream)|connection rejected|rejected connection|wrong password|incorrect passphrase/i,
    (_, { facebook, own }) => {
      const usual = msg('{name} rejected the stream key. Copy a fresh key from {name}.');
      const onOwn = msg(
        '{name} refused the stream. Check the path in its server address and the stream key, and the user name and password if it wants them.',
      );
      return ['key_rejected', facebook ? PERSISTENT_KEY : own ? onOwn : usual];
    },
  ],
  [
    /resolve|getaddrinfo|No such host|Name or service not known/i,
    (_, { everLive }) =>
      everLive ? NAMELESS : ['unreachable', msg("Couldn't find {name}'s server. Check the server address.")],
  ],
  [
    /Protocol not found|Option not found|Error opening output.*Invalid argument/i,
    ['unreachable', msg("{name}'s server address doesn't look right. Copy it again from {name}.")],
  ],
  [/No route to host|Network is unreachable|Cannot assign requested address|Network is down/i, OFFLINE],
  [/Permission denied/i, BLOCKED],
  [/Connection refused|\b404\b/i, (_, { everLive }) => (everLive ? AWAY : REFUSED)],
  [
    /(?:Server returned|HTTP error) (\d{3})\b/i,
    ([, code = '']) =>
      code === '429'
        ? ['busy', msg('{name} says there were too many tries. Waiting a little before the next one.')]
        : ['platform_down', msg('{name} had a problem on its side (error {code}). Trying again.'), { code }],
  ],
  [
    /Cannot open connection tls:/i,
    (_, { own, everLive }) => (own && !everLive ? otherProtocol('rtmps://', 'rtmp://') : null),
  ],
  [
    /TLS|SSL|schannel|certificate/i,
    (_, { text }) => {
      // A line that had been secured was merely cut, and a server that hangs says nothing of security.
      const isCut = !/Cannot open|certificate/i.test(text) || /timed out/i.test(text);
      return isCut ? null : INSECURE;
    },
  ],
  [/(?<!RTMP )handshake/i, (_, { secure }) => (secure ? INSECURE : null)],
  [/timed out|timeout/i, ['timeout', SILENT]],
  [
    /Cannot read RTMP handshake/i,
    (_, { own, secure, everLive }) =>
      own && !secure && !everLive ? otherProtocol('rtmp://', 'rtmps://') : null,
  ],
  [
    /Server error: (.{3,})/i,
    ([, words = '']) => {
      const said = words
        .slice(0, 120)
        .trim()
        .replace(/[. ]+$/, '');
      if (!said || /^unknown/i.test(said)) return null;
      return ['error', msg('{name} refused the stream and said: "{said}".'), { said }];
    },
  ],
  [
    /Broken pipe|Connection reset|End of file|Input\/output error|I\/O error|Conversion failed|Error closing file|session has been invalidated|RTMP handshake/i,
    (_, { text, everLive, downMs, facebook, own }) => {
      if (everLive) return closedAfter(downMs);
      // An SRT server may have no key at all, and its passphrase stands in the address.
      if (/Connection to srt:/i.test(text)) return REFUSED;
      const usual = msg(
        '{name} hung up before the stream started. The stream key is probably wrong or expired.',
      );
      if (own) return HUNG_UP_ON_OWN;
      return ['key_suspect', facebook ? HUNG_UP_ON_FACEBOOK : usual];
    },
  ],
];

function judge(failure: Failure): Verdict | null {
  for (const [pattern, verdict] of RULES) {
    const found = pattern.exec(failure.text);
    const answer = found && (typeof verdict === 'function' ? verdict(found, failure) : verdict);
    if (answer) return answer;
  }
  return null;
}

interface Circumstances {
  destination: Named & Pick<RelayDestination, 'server'>;
  /** What FFmpeg was reading. */
  inputUrl: string;
  /** The platform took the stream before: a key that it knows is not the problem now. */
  everLive?: boolean;
  /** For how long no try has brought it back. */
  downMs?: number;
  /** What feeds the relay, as sentences name it. */
  source?: string;
}

export function classify(
  said: string,
  { destination, inputUrl, everLive = true, downMs = 0, source = 'OBS' }: Circumstances,
  t: Translate,
): PusherError {
  const names = { name: displayName(destination, t), from: source, value: source };
  const socketError = SOCKET_ERRORS[/Error number -(\d{5})/.exec(said)?.[1] ?? ''];
  const text = socketError ? `${said}\n${socketError}` : said;

  const host = /\/\/([^/]+)\//.exec(inputUrl)?.[1];
  if (host && text.includes(host)) return { kind: 'input', message: t(LOST, names) };

  const verdict = judge({
    text,
    facebook: destination.platform === 'facebook',
    own: isOwnServer(destination.platform),
    secure: protocolOf(serverFor(destination)) !== 'rtmp',
    everLive,
    downMs,
  });
  if (verdict) {
    const [kind, sentence, values] = verdict;
    return { kind, message: t(sentence, { ...names, ...values }) };
  }
  return {
    kind: 'error',
    message: t('{name} stopped the stream without saying why. Trying again.', names),
    detail: text.trim().split('\n').at(-1) ?? '',
  };
}
