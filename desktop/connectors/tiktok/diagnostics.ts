/*
 * Collects evidence about incoming messages in two places: stores in memory, which live as long as
 * the object made here, and the log that the caller passes in. The note methods write to one or
 * both, and the get methods read the stores without changing them. The decoded log and the badge
 * snapshots drop their oldest entry past a limit, so a long stream doesn't make them grow without
 * end. A reset empties the counters, the decoded log and the counts by type together, but leaves
 * the badge snapshots.
 */
import { cut, isList, isObject, isText, itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import type { TikTokBadge } from './badges.ts';
import { firstOf, readMsgId, resolveUserName, userIdOf } from './payload.ts';

const DECODED_LOG_MAX = 1000;
const BADGE_SNAPSHOT_MAX = 100;

interface DecodedTypeEntry extends Members {
  at: number;
  typeName: string;
  user: string;
  textPreview: string;
  /** False: the app has no use for this type, and nothing else tells that it came. */
  handled: boolean;
}

export interface Log {
  record(channel: string, payload: Members): void;
  breadcrumb(kind: string, payload?: Members): void;
}

/**
 * The counters that are shown as zero from the start. The others in `Counter` are missing from the
 * stats until they are first counted, which is why `stats` is partial and `count` falls back to 0.
 */
const COUNTED = {
  chat: 0,
  barrage: 0,
  emote: 0,
  gift: 0,
  like: 0,
  follow: 0,
  share: 0,
  member: 0,
  modDelete: 0,
  decodeErrors: 0,
};
type Counter = keyof typeof COUNTED | 'socialTemplateDropped' | 'chatNoText';

/**
 * Without `most`, slice gets undefined as its end and keeps all keys. For a list the keys are its
 * indexes, and for a plain value there are none.
 */
const keysOf = (value: unknown, most?: number) =>
  isObject(value) || isList(value) ? Object.keys(value).slice(0, most) : [];

/**
 * Looks for the sender in three places, as message types differ in where they put it, and takes
 * the first name that isn't empty. A text that isn't a string is shown as JSON; for a missing one
 * JSON.stringify gives undefined, which becomes an empty preview.
 */
function previewOf(payload: unknown) {
  const people = [own(payload, 'user'), own(own(payload, 'common'), 'user'), own(payload, 'fromUser')];
  const name = people.map(person => firstOf(person, 'uniqueId', 'displayId', 'nickname')).find(Boolean);
  const text = firstOf(payload, 'content', 'comment', 'message', 'text', 'tips', 'actionDescription');
  return {
    user: cut(toText(name), 40),
    textPreview: cut(isText(text) ? text : (JSON.stringify(text) ?? ''), 80),
  };
}

/**
 * Prefers `payGrade` and names the field that was used, so that a snapshot tells where its level
 * comes from. Null where the user has neither.
 */
function honorOf(user: unknown) {
  const source = own(user, 'payGrade') ? 'payGrade' : 'userHonor';
  const honor = own(user, source);
  return honor
    ? { level: own(honor, 'level'), currentHonorName: own(honor, 'currentHonorName'), source }
    : null;
}

interface Deps {
  log: Log;
  /** The types that the app listens to. */
  handledTypes: () => string[];
}

/**
 * Tells after a stream where a line was lost: undecoded, of a type that nobody listens to, without a readable text,
 * or dropped on purpose.
 */
export function createDiagnostics({ log, handledTypes }: Deps) {
  const stats: Partial<Record<Counter, number>> = { ...COUNTED };
  const counts = new Map<string, number>();
  const badges: Members[] = [];
  let decoded: DecodedTypeEntry[] = [];

  const count = (counter: Counter) => {
    stats[counter] = (stats[counter] ?? 0) + 1;
  };

  return {
    count,
    /** Each attempt to connect starts from zero. */
    reset() {
      // Goes by the keys of `stats`, not of COUNTED, so that counters added along the way go back
      // to zero too.
      for (const counter of Object.keys(stats) as Counter[]) stats[counter] = 0;
      decoded = [];
      counts.clear();
    },

    noteDecoded(type: string, payload: unknown) {
      // An empty type becomes "?", so it is counted and can be filtered for like the others.
      const typeName = type || '?';
      const entry = {
        at: Date.now(),
        typeName,
        ...previewOf(payload),
        handled: handledTypes().includes(typeName),
      };
      const times = (counts.get(typeName) ?? 0) + 1;
      counts.set(typeName, times);
      decoded.push(entry);
      // Only the list is cut, not the counts: after 1200 messages it holds the last 1000, and
      // `total` says 1000, while the counts add up to 1200.
      if (decoded.length > DECODED_LOG_MAX) decoded.shift();
      log.record('tiktok-decoded', entry);
      // The console hears of an unhandled type once until the next reset, as `reset` clears the
      // counts. The log above gets each message.
      if (entry.handled || times > 1) return;
      console.log(
        `[tiktok/decode] UNHANDLED message type "${typeName}": first occurrence this session,`,
        `user="${entry.user}" text="${entry.textPreview}". Showing it would take a listener for that type.`,
      );
    },

    /** A message that can't be decoded reaches nobody: this is its only trace. */
    noteUndecodable(error: Error, channel: string) {
      // Counted before the record is written, so that `decodeErrorsSoFar` includes this error.
      count('decodeErrors');
      const { message, name, stack } = error;
      log.record('tiktok-decode-error', {
        message,
        name: name || null,
        stack: stack ? cut(stack, 1000) : null,
        decodeErrorsSoFar: stats.decodeErrors,
        channel,
      });
    },

    // Keeps what the message said about badges beside what was extracted from it, so the two can
    // be compared. A length of null means that there was no list, 0 that it was empty. The raw
    // lists stop at five entries, while the lengths give the full number.
    noteBadges(data: unknown, extracted: TikTokBadge[]) {
      const user = own(data, 'user');
      const ofUser = firstOf(user, 'badgeList', 'badges');
      const ofMessage = own(data, 'badges');
      badges.push({
        at: Date.now(),
        user: resolveUserName(user),
        topKeys: keysOf(data),
        userKeys: keysOf(user),
        userBadgesLen: isList(ofUser) ? ofUser.length : null,
        rootBadgesLen: isList(ofMessage) ? ofMessage.length : null,
        userBadgesRaw: isList(ofUser) ? ofUser.slice(0, 5) : null,
        rootBadgesRaw: isList(ofMessage) ? ofMessage.slice(0, 5) : null,
        fansClub: own(user, 'fansClub') ?? null,
        fansClubInfo: own(user, 'fansClubInfo') ?? null,
        userHonor: honorOf(user),
        extracted,
      });
      if (badges.length > BADGE_SNAPSHOT_MAX) badges.shift();
    },

    /** Raw fields, so that a new shape of message can be recognised later. */
    noteNoText(data: unknown) {
      count('chatNoText');
      const user = own(data, 'user');
      const comment = own(data, 'comment');
      const keys = keysOf(data);
      const name = toText(firstOf(user, 'nickname', 'uniqueId', 'displayId')) || '?';
      console.log(
        `[tiktok/chat] empty text after extraction: user="${name}"`,
        `commentType=${typeof comment} commentKeys=${keysOf(comment).join(',') || '-'}`,
        `messageType=${typeof own(data, 'message')} topKeys=${keys.slice(0, 12).join(',')}`,
      );
      const emotes = own(data, 'emotes');
      const common = own(data, 'common');
      const chat = own(data, 'chat');
      // Fields that are absent are written as null, which keeps them apart from empty ones. Lists
      // and keys are cut short to keep the record small.
      log.record('tiktok-extract', {
        kind: 'chatNoText',
        user: resolveUserName(user),
        userId: userIdOf(user),
        msgId: readMsgId(data),
        commentRaw: comment ?? null,
        messageRaw: own(data, 'message') ?? null,
        contentRaw: own(data, 'content') ?? null,
        textRaw: own(data, 'text') ?? null,
        emotesLen: isList(emotes) ? emotes.length : null,
        emotesRaw: itemsOf(emotes).slice(0, 6),
        atUserRaw: firstOf(data, 'atUser', 'at_user') ?? null,
        atUserListRaw: itemsOf(firstOf(data, 'atUserList', 'at_user_list')).slice(0, 6),
        chatRaw: isObject(chat) ? chat : null,
        commonRaw: isObject(common) ? { msgId: common.msgId, describe: common.describe } : null,
        topKeys: keys.slice(0, 32),
      });
    },

    // Here `user` is expected as plain text, unlike in `noteNoText`, where it is an object whose
    // name has to be resolved.
    noteUnreadable(field: string, message: Members) {
      log.record('tiktok-extract', {
        kind: 'fieldStringifyFailed',
        field,
        msgKind: message.kind || 'chat',
        msgType: message.type || '-',
        user: isText(message.user) ? message.user : '?',
        rawValue: message[field],
        rawKeys: keysOf(message[field], 24),
      });
    },

    breadcrumb: (name: string, fields: Members) => log.breadcrumb(`tiktok:${name}`, fields),

    // A copy, so a caller can't change the running counters.
    getChatStats: () => ({ ...stats }),
    // `unhandledTypes` is worked out with the listeners of this moment, whereas `handled` in a log
    // entry keeps what was true when the message came. The two can differ once a listener is added
    // or removed.
    getDecodedTypeStats: () => ({
      total: decoded.length,
      counts: Object.fromEntries(counts),
      handledTypes: handledTypes(),
      unhandledTypes: [...counts.keys()].filter(type => !handledTypes().includes(type)),
    }),
    /** Empty filters match all. */
    getDecodedTypeLog: ({ user = '', typeName = '', since = 0 } = {}) =>
      decoded.filter(
        entry =>
          entry.at >= since &&
          entry.user.toLowerCase().includes(user.toLowerCase()) &&
          (!typeName || entry.typeName === typeName),
      ),
    getBadgeSnapshots: () => [...badges],
  };
}
export type Diagnostics = ReturnType<typeof createDiagnostics>;
