/*
 * Registers the addresses that put made-up chat lines and events into the running app. Messages
 * leave by three helpers: `show` stores one and broadcasts it without the hub's funnel, `pass`
 * hands it to `hub.onChat`, and `preview` broadcasts on a channel of its own and stores nothing.
 * Most addresses go through `test`, which live mode locks; status, preview, clear and inject do
 * not, and inject picks its path for each request. The caller gets back the function that stops
 * the delayed bot lines.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import { getPlatform } from '#shared/platforms/list.ts';
import type { ChatLine, PlatformEvent } from '#shared/records.ts';
import { isObject } from '#shared/settings/rules.ts';
import type { Hub } from '../../hub/index.ts';
import { createTimers } from '../../lib/timers.ts';
import { normalize } from '../../platforms/index.ts';
import { clearOverlayChat } from '../clearOverlayChat.ts';
import { lockedInLiveMode, type Route, reply } from '../router.ts';
import * as chat from '../testMode/testChat.ts';
import * as make from '../testMode/testEvents.ts';
import { completeGift } from '../testMode/testGift.ts';
import { sampleAlert } from '../testMode/triggerSamples.ts';
import type { DebugSources } from './debug.ts';

interface Deps {
  hub: Pick<
    Hub,
    | 'broadcast'
    | 'onChat'
    | 'onEvent'
    | 'rememberChat'
    | 'clearRecentChat'
    | 'noteAutomatedSend'
    | 'platforms'
  >;
  /** Live mode: no test may reach the stream. */
  productionMode: () => boolean;
  /** Knows the gifts of the room. */
  tiktok?: DebugSources['tiktok'];
}

/** The platforms answer a bot's line one after the other. */
const ECHO_GAP_MS = 400;

