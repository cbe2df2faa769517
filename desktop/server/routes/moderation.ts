/*
 * Carries out what the streamer does by hand: posting to chats, deleting or banning, reading and
 * clearing logs, switching the shield, and trying moderation on a line or a past stream. Request
 * fields are first turned into plain text, numbers or flags, and then the hub, the shield or the
 * moderation feature does the work. Manual actions are also reported through the hub, so pages and
 * logs learn of them whether they worked or failed.
 */
import { getPlatform } from '#shared/platforms/list.ts';
import { itemsOf, toNumber, toText } from '#shared/settings/rules.ts';
import { type Moderation, moderateOnPlatform, type Shield } from '../../features/moderation/index.ts';
import { ModError } from '../../platforms/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps {
  ground: Pick<Ground, 'store' | 'hub' | 't'>;
  moderation: Moderation;
  shield: Shield;
}

/** What the streamer does to the chat by hand, and what moderation did and would do. */
export function mountModerationRoutes(route: Route, { ground, moderation, shield }: Deps) {
  const { store, hub, t } = ground;
  const { chatEvents, autoMod, limits } = hub.outbound;

  route('POST /api/chat-events/send', ({ body }) => {
    const platform = toText(body.platform).toLowerCase();
    const text = toText(body.text);
    if (!platform) return reply(400, { error: 'platform required' });
    // Trimming is only for the check: the text is sent as typed, with its outer spaces.
    if (!text.trim()) return reply(400, { error: 'text required' });
    // An empty id becomes undefined, so postChat sees it as not given; an empty user becomes null
    // in the same way.
    const channelId = toText(body.channelId) || undefined;
    const kind = body.asBot === true ? 'test' : 'manual';
    const user = toText(body.user) || null;
    const chats = itemsOf(body.chats).map(toText);
    return hub.postChat(platform, text, { words: 'ours', kind, user, channelId, chats });
  });
  route('GET /api/chat-events/waits', () => ({ waits: limits.waits() }));
  route('GET /api/chat-events/log', () => ({ entries: chatEvents.all() }));
  route('POST /api/chat-events/clear', () => {
    chatEvents.clear();
    // Sent after clearing, so a page that reloads the log on hearing this finds it empty.
    hub.broadcast('chatEventsLogCleared', {});
    return { ok: true };
  });
  route('GET /api/automod/log', () => ({ entries: autoMod.all() }));
  route('POST /api/automod/clear', () => {
    autoMod.clear();
    hub.broadcast('autoModLogCleared', {});
    return { ok: true };
  });

  route('POST /api/mod/:action', async ({ params, body }) => {
    const action = params.action.toLowerCase();
    const platform = toText(body.platform);
    if (!platform) return reply(400, { error: 'platform required' });
    // Shared by the platform call and the report, so both tell of the same action. A duration that
    // isn't a number becomes 0.
    const args = {
      userId: toText(body.userId),
      messageId: toText(body.messageId),
      durationSec: toNumber(body.durationSec) || 0,
      reason: toText(body.reason),
    };
    // Called without an error it reports success: ok is true exactly when the error text is empty.
    const note = (error = '') =>
      hub.tell('moderated', { action, platform, user: toText(body.user), ...args, ok: !error, error });
    try {
      const channelId = toText(body.channelId);
      await moderateOnPlatform(hub.platforms, platform, action, { ...args, channelId });
    } catch (error) {
      const message = (error as Error).message || `${platform} mod failed`;
      // A ModError brings its own status and log text; anything else becomes a 502 with its
      // message in the log. A log text of '' still reports, using the message shown to the page,
      // and only null keeps quiet.
      const { status, logMessage } = error instanceof ModError ? error : { status: 502, logMessage: message };
      // Without one nothing was tried.
      if (logMessage !== null) note(logMessage || message);
      return reply(status, { error: message });
    }
    note();
    // The platform tells of it too, but not every connection hears that: the line would stay on stream.
    const removed = { delete: { msgId: args.messageId }, ban: { userId: args.userId } }[action];
    const known = getPlatform(platform);
    if (removed && known) hub.onChat({ kind: 'moderation', platform: known.id, ...removed });
    return { ok: true };
  });

  route('GET /api/shield', () => ({
    ok: true,
    active: shield.isActive(),
    config: store.settings.shieldMode,
  }));
  // A missing or empty value switches the shield off. The shield's own answer is spread last, so
  // it can replace ok.
  route('POST /api/shield', async ({ body }) => ({ ok: true, ...(await shield.set(Boolean(body.enabled))) }));

  // Without a platform the line is tried as if it came from Twitch. The off flag goes along
  // because the test runs even while moderation is switched off.
  route('POST /api/bot/automod/test', ({ body }) => ({
    ...moderation.testLine(
      toText(body.text),
      toText(body.role),
      toText(body.platform) || 'twitch',
      body.autoMod,
    ),
    off: moderation.isOff(),
  }));
  // Hits alone are the default; the whole stream is returned only for an exact false.
  route('POST /api/bot/automod/replay', async ({ body }) => ({
    ...(await moderation.replay(toText(body.streamId), body.onlyHits !== false)),
    off: moderation.isOff(),
  }));

  // Two separate reasons to stop, checked in this order by both routes below: no AI in this setup
  // gives a 501, and no usable settings from ai.with gives a 400.
  const { ai } = moderation;
  const noModel = () => reply(501, { error: t('AI moderation unavailable') });
  const noKey = () => reply(400, { error: t('Save your AI key first.') });

  route('POST /api/automod/ai-test', ({ body }) => {
    if (!ai) return noModel();
    const text = toText(body.text);
    if (!text.trim()) return reply(400, { error: 'text required' });
    // The overrides let a page try values from its form, and the result is passed to moderate
    // explicitly.
    const asked = ai.with(body.overrides);
    return asked ? ai.moderate(text, asked) : noKey();
  });
  route('POST /api/bot/automod/ai-replay', ({ body }) => {
    if (!ai) return noModel();
    const asked = ai.with(body.overrides);
    if (!asked) return noKey();
    // A replay that fails is answered with state 'error', so the page can read the outcome from
    // the same field.
    return ai
      .replay(asked, {
        streamId: toText(body.streamId),
        onlyHits: body.onlyHits !== false,
        limit: body.limit,
      })
      .catch((error: Error) => reply(500, { state: 'error', error: error.message }));
  });
}
