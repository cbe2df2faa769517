/*
 * Asks the account what it already holds, works out what this PC has beyond that, and uploads the
 * difference in rounds. A round saves the daily backup first, then sends streams, reports and
 * video pictures, which share one budget of 25 attempts. `sync` repeats rounds while the last one
 * used up its budget and got something accepted. `tried` lives for one sync and stops repeats
 * between its rounds, while `refused` is handed in and outlasts them. Signing out or calling
 * `stop` ends the work before the next upload.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { SavedVideo } from '#shared/contract/platformNumbers.ts';
import type { AfterStreamReport } from '#shared/contract/relayReport.ts';
import type { StreamSession, TranscriptRow, ViewerCountRow } from '#shared/contract/streamAnalytics.ts';
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../../connectors/cloudLink/index.ts';
import { guard } from '../../../lib/guard.ts';
import { oneAfterAnother } from '../../../lib/oneAfterAnother.ts';
import type { Backups } from './backups.ts';
import { fitChat, summaryOf } from './summary.ts';

const DAY_MS = 86_400_000;
const AT_ONCE = 25;
const STREAMS_MAX = 500;
const LINES_MAX = 20_000;
const CHATTERS_MAX = 10;
/** The service refuses what is over six megabytes. */
const UPLOAD_MAX = 5.5 * 1024 * 1024;
/** Answers about the upload itself, and not about the moment, the sign-in or the service. */
const REFUSED_FOR_GOOD = [400, 413, 415, 422];
/** The last numbers of a stream come in a moment after its end. */
const SETTLE_MS = 60_000;

/** What this PC remembers of its streams. */
export interface StreamRecords {
  /** The newest first. */
  sessions(limit: number): StreamSession[];
  /** The oldest first. */
  chatOf(session: StreamSession, limit: number): Promise<TranscriptRow[]>;
  topChatters(
    session: StreamSession,
    limit: number,
  ): Promise<{ platform: string; user: string; chats: number }[]>;
  viewerCounts(from: number, to: number): Promise<ViewerCountRow[]>;
  /** How the simulcasts from this PC went. */
  reports(): readonly AfterStreamReport[];
  /** Videos on Twitch whose picture may be kept here, the newest first. */
  videos(): SavedVideo[];
  pictureOf(videoId: string): Promise<Uint8Array | null>;
}

interface Deps {
  cloud: CloudAccount;
  records: StreamRecords;
  backups: Backups;
  /** What the service will never take, also after a restart. */
  refused: { has(key: string): boolean; add(key: string): unknown };
}

/**
 * The account lists its streams under this same key, so another format would make streams it holds
 * look missing and send them again.
 */
const keyOf = ({ startedAt, id }: StreamSession) => `${startedAt}-${id}`;
/**
 * The oldest start that still counts. A keep time that is missing or zero falls back to the usual
 * days: 365 for streams, 90 for chat.
 */
const after = (keepMs: unknown, usualDays: number) => Date.now() - (toNumber(keepMs) || usualDays * DAY_MS);
const textsOf = (list: unknown) => new Set(itemsOf(list).map(toText));

