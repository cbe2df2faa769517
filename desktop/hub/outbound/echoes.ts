import type { ShownMessage } from '#shared/contract/hub.ts';
import { withoutUnseen } from '#shared/unseenSigns.ts';
import { entryOf } from '../../lib/maps.ts';

/** How long a line may take to its chat. */
const ECHO_MS = 2 * 60_000;
/** How long a send waits for its echo: YouTube's chat may be read far behind. */
const KEPT_MS = 60 * 60_000;
/** How long further platforms may join a line's group, from its first send on. */
const GROUP_MS = 30_000;
const SENDS_MAX = 200;
/** Platforms may cut a long send short; a shorter start could be anyone's line. */
const CUT_MIN = 20;

interface Send {
  platform: string;
  words: string;
  at: number;
  group: string;
}

/** As it is compared: letter case, white space and what nobody sees don't matter. */
const normalizeChatText = (text: unknown) =>
  withoutUnseen(String(text ?? ''))
    .toLowerCase()
    .replace(/\s+/g, ' ')
    .trim();
/** Platforms give emoji back in another spelling, and Twitch takes a "/me" away. */
const wordsOf = (text: string) =>
  text.replace(/^(?:\/me )+|:[\w-]+:|[^\p{L}\p{N}]/gu, '') || text.replace(/\uFE0F/g, '');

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
 * Recognises the app's own lines when the platforms send them back, often under the streamer's name. One line
 * sent to several platforms forms a group, which overlays draw as one row.
 */
export function createEchoes({ isBot, isOurs }: Deps) {
  const startedAt = Date.now();
  let sends: Send[] = [];
  const groups = new Map<string, { group: string; at: number; sentTo: Set<string> }>();
  const echoed = new Map<string, { platforms: string[]; at: number }>();
  let lastGroup = 0;

  function groupOf(text: string, platform: string, now: number) {
    const filling = groups.get(text);
    // The same platform again is a new announcement, not a copy.
    if (filling && !filling.sentTo.has(platform)) return filling;
    const next = { group: `echo-${++lastGroup}`, at: now, sentTo: new Set<string>() };
    groups.set(text, next);
    return next;
  }

  function takeSend(message: ShownMessage): Send | null {
    if (sends.length === 0) return null;
    const text = normalizeChatText(message.text);
    if (!text) return null;
    const words = wordsOf(text);
    const now = Date.now();
    const { timestamp = now } = message;
    const index = sends.findIndex(
      send =>
        (now - send.at < ECHO_MS || Math.abs(timestamp - send.at) < ECHO_MS) &&
        send.platform === message.platform &&
        (send.words === words || (text.length >= CUT_MIN && send.words.startsWith(words))),
    );
    return index < 0 ? null : sends.splice(index, 1)[0]!;
  }

  /** Null for what a person wrote. Another bot's line and an older one of ours belong to no group. */
  function takeEcho(message: ShownMessage): Send | 'ours' | 'a bot' | null {
    const mayBeOurs = isOurs(message);
    // Repeated after a restart: nobody knows any more whether the streamer wrote it or the bot.
    if (mayBeOurs && (message.timestamp ?? startedAt) < startedAt) return 'ours';
    // Anybody may say the same while the echo is still to come. Then ours would pass for the streamer's own words.
    const send = mayBeOurs || message.simulated ? takeSend(message) : null;
    return send ?? (isBot(message) ? 'a bot' : null);
  }

  return {
    /** Before the message goes out: its echo may be faster than the platform's answer. */
    note(platform: string, line: string) {
      const now = Date.now();
      sends = sends.filter(({ at }) => at > now - KEPT_MS);
      dropOlder(echoed, now - KEPT_MS);
      dropOlder(groups, now - GROUP_MS);
      const text = normalizeChatText(line);
      const { group, sentTo } = groupOf(text, platform, now);
      sentTo.add(platform);
      sends.push({ platform, words: wordsOf(text), at: now, group });
      if (sends.length > SENDS_MAX) sends.shift();
    },
    /** True for what the app itself has posted. */
    tag(message: ShownMessage): boolean {
      if (message.kind === 'event' || message.automatedEcho !== undefined) return false;
      const send = takeEcho(message);
      message.automatedEcho = send !== null;
      if (send === null || typeof send === 'string') return send === 'ours';
      const { platforms } = entryOf(echoed, send.group, () => ({
        platforms: [] as string[],
        at: Date.now(),
      }));
      if (!platforms.includes(message.platform)) platforms.push(message.platform);
      message.echoGroup = send.group;
      message.echoPlatforms = [...platforms];
      return true;
    },
    isEcho: (message: ShownMessage) => message.automatedEcho ?? takeEcho(message) !== null,
  };
}
