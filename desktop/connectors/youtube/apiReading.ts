/*
 * Follows the streamer's live chat in one loop: find a broadcast, read its chat, wait as long as
 * the last step said, and go round again. `find` and `read` return that wait, and null ends the
 * loop. A connection's end is turned into the next step by `judge`, while `poll` judges its own
 * answer. The steps share the page token, the refusal count and the flags that choose between
 * connection and polling. When the day's units are used up, the website reading takes over until
 * the API answers again.
 */
import { asNumber, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { guard } from '../../lib/guard.ts';
import { pause } from '../../lib/pause.ts';
import { readRefusal } from '../youtubeAuth/index.ts';
import { isUsedUp } from '../youtubeUsage/index.ts';
import { CODE, type StreamEnd } from '../ytStream/index.ts';
import { createBackupReading } from './backupReading.ts';
import type { LiveChatItem } from './items.ts';
import { restAfter } from './refusals.ts';
import type { ReadingDeps } from './session.ts';

const AGAIN_MS = 1000;
const AFTER_END_MS = 30_000;
const NEXT_STREAM_MS = 5000;
const SHORT_STREAM_MS = 10_000;
/** What YouTube asks for, within reason. */
const readPollMs = asNumber(2000, 10_000, 5000);

/** Milliseconds until the next step; null when only another sign-in helps. */
type Next = number | null;

/**
 * Reads chat through the Data API: down one long connection, or every few seconds where that can't be had. That may
 * cost a stream 1,100 of the day's units an hour, so the app itself reads the website.
 */
export function createApiReading(deps: ReadingDeps) {
  const { auth, openStream, stickers, usage, getAccessToken, broadcasts, following, delivery, looks } = deps;
  const retries = createBackoff({ base: 1000, cap: 60_000, floor: 1000 });
  let connected = false;
  // The place where reading goes on. It outlives a single connection, so a reconnect continues
  // from there instead of starting over.
  let pageToken = '';
  let forceRefresh = false;
  /** Refused sign-ins in a row. */
  let refusals = 0;
  let restUntil = 0;
  /** Connections in a row that never got an answer. */
  let deadStreams = 0;
  let streamBroken = false;
  /** One question tells what is wrong where a connection doesn't. */
  let pollOnce = false;

  /** While chat is shown from the website, the API's troubles are no news. */
  const report: ReadingDeps['report'] = status => {
    // A status dropped here leaves `connected` untouched as well, so `isReading` stays true while
    // the website delivers. The backup reports through this same function, and its own statuses
    // pass.
    if (status.state !== 'connected' && !status.backup && backup.isReading()) return;
    connected = status.state === 'connected';
    deps.report(status);
  };
  const backup = createBackupReading({ ...deps, report });

  function reportConnected() {
    const { startedAt: _, ...chat } = following.chat();
    report({ state: 'connected', ...chat });
  }

  function accepted() {
    // Worked out before the backup stops, because stopping it changes the answer. Without a
    // recovery nothing is reported, so routine polls stay quiet.
    const recovered = !connected || backup.isReading();
    backup.stop();
    retries.reset();
    refusals = 0;
    if (recovered) reportConnected();
  }

  function over(): Next {
    // First, or the news of the end would be held back.
    backup.stop();
    // The next chat gets a fresh try at a connection, even if this one had fallen back to polling.
    streamBroken = false;
    pageToken = '';
    deps.expectNext();
    deps.chatOver();
    return AFTER_END_MS;
  }

  function retry(least = 0): Next {
    // The longer of the two waits wins: with `least` 60000 and a back-off of 2000 it is 60000, and
    // `isResting` holds for that time. With `least` 0, `restUntil` becomes 0 and the wait doesn't
    // count as a rest.
    const delayMs = Math.max(least, retries.next());
    restUntil = least && performance.now() + delayMs;
    report({ state: 'reconnecting', delayMs, attempt: retries.attempt() });
    return delayMs;
  }

  function rest(ms: number, error: string, reason: string): Next {
    // This report and the one in `retry` must go out before the backup starts, since `report`
    // would hold them back afterwards.
    report({ state: 'error', error, reason });
    const next = retry(ms);
    if (isUsedUp(reason)) {
      pageToken = '';
      backup.start();
    }
    return next;
  }

  /** The chat's past is skipped: what comes from now on is new. */
  async function skipPast(token: string, liveChatId: string) {
    // Only the token for the next page matters here, so a single id is asked for. If the request
    // fails, the token is left empty and reading starts without one.
    const query = new URLSearchParams({ liveChatId, part: 'id', maxResults: '1' });
    const answer = await auth.api(token, `/liveChat/messages?${query}`).catch(() => null);
    pageToken = toText(own(answer?.body, 'nextPageToken'));
  }

  async function find(signal: AbortSignal): Promise<Next> {
    // Asks for a broadcast only when no rest is due; otherwise it goes straight to the report and
    // the wait below.
    const found = broadcasts.rest(undefined) === 0 ? await broadcasts.find(undefined) : null;
    const token = found && (await getAccessToken());
    if (signal.aborted) return 0;
    if (found && token) {
      following.followChat(found);
      await skipPast(token, found.liveChatId);
      if (!signal.aborted) reportConnected();
      // No wait: the loop now sees a live chat id and turns to `read`.
      return 0;
    }
    const trouble = broadcasts.trouble();
    report(trouble ? { state: 'error', ...trouble } : { state: 'waiting_for_broadcast' });
    if (usage.view().hitAt) backup.start();
    // The waiting is done here, so the step itself returns 0.
    await looks.wait(signal);
    return 0;
  }

  function judge({ code, message }: StreamEnd, answered: boolean, lasted: number): Next {
    switch (code) {
      case CODE.OK:
        // A connection that closes normally after 3 seconds waits for the back-off if that is
        // longer than 5 seconds; one that lasted 12 seconds waits just the 5.
        return lasted < SHORT_STREAM_MS ? Math.max(NEXT_STREAM_MS, retries.next()) : NEXT_STREAM_MS;
      case CODE.UNAUTHENTICATED:
      case CODE.PERMISSION_DENIED:
        // The first refusal gets a fresh token. At the second, one poll is made: with `refusals`
        // already above 0, a 401 or 403 there reports the error and ends the loop.
        if (refusals++ === 0) forceRefresh = true;
        else pollOnce = true;
        return AGAIN_MS;
      case CODE.RESOURCE_EXHAUSTED: {
        // The code alone doesn't tell a spent day from too many requests at once, so the message
        // decides. Only the former is noted in `usage` and starts the backup.
        const reason = /quota/i.test(message) ? 'quotaExceeded' : 'rateLimitExceeded';
        if (isUsedUp(reason)) usage.hit();
        return rest(restAfter({ status: 429, reason }), message || 'rate limited', reason);
      }
      case CODE.NOT_FOUND:
        return over();
      case CODE.FAILED_PRECONDITION:
        pollOnce = true;
        return AGAIN_MS;
      case CODE.INVALID_ARGUMENT:
        // An old page token: the chat is found anew.
        following.leave();
        return NEXT_STREAM_MS;
      default:
        // Two connections in a row without an answer lead to polling for the rest of this chat.
        // One that was answered sets the count back to 0 and is simply retried.
        deadStreams = answered ? 0 : deadStreams + 1;
        if (deadStreams < 2) return retry();
        deadStreams = 0;
        streamBroken = true;
        console.log(
          `[youtube] live chat connection didn't work (${message || code}); asking every few seconds instead`,
        );
        return AGAIN_MS;
    }
  }

  async function readStream(token: string, liveChatId: string, signal: AbortSignal): Promise<Next> {
    const startedAt = performance.now();
    // A second way to end the call, used when the chat itself is over, so that this can be told
    // from a stop by the caller.
    const call = new AbortController();
    let answered = false;
    function accept() {
      // Runs once per connection, whether the opening or the first answer comes first.
      if (!answered) accepted();
      answered = true;
    }
    usage.spend('GET', '/liveChat/messages/stream');
    const end = await openStream({
      token,
      liveChatId,
      pageToken,
      signal: AbortSignal.any([signal, call.signal]),
      onOpen: accept,
      onAnswer({ items, nextPageToken, offlineAt }) {
        accept();
        // An answer without a token keeps the last one, so the place isn't lost.
        pageToken = nextPageToken || pageToken;
        // `deliver` stands first so that the items are handed on even when the same answer says
        // the stream went offline.
        if (delivery.deliver(items) || offlineAt) call.abort();
      },
    });
    // Checked before `judge`, which would take the deliberate abort for a failed connection.
    if (call.signal.aborted && !signal.aborted) return over();
    return signal.aborted ? 0 : judge(end, answered, performance.now() - startedAt);
  }

  async function poll(token: string, liveChatId: string, signal: AbortSignal): Promise<Next> {
    // Used up by this request: the next round tries the connection again unless `streamBroken` is
    // set.
    pollOnce = false;
    const { status, body } = await auth.listLiveChatMessages(token, liveChatId, pageToken);
    if (signal.aborted) return 0;
    const { message, reason } = readRefusal(body);
    // Comes with a 403, like a refused sign-in.
    if (status === 404 || reason === 'liveChatEnded') return over();
    // Must precede the check for 401 and 403, since YouTube reports used-up units with a 403 too.
    const wait = restAfter({ status, reason });
    if (wait) return rest(wait, message || `rate limited (${status})`, reason);
    if (status === 401 || status === 403) {
      if (refusals++ === 0) {
        // Only a 401 asks for a new token; after a 403 the same request is simply tried once more.
        forceRefresh = status === 401;
        return AGAIN_MS;
      }
      report({ state: 'error', error: message || `auth (${status})` });
      return null;
    }
    if (status < 200 || status > 299) {
      report({ state: 'error', error: message || `http ${status}` });
      return retry();
    }
    accepted();
    pageToken = toText(own(body, 'nextPageToken'));
    if (delivery.deliver(itemsOf(own(body, 'items')) as LiveChatItem[])) return over();
    return readPollMs(own(body, 'pollingIntervalMillis'));
  }

  async function read(liveChatId: string, signal: AbortSignal): Promise<Next> {
    const token = await getAccessToken(forceRefresh ? { forceRefresh } : undefined);
    // Cleared right after use, so one refusal renews the token once and not on every round.
    forceRefresh = false;
    if (signal.aborted) return 0;
    if (!token) {
      report({ state: 'error', error: 'no access token' });
      return retry();
    }
    const way = streamBroken || pollOnce ? poll : readStream;
    return way(token, liveChatId, signal);
  }

  return {
    isReading: () => connected,
    isResting: () => performance.now() < restUntil,
    async follow(signal: AbortSignal) {
      signal.addEventListener('abort', backup.stop);
      guard('youtube', 'the pictures of Super Stickers', stickers.load);
      retries.reset();
      connected = false;
      while (!signal.aborted) {
        // Looked up anew each round, because the steps themselves take up and leave chats.
        const { liveChatId } = following.chat();
        const next = await (liveChatId ? read(liveChatId, signal) : find(signal)).catch((error: Error) => {
          // Errors thrown by a step become a retry instead of ending the loop. After an abort they
          // are expected and stay unreported.
          if (!signal.aborted) report({ state: 'error', error: error.message });
          return signal.aborted ? 0 : retry();
        });
        // Another sign-in is needed, so nothing more is asked until `follow` is called again.
        if (next === null) return;
        await pause(next, signal);
      }
    },
  };
}
