/*
 * Signs the streamer and the bot account in and out of Twitch, and changes the chat as the
 * streamer. A sign-in issues a state and opens the browser; Twitch sends it to the callback page,
 * which reports to the complete or the declined route. There the state is used up and tells which
 * of the two accounts was meant. The chat routes share one helper that calls Twitch with the
 * streamer's stored key and passes its refusals on.
 */
import type { Express } from 'express';
import type { TwitchChatModes } from '#shared/contract/twitch.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { TwitchAuth } from '../../connectors/twitchAuth.ts';
import type { TwitchSignIns } from '../../signIns/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { sendCallbackPage } from './callbackPage.ts';
import { notInThisCopy, olderSignIn, startViaAccount } from './startSignIn.ts';

interface Deps {
  ground: Ground;
  twitch: TwitchSignIns;
  auth: TwitchAuth;
}

/** All that the streamer's own bot account is for. */
const BOT_SCOPES = ['user:write:chat', 'user:read:email'];

/**
 * The only fields of a request that go on to Twitch; satisfies makes the compiler refuse a name
 * the contract doesn't have.
 */
const CHAT_MODES = [
  'emote_mode',
  'follower_mode',
  'follower_mode_duration',
  'slow_mode',
  'slow_mode_wait_time',
  'subscriber_mode',
  'unique_chat_mode',
] satisfies (keyof TwitchChatModes)[];