/** Sends the account what it lacks of past streams, so that the website shows them while this PC is off. */
export function createUploads({ cloud, records, backups, refused }: Deps) {
  const stopped = new AbortController();
  // Also false once stopped, for good: a sync that is called after `stop` does nothing.
  const isSignedIn = () => cloud.status().signedIn && !stopped.signal.aborted;

  /** Answers the status. */
  async function send(what: string, path: string, body: object) {
    // A refusal comes back as a status and isn't thrown, so that `attempt` can tell a passing
    // failure from a lasting one.
    const answer = await cloud.forward({ method: 'POST', path, body, isSlow: true });
    if (answer.status >= 400) {
      const why = toText(own(answer.body, 'error')).slice(0, 200);
      console.warn(`[cloud-sync] the account didn't take ${what} (${answer.status})`, why);
    }
    return answer.status;
  }

  async function sendStream(session: StreamSession, counts: ViewerCountRow[], chatSince: number) {
    const { startedAt, endedAt } = session;
    const top = await guard('cloud-sync', 'counting chatters', () =>
      records.topChatters(session, CHATTERS_MAX),
    );
    // Without a count the stream still goes, with an empty list.
    const topChatters = (top ?? []).map(({ platform, user, chats }) => ({ platform, user, chats }));
    const upload = {
      kind: 'session',
      key: keyOf(session),
      startedAt,
      endedAt,
      data: { ...summaryOf(session, counts), topChatters },
    };
    // The chat gets what the rest leaves of 5.5 MiB. The 100 bytes cover the member's name and
    // brackets, which aren't in `upload` yet.
    const room = UPLOAD_MAX - Buffer.byteLength(JSON.stringify(upload)) - 100;
    // For a stream older than the chat limit this is `false`, and spreading that below adds no
    // `chat` member at all.
    const chat = startedAt >= chatSince && fitChat(await records.chatOf(session, LINES_MAX), room);
    return send(`the stream ${upload.key}`, '/api/pc/stream', { ...upload, ...(chat && { chat }) });
  }

  async function sendPicture({ id, title, createdAt, durationSec }: SavedVideo, bytes: Uint8Array) {
    // A date that is missing or can't be read becomes 0, as NaN would turn into null in the JSON.
    const startedAt = Date.parse(createdAt ?? '') || 0;
    return send(`the picture of video ${id}`, '/api/pc/vod-thumb', {
      id,
      title,
      startedAt,
      endedAt: startedAt + durationSec * 1000,
      jpeg: Buffer.from(bytes).toString('base64'),
    });
  }

  /** One round, which tries nothing a second time. Answers whether another one would get further. */
  async function round(tried: Set<string>): Promise<boolean> {
    const { status, body: synced } = await cloud.forward({ method: 'GET', path: '/api/pc/synced' });
    // Older services keep nothing.
    if (status === 404) return false;
    // Throwing leaves the loop in `sync` as well, so a failing service isn't asked again until the
    // next sync.
    if (status !== 200) throw new Error(`the account answered ${status}`);

    // The settings first: a stream that is refused for good must not hold them up.
    const last = toNumber(own(own(synced, 'backup'), 'at')) || 0;
    // Without an earlier backup `last` is 0, which makes one due at once. It is marked as tried
    // before it runs, so a failed one waits for the next sync.
    if (Date.now() - last >= DAY_MS && !tried.has('backup')) {
      tried.add('backup');
      await guard('cloud-sync', 'the daily backup', backups.save);
    }

    const since = after(own(synced, 'keepMs'), 365);
    const chatSince = after(own(synced, 'chatKeepMs'), 90);
    let left = AT_ONCE;
    let sent = 0;
    const isOpen = (key: string) => !tried.has(key) && !refused.has(key);
    // The budget goes down whatever the answer is. A 413 is remembered in `refused`, but a 500
    // only in `tried`, so the next sync sends that one again.
    async function attempt(key: string, send: () => Promise<number>) {
      tried.add(key);
      left--;
      const status = await send();
      if (status < 400) sent++;
      else if (REFUSED_FOR_GOOD.includes(status)) refused.add(key);
    }

    const held = textsOf(own(synced, 'sessions'));
    // Oldest first, so a backlog fills up in order. With 60 streams missing and nothing else to
    // send, the rounds take 25, 25 and 10.
    const missing = records
      .sessions(STREAMS_MAX)
      .filter(session => session.endedAt > 0 && !session.isLive && session.startedAt >= since)
      .filter(session => session.chats + session.events > 0)
      .filter(session => !held.has(keyOf(session)) && isOpen(keyOf(session)))
      .sort((a, b) => a.startedAt - b.startedAt)
      .slice(0, left);
    if (missing.length > 0) {
      // One read serves the whole batch, and `summaryOf` picks out the rows within a stream's own
      // time.
      const counts = await records.viewerCounts(missing[0]!.startedAt, missing.at(-1)!.endedAt);
      for (const session of missing) {
        if (!isSignedIn()) return false;
        await attempt(keyOf(session), () => sendStream(session, counts, chatSince));
      }
      console.log(`[cloud-sync] sent ${sent} of ${missing.length} streams`);
    }

    const heldReports = textsOf(own(synced, 'reports'));
    // The prefix keeps these keys apart from those of streams in `tried` and `refused`, while the
    // account lists the bare start time.
    const reports = records
      .reports()
      .filter(({ startedAt, endedAt }) => endedAt > 0 && startedAt >= since)
      .filter(({ startedAt }) => !heldReports.has(String(startedAt)) && isOpen(`report ${startedAt}`))
      .toSorted((a, b) => a.startedAt - b.startedAt);
    for (const data of reports) {
      if (left === 0 || !isSignedIn()) break;
      const { startedAt, endedAt } = data;
      const upload = { kind: 'report', key: String(startedAt), startedAt, endedAt, data };
      await attempt(`report ${startedAt}`, () =>
        send(`the report of ${startedAt}`, '/api/pc/stream', upload),
      );
    }

    // A service that doesn't name this list is sent no pictures. An empty list is different: it
    // lacks them all.
    if (own(synced, 'vodThumbs') !== undefined) {
      const pictures = textsOf(own(synced, 'vodThumbs'));
      const videos = records
        .videos()
        .filter(({ id, thumbnailUrl }) => thumbnailUrl && !pictures.has(id) && isOpen(`video ${id}`))
        .filter(({ createdAt }) => (Date.parse(createdAt ?? '') || 0) >= since);
      for (const video of videos) {
        if (left === 0 || !isSignedIn()) break;
        const bytes = await records.pictureOf(video.id);
        // A video without a picture costs nothing of the budget and isn't marked as tried.
        if (bytes) await attempt(`video ${video.id}`, () => sendPicture(video, bytes));
      }
    }

    // Budget left over means nothing more is waiting. If 25 attempts were all refused, `sent` is 0
    // and the loop ends here.
    return left === 0 && sent > 0;
  }

  const sync = oneAfterAnother(async () => {
    const tried = new Set<string>();
    await guard('cloud-sync', 'sending past streams', async () => {
      while (isSignedIn() && (await round(tried)));
    });
  });

  return {
    sync,
    /** A stream was filed. */
    async soon() {
      // The timer doesn't keep the app running. `stop` rejects the wait, and the empty handler
      // then ends it without a sync.
      await wait(SETTLE_MS, undefined, { ref: false, signal: stopped.signal }).then(sync, () => {});
    },
    stop: () => stopped.abort(),
  };
}
