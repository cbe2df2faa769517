import type { ShownMessage } from '#shared/contract/hub.ts';
import { rolesOf } from '#shared/roles.ts';
import { toText } from '#shared/settings/rules.ts';
import { withoutUnseen } from '#shared/unseenSigns.ts';
import { entryOf } from '../../lib/maps.ts';
import { rememberNow } from '../../lib/rememberNow.ts';

/** How long a line may take to its chat. */
const ECHO_MS = 2 * 60_000;
/** How long a send waits for its echo: YouTube's chat may be read far behind. */
const KEPT_MS = 60 * 60_000;
/** How long further platforms may join a line, from its first send on. */
const GROUP_MS = 30_000;
/** What the streamer sends to several chats is asked for at once. Later it is a line of its own. */
const TYPED_GROUP_MS = 5000;
const SENDS_MAX = 200;
/** Platforms may cut a long send short; a shorter start could be anyone's line. */
const CUT_MIN = 20;

/** One line, however many chats it is for. */
interface Line {
  /** Named for good: saved lines and open pages know the names of earlier runs. */
  id: string;
  /** By the streamer, who sent it from the app. */
  isTyped: boolean;
  /** When it was first sent, or asked for. */
  at: number;
  isSent: boolean;
  /** The chats that have been asked to take it. */
  chats: Set<string>;
  /** Where it is answered: one chat may bring it back before the next one is asked. */
  goesTo: Set<string>;
  /** The chats that it has come back from, the first one ahead. */
  cameFrom: string[];
  /** By what a copy of it has set off, the chat of that copy. */
  setOff: Map<string, string>;
}

interface Send {
  platform: string;
  words: string;
  at: number;
  line: Line;
  hasComeBack: boolean;
}

/** As it is compared: letter case, white space and what nobody sees don't matter. */
const normalizeChatText = (text: unknown) =>
  withoutUnseen(String(text ?? ''))
    .toLowerCase()
    .replace(/\s+/g, ' ')
    .trim();
/**
 * Platforms give emoji back in another spelling, and Twitch takes a "/me" away. The streamer's "!hype" is no copy of what
 * the bot answered: "Hype!"
 */
function wordsOf(text: string) {
  const said = text.replace(/^(?:\/me )+/, '');
  return said.replace(/:[\w-]+:|(?!^!)[^\p{L}\p{N}]/gu, '') || said.replace(/\uFE0F/g, '');
}

interface About {
  isTyped?: boolean;
  /** All chats that the streamer sends it to. */
  all?: readonly string[];
  /** The viewer whom it answers: whoever asks the same in another chat gets a line of their own. */
  asker?: string;
}

/** As far as it tells which line it is a copy of. */
interface Copy {
  platform?: unknown;
  echoGroup?: unknown;
}

interface Deps {
  /** A known bot's, whatever it says. */
  isBot(message: ShownMessage): boolean;
  /** Of an account through which the app posts. */
  isOurs(message: ShownMessage): boolean;
}

const dropOlder = (entries: Map<string, { at: number }>, since: number) => {
  for (const [key, { at }] of entries) if (at < since) entries.delete(key);
};

/**
 * Recognises what the app has posted when the platforms send it back, often under the streamer's name: its own words, and
 * those that the streamer typed in it. What went to several chats is one line, which pages draw as one row.
 */
