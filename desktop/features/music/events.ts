import type { Words } from '#shared/amountWords.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { MusicEventKind, MusicEventVars, MusicLogEntry } from '#shared/contract/music.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { usualReply } from '#shared/settings/usualWords.ts';
import { channelIn, chatsOf, type PostChat } from '../../hub/index.ts';
import { inChat } from '../../lib/viewersWords.ts';
import type { Store } from '../../store/index.ts';

const MOST_EVENTS = 300;
const MOST_AUDITED = 500;
/** So many are known to a page that opens. */
const FOR_HELLO = 150;

/** What of a reply's values comes from Spotify, Last.fm and viewers. */
const ANYBODYS = ['track', 'artist', 'query', 'requester', 'genres'];

/** True for whoever asks next, too: a raid would have the bot say it for a minute, and answer nobody else. */
const FOR_ALL = new Set<MusicEventKind>([
  ...(['requestsOff', 'useRedeem', 'audienceFollowers', 'audienceSubs', 'audienceMods'] as const),
  ...(['queueFull', 'streamCap', 'notConnected', 'searchFailed', 'noDevice', 'noPremium'] as const),
]);
const FOR_ALL_EVERY_MS = 30_000;

/** Often the whole line or event that asked. */
interface Whom {
  user?: string | null;
  platform?: string | null;
  /** The streamer's account that the request came through. */
  channelId?: string;
  sentTo?: readonly string[];
}

interface Deps {
  store: Pick<Store, 'settings'>;
  broadcast: Broadcast;
  postChat: PostChat;
  viewerWords: Pick<Words, 't'>;
}

/** In one pass, and as text: titles and names are anybody's words. A name without a value stays as it was written. */
export function renderTemplate(template: string, vars: MusicEventVars) {
  const values = new Map(Object.entries(vars).map(([name, value]) => [name.toLowerCase(), value]));
  return template.replace(/\{([\w.]+)\}/g, (typed, name: string) =>
    String(values.get(name.toLowerCase()) ?? typed),
  );
}

const quoted = (value: unknown) =>
  typeof value === 'string' ? `"${value.replaceAll('"', "'").replace(/\s+/g, ' ')}"` : String(value);

/** What became of each request: told to the pages, kept for the streamer, and answered in chat where that is on. */
export function createMusicEvents({ store, broadcast, postChat, viewerWords }: Deps) {
  const log: MusicLogEntry[] = [];
  const audited: Record<string, unknown>[] = [];
  let lastId = 0;
  /** By chat and reply, when it was said to all. */
  const said = new Map<string, number>();

  function isKnown(chat: string, kind: MusicEventKind) {
    if (!FOR_ALL.has(kind)) return false;
    const key = `${chat} ${kind}`;
    // The PC's clock may be put back.
    const now = performance.now();
    if (now - (said.get(key) ?? Number.NEGATIVE_INFINITY) < FOR_ALL_EVERY_MS) return true;
    said.set(key, now);
    return false;
  }

  function tellPages(
    kind: MusicEventKind | 'error',
    user: string | null,
    text: string,
    vars: MusicEventVars = {},
  ) {
    broadcast('cmdinfo', { event: { kind, user, text, timestamp: Date.now(), ...vars } });
  }

  function keep(event: Omit<MusicLogEntry, 'id' | 'at'>) {
    const entry = { id: ++lastId, at: Date.now(), ...event };
    log.push(entry);
    if (log.length > MOST_EVENTS) log.shift();
    broadcast('musicEventLog', { entry });
  }

  return {
    emit(kind: MusicEventKind, whom: Whom, vars: MusicEventVars = {}) {
      const { user = null, platform = null } = whom;
      const { chatEvents, audience } = store.settings.music;
      const reply = own(chatEvents.types, kind);
      const template = usualReply(toText(own(reply, 'template')), viewerWords);
      const error = viewerWords.t(toText(vars.error));
      const text = renderTemplate(template, { user, ...vars, ...(error && { error }) });
      tellPages(kind, user, text || kind, vars);
      keep({ kind, user, platform, vars, audience: audience || 'everyone' });
      const isOff = () => {
        const { chatEvents } = store.settings.music;
        return !chatEvents.enabled || own(own(chatEvents.types, kind), 'enabled') !== true;
      };
      if (isOff()) return;
      const line = inChat(text, template);
      const others = ANYBODYS.map(name => toText(own(vars, name)));
      if (!line.trim()) return;
      for (const chat of chatsOf({ ...whom, platform: platform || 'twitch' })) {
        if (isKnown(chat, kind)) continue;
        const words = { viewer: { ...whom }, others };
        void postChat(chat, line, { words, kind, user, channelId: channelIn(chat, whom), isPast: isOff });
      }
    },
    /** A command broke: that is no answer for chat. */
    tellError: (user: string | null, message: string) => tellPages('error', user, message),

    log: () => [...log],
    /** Those that came after this one. */
    since: (id: number) => log.filter(entry => entry.id > id),
    lastId: () => lastId,
    forHello: () => log.slice(-FOR_HELLO),
    clearLog() {
      log.length = 0;
      broadcast('musicEventLogCleared', {});
    },

    /** One step in the life of a request, for a look back after the stream. */
    audit(outcome: string, details: Record<string, unknown>) {
      audited.push({ at: Date.now(), outcome, ...details });
      if (audited.length > MOST_AUDITED) audited.shift();
      const words = Object.entries(details).map(([name, value]) => `${name}=${quoted(value)}`);
      console.log('[MUSIC/audit]', outcome, ...words);
    },
    auditLog: () => [...audited],
  };
}
export type MusicEvents = ReturnType<typeof createMusicEvents>;