export function mountTwitchRoutes(route: Route, app: Express, { ground, twitch, auth }: Deps) {
  const { store, hub, pending, account, shell, crashLogger, language, t } = ground;

  // Gives null once the browser has been opened, or an answer for the client if there is no client
  // id, so callers continue with ??. The state is issued for one flow, which later tells the two
  // sign-ins apart.
  async function openTwitch(flow: 'user' | 'bot', scopes?: readonly string[]) {
    const clientId = twitch.ownClientId();
    if (!clientId) return notInThisCopy('Twitch', t);
    await shell.openExternal(auth.buildAuthorizeUrl(clientId, pending.issue(flow), scopes));
    return null;
  }

  route('POST /api/twitch/auth/start', async () => {
    // An answer from startViaAccount settles it, and Twitch isn't opened from here. Only if both
    // give nothing does the route report opened.
    const elsewhere = (await startViaAccount('twitch', ground)) ?? (await openTwitch('user'));
    return elsewhere ?? ({ ok: true, opened: true } as const);
  });
  route('POST /api/twitch/bot/auth/start', async () => (await openTwitch('bot', BOT_SCOPES)) ?? { ok: true });

  app.get('/twitch-callback', (_req, res) => {
    const close = t('You can close this tab.');
    const title = t("Twitch didn't finish signing in");
    const text = t('Nothing changed. Go back to Sendaro and press Twitch again.');
    const unfinished = { title, text: `${text}\n${close}` };
    // The key comes back behind the #, a part that browsers don't send to a server. So the page
    // has to read it there and post it to the complete route.
    sendCallbackPage(res, {
      language: language(),
      title: t('Twitch sign-in'),
      waiting: { title: t('Connecting'), text: t('Talking to Sendaro.') },
      wants: { name: 'access_token', from: 'hash' },
      complete: '/api/twitch/auth/complete',
      declined: '/api/twitch/auth/declined',
      done: {
        title: t('Twitch connected'),
        text: t('Signed in as {name}. You can close this tab and go back to Sendaro.'),
        names: ['display_name', 'login'],
      },
      refused: {
        title: t("Twitch wasn't connected"),
        text: `${t('You chose not to allow access on Twitch, so nothing changed. Go back to Sendaro to try again or pick another platform.')}\n${close}`,
      },
      turnedDown: unfinished,
      missing: unfinished,
      failed: { title, text },
    });
  });

  route('POST /api/twitch/auth/declined', ({ body: { state, error } }) => {
    // Consuming uses the state up, and find stops at the flow it was issued for. An unknown or
    // used state matches neither, and then nothing is broadcast.
    const flow = (['user', 'bot'] as const).find(one => pending.consume(one, state));
    if (!flow) return { ok: false };
    // Only access_denied means that the user said no; other errors are reported as failed.
    const reason = toText(error).includes('access_denied') ? 'declined' : 'failed';
    hub.broadcast('twitchAuthDeclined', { flow, reason });
    return { ok: true };
  });
  route('POST /api/twitch/auth/complete', async ({ body }) => {
    const token = toText(body.access_token);
    // Both checks come before the state is consumed, so an incomplete post doesn't use up a
    // sign-in that is still under way.
    if (!token) return reply(400, { error: 'missing token' });
    if (!body.state) return reply(400, { error: 'missing state' });
    // The state alone decides whose key this is. It is consumed before the key is completed, so a
    // second post with the same state finds nothing and ends at olderSignIn.
    if (pending.consume('bot', body.state)) return { ok: true, user: await twitch.completeBotAuth(token) };
    if (pending.consume('user', body.state)) return { ok: true, user: await twitch.completeAuth(token) };
    return olderSignIn(t);
  });

  route('POST /api/twitch/auth/disconnect', async () => {
    try {
      await twitch.signOut();
    } catch (error) {
      return reply(400, { error: (error as Error).message });
    }
    return { ok: true, twitchAuth: twitch.safeAuthSnapshot() };
  });
  route('POST /api/twitch/bot/auth/disconnect', async () => {
    await twitch.signOutBot();
    return { ok: true, twitchBotAuth: twitch.botAuthSnapshot() };
  });

  route('POST /api/twitch/events/toggle', async ({ body }) => {
    store.updateTwitchAuth({ eventsEnabled: Boolean(body.enabled) });
    // It takes no argument, so the switch has to be saved before this call.
    await twitch.applyTwitchEvents();
    // The switch covers the streamer's other Twitch accounts too.
    account()?.reconcile().catch(crashLogger.logFail('account.reconcile'));
    return { ok: true, twitchAuth: twitch.safeAuthSnapshot() };
  });

  /** As the streamer, in their own channel. */
  async function ask<T>(method: string, path: string, answer: (rows: unknown[]) => T, json?: object) {
    const { tokens, user } = store.twitchAuth;
    // The key alone isn't enough: the user id fills both broadcaster_id and moderator_id below, as
    // streamers moderate their own channel.
    if (!tokens?.access_token || !user?.user_id) return reply(400, { error: t('Twitch not connected') });
    const query = new URLSearchParams({ broadcaster_id: user.user_id, moderator_id: user.user_id });
    const { status, body } = await auth.helix(twitch.clientId(), tokens.access_token, `${path}?${query}`, {
      method,
      json,
    });
    if (status >= 200 && status < 300) return answer(itemsOf(own(body, 'data')));
    // Twitch's status is passed on with its message or, if that is empty, with a text such as HTTP
    // 500.
    return reply(status, { error: toText(own(body, 'message')) || `HTTP ${status}` });
  }
  // Twitch wraps the settings in a list; an empty one gives null.
  const settings = ([first]: unknown[]) =>
    ({ ok: true, settings: (first ?? null) as TwitchChatModes | null }) as const;

  route('POST /api/twitch/chat/clear', () =>
    ask('DELETE', '/moderation/chat', () => ({ ok: true }) as const),
  );
  route('GET /api/twitch/chat/settings', () => ask('GET', '/chat/settings', settings));
  route('POST /api/twitch/chat/settings', ({ body }) => {
    // The test is whether a field was sent, not whether it is true: slow_mode set to false must
    // get through to switch the mode off, while a mode that wasn't sent stays out and is left as
    // it is.
    const modes = CHAT_MODES.filter(mode => Object.hasOwn(body, mode)).map(mode => [mode, body[mode]]);
    return ask('PATCH', '/chat/settings', settings, Object.fromEntries(modes));
  });
}