export function createEchoes({ isBot, isOurs }: Deps) {
  const startedAt = rememberNow();
  let sends: Send[] = [];
  /** By their text, those that further chats may join. */
  const open = new Map<string, Line>();
  /** By their names, those that have come back. */
  const known = new Map<string, Line>();
  let lastId = startedAt();
  /** The chats where the same answers came twice. */
  const twins = new Set<string>();

  function takeSend(message: ShownMessage): Send | null {
    if (sends.length === 0) return null;
    const text = normalizeChatText(message.text);
    if (!text) return null;
    const words = wordsOf(text);
    const now = Date.now();
    const { timestamp = now } = message;
    const found = sends.filter(
      send =>
        (Math.abs(now - send.at) < ECHO_MS || Math.abs(timestamp - send.at) < ECHO_MS) &&
        send.platform === message.platform &&
        (send.words === words || (text.length >= CUT_MIN && send.words.startsWith(words))),
    );
    return found.find(({ hasComeBack }) => !hasComeBack) ?? found[0] ?? null;
  }

  /** Null for what a person wrote. Another bot's line, and what comes back again, are copies of no line. */
  function takeEcho(message: ShownMessage): Line | 'ours' | 'a bot' | null {
    const mayBeOurs = isOurs(message);
    // Repeated after a restart: nobody knows any more whether the streamer wrote it or the bot.
    if (mayBeOurs && message.timestamp !== undefined && message.timestamp < startedAt()) return 'ours';
    // Anybody may say the same while the echo is still to come. Then ours would pass for the streamer's own words.
    const send = mayBeOurs || message.simulated ? takeSend(message) : null;
    if (!send) return isBot(message) ? 'a bot' : null;
    if (send.hasComeBack) {
      twins.add(message.platform);
      return 'ours';
    }
    send.hasComeBack = true;
    // The streamer may type the same again, in the chat itself.
    if (send.line.isTyped) sends.splice(sends.indexOf(send), 1);
    return send.line;
  }

  /** The line that this text belongs to: a copy of what another chat was just sent, or a new one. */
  function lineFor(platform: string, text: string, { isTyped = false, all = [], asker = '' }: About = {}) {
    const now = Date.now();
    dropOlder(open, now - GROUP_MS);
    const key = JSON.stringify([isTyped, asker, normalizeChatText(text)]);
    const before = open.get(key);
    // The same platform again is a new announcement, not a copy.
    const isCopy = before && !before.chats.has(platform) && (!isTyped || before.at > now - TYPED_GROUP_MS);
    const line = isCopy ? before : newLine(isTyped);
    line.chats.add(platform);
    for (const chat of [platform, ...all]) line.goesTo.add(chat);
    open.set(key, line);
    return line;
  }
  const newLine = (isTyped: boolean): Line => ({
    id: `echo-${++lastId}`,
    isTyped,
    at: Date.now(),
    isSent: false,
    chats: new Set(),
    goesTo: new Set(),
    cameFrom: [],
    setOff: new Map(),
  });

  return {
    /** Asked as soon as it is to be sent: one chat may take it a minute after the others. */
    lineFor,
    /** Before the message goes out: its echo may be faster than the platform's answer. */
    note(platform: string, text: string, line = lineFor(platform, text)) {
      const now = Date.now();
      // Its first chat may have been the slow one.
      line.at = line.isSent ? line.at : now;
      line.isSent = true;
      sends = sends.filter(({ at }) => at > now - KEPT_MS);
      dropOlder(known, now - KEPT_MS);
      const words = wordsOf(normalizeChatText(text));
      sends.push({ platform, words, at: now, line, hasComeBack: false });
      if (sends.length > SENDS_MAX) sends.shift();
    },
    /** True for what the app itself has said. */
    tag(message: ShownMessage): boolean {
      if (message.kind === 'event' || message.automatedEcho !== undefined) return false;
      const line = takeEcho(message);
      message.automatedEcho = line !== null && (typeof line === 'string' || !line.isTyped);
      if (line === null || typeof line === 'string') return line === 'ours';
      known.set(line.id, line);
      if (!line.cameFrom.includes(message.platform)) line.cameFrom.push(message.platform);
      message.echoGroup = line.id;
      message.echoPlatforms = [...line.cameFrom];
      if (!line.isTyped) return true;
      // Whichever account has posted it.
      if (!rolesOf(message).broadcaster) message.user = toText(message.channelName) || message.user;
      message.role = 'broadcaster';
      message.sentTo = [...line.goesTo];
      return false;
    },
    /** The app runs on another PC, too, whose answers may differ: the same command doesn't always say the same. */
    hasTwin: (platform: string) => twins.has(platform),
    /** Whether this copy of a line may set something off: what another copy has isn't done again. */
    isFirst({ echoGroup, platform }: Copy, what: string) {
      const line = known.get(toText(echoGroup));
      return !line || entryOf(line.setOff, what, () => toText(platform)) === platform;
    },
  };
}