/** `control` registers addresses that answer to every method. Answers what stops the echoes still to come. */
export function mountSimulateRoutes(route: Route, control: Route, { hub, productionMode, tiktok }: Deps) {
  const { broadcast } = hub;
  const timers = createTimers();

  // The function is handed over, not its result, so a switch to live mode after mounting still
  // counts.
  const test = lockedInLiveMode(control, productionMode);

  /** To the pages alone, kept for late ones like a real message. */
  function show<T extends ChatLine | PlatformEvent>(message: T) {
    message.simulated = true;
    // It skips the funnel, which fills these in otherwise.
    normalize(message);
    // Both calls get the same object, so the flag and `normalize` have to come before them.
    hub.rememberChat(message);
    broadcast('chat', { message });
    return message;
  }

  /** Through everything that a real one passes. */
  function pass<T extends ChatLine | PlatformEvent>(message: T) {
    message.simulated = true;
    hub.onChat(message);
    return message;
  }

  /** To the editors' own previews alone. */
  function preview(message: ShownMessage) {
    Object.assign(message, { simulated: true, previewOnly: true });
    normalize(message);
    // There is no `rememberChat` here, so a preview is not kept for pages that open later.
    broadcast('previewChat', { message });
  }

  route('GET /api/simulate/status', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, productionMode: productionMode() };
  });

  route('POST /api/simulate/preview/:kind', ({ params, query, body }) => {
    // The query is spread last and wins: `user` A in the body and B in the query gives B. A string
    // in place of a list is the reason why nothing could be made.
    const events = make.preview(params.kind.toLowerCase(), { ...body, ...query });
    if (typeof events === 'string') return reply(404, { error: events });
    events.forEach(preview);
    return { ok: true, count: events.length, previewOnly: true as const };
  });

  test('POST /api/simulate/chat', ({ query, body }) => ({
    ok: true,
    message: show(chat.chatLine({ ...body, ...query })),
  }));
  test('POST /api/simulate/first-time', () => ({
    ok: true,
    message: show(chat.firstTimeLine(make.pick(hub.platforms.ids({ kind: 'streaming' })))),
  }));
  test('POST /api/simulate/translation', ({ query, body }) => ({
    ok: true,
    message: show(chat.translatedLine({ ...body, ...query })),
  }));
  test('POST /api/simulate/alert', ({ query }) => {
    const event = sampleAlert(id => hub.platforms.runtime(id).enabled);
    // Any truthy `shownOnly` takes the path that skips `hub.onChat`.
    return { ok: true, event: query.shownOnly ? show(event) : pass(event) };
  });

  // Registered with `control` and not `test`, so the chat can also be cleared in live mode.
  control('POST /api/chat/clear', () => {
    clearOverlayChat(hub);
    return { ok: true };
  });

  route('POST /api/chat/inject', ({ body, query }) => {
    const { message } = body;
    if (!isObject(message)) return reply(400, { error: 'message required' });
    // Only null or undefined is replaced; a given 0 stays. The flags stand after the spread below,
    // so a message that brings `simulated: false` is marked all the same.
    const timestamp = message.timestamp ?? Date.now();
    // The road of real records copes with odd ones: platforms send them too.
    const record = { ...message, _test: true, simulated: true, timestamp } as unknown as ShownMessage;
    // `asTest` has an effect in live mode alone; otherwise the record takes the normal road.
    const previewOnly = Boolean(query.asTest) && productionMode();
    // Works on the record itself, so it has to run before the record is sent on and before
    // `enriched` looks for an image.
    if (record.kind === 'event') completeGift(record, tiktok?.lookupGift);
    if (previewOnly) preview(record);
    else if (record.kind === 'event') hub.onEvent(record);
    else hub.onChat(record);
    return {
      ok: true,
      ...(previewOnly && { previewOnly }),
      enriched: Boolean(record.giftImageUrl),
      tiktokCatalog: tiktok?.catalogStatus?.() ?? null,
    };
  });

  test('POST /api/simulate/like', ({ query, body }) => {
    const count = make.likeCount({ ...body, ...query });
    pass(make.likes(count));
    return { ok: true, count };
  });
  test('POST /api/simulate/join', ({ query }) => ({
    ok: true,
    event: pass(make.join(getPlatform(query.platform)?.id)),
  }));
  test('POST /api/simulate/gift', ({ query, body }) => {
    // From here on the body is spread last and wins over the query, the reverse of the chat
    // addresses above.
    const event = make.tiktokGift({ ...query, ...body });
    completeGift(event, tiktok?.lookupGift);
    return { ok: true, event: pass(event) };
  });
  test('POST /api/simulate/event', ({ query, body }) => {
    const event = make.streamEvent({ ...query, ...body });
    return typeof event === 'string' ? reply(400, { error: event }) : { ok: true, event: pass(event) };
  });
  test('POST /api/simulate/youtube/superchat', ({ query, body }) => ({
    ok: true,
    event: pass(make.superChat({ ...query, ...body })),
  }));
  test('POST /api/simulate/youtube/member', ({ query, body }) => ({
    ok: true,
    event: pass(make.membership({ ...query, ...body })),
  }));
  test('POST /api/simulate/youtube/gift', ({ query, body }) => ({
    ok: true,
    event: pass(make.giftedMemberships({ ...query, ...body })),
  }));

  // One line that the bot posted everywhere comes back from each platform, and the pages fold the copies into one.
  test('POST /api/simulate/bot-echo', () => {
    // Every platform is noted before the first timer is set, so no echo can arrive ahead of its
    // note.
    for (const platform of chat.BOT_ECHO_PLATFORMS) hub.noteAutomatedSend(platform, chat.BOT_ECHO);
    for (const [index, platform] of chat.BOT_ECHO_PLATFORMS.entries()) {
      // Index 0 waits 0 ms, index 1 400 ms and index 2 800 ms; the answer below does not wait for
      // them.
      timers.after(index * ECHO_GAP_MS, () => pass(chat.botLine(platform)));
    }
    return { ok: true, platforms: chat.BOT_ECHO_PLATFORMS };
  });

  return timers.stop;
}
