/*
 * Tells for each streaming chat whether messages and events arrive now or will once the stream
 * begins. isSetUp first parts the chats: those without setup end up together in one closing info,
 * the others are judged one by one. Twitch is judged mostly by facts gathered beforehand, the rest
 * by the hub's connection state weighed against whether the streamer is live. The chat list,
 * isSetUp and the Twitch login id are shared with the check on the bot's posts, so both must agree
 * on them.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { platformIds, platformLabel } from '#shared/platforms/list.ts';
import type { ConnectionState, ConnectionStatus } from '#shared/records.ts';
import { inARow } from '#shared/written.ts';
import type { Hub } from '../../../hub/index.ts';
import type { Store } from '../../../store/index.ts';
import type { Add } from '../check.ts';
import { openPage } from '../check.ts';
import type { Facts } from '../facts/index.ts';

/** The check that says so, for all that comes of it. */
export const TWITCH_LOGIN = 'twitchlogin';

export type Chat = keyof Store['connections'];
/**
 * The cast promises that each streaming platform has an entry in store.connections. Without one,
 * reading its enabled flag in checkConnections would throw.
 */
export const CHATS = platformIds({ kind: 'streaming', order: 'chat' }) as Chat[];

/** Nothing is wrong: the platform is there once a stream begins. */
const WAITING: readonly (ConnectionState | undefined)[] = [
  'waiting_for_live',
  'waiting_for_broadcast',
  'ended',
  'idle',
  'reconnecting',
  'disconnected',
  'connecting',
  undefined,
];
/**
 * Recognizes an offline channel from wording, for errors that come without the reason 'offline'.
 * "User is not currently live" matches, and so does "isn't online" with a straight, curly or
 * missing apostrophe.
 */
const SAYS_OFFLINE =
  /isn.?t online|not online|is offline|user_?offline|not (?:currently )?live|live has ended|no (?:active )?(?:broadcast|live)/i;

/**
 * Missing texts become empty strings, so the word "undefined" is never searched.
 */
const isOffline = ({ reason, error, detail }: Partial<ConnectionStatus>) =>
  reason === 'offline' || SAYS_OFFLINE.test(`${error ?? ''} ${detail ?? ''}`);

export interface ConnectionsDeps {
  store: Pick<Store, 'connections'>;
  hub: Pick<Hub, 'platforms'> & { connections: Pick<Hub['connections'], 'status' | 'stability'> };
  t: Translate;
}

/** Whether the streamer has said whose chat is read there. */
export function isSetUp(
  { store, hub }: Pick<ConnectionsDeps, 'store'> & { hub: Pick<Hub, 'platforms'> },
  chat: Chat,
) {
  // The evidence differs by platform: a name for TikTok and Kick, the switch itself for Facebook,
  // a sign-in for the rest. A Facebook that is switched off therefore lands in the "Not set up"
  // list, whereas a switched-off Kick with a channel is passed over silently.
  const { tiktok, kick, facebook } = store.connections;
  if (chat === 'tiktok') return Boolean(tiktok.username);
  if (chat === 'kick') return Boolean(kick.channel);
  return chat === 'facebook' ? facebook.enabled : hub.platforms.runtime(chat).authed;
}

/** Whether chat and events arrive, or will once the stream begins. */
export function checkConnections(deps: ConnectionsDeps, { live, twitch }: Facts, add: Add) {
  const { store, hub, t } = deps;
  const { status: statusOf, stability } = hub.connections;
  const fix = openPage('platforms', t);

  function checkTwitch() {
    const { state, error } = statusOf('twitch') ?? {};
    // A refused login comes first and ends the Twitch check, because a lost connection or missing
    // permission would only repeat it. The id lets other results name this one as their cause.
    if (twitch.isRefused) {
      const detail = t(
        "Twitch rejects the saved login, so chat, events and redeems won't come in. Click Platforms at the top, then Reconnect next to Twitch.",
      );
      return add('fail', t('Twitch login expired'), { detail, fix, id: TWITCH_LOGIN });
    }
    if (!twitch.isOn) {
      const detail = t('Turn Twitch on in Platforms.');
      add('warn', t('Twitch chat & events are switched off'), { detail, fix });
    } else if (state !== 'connected') {
      const detail =
        error ||
        t("Twitch chat and events aren't coming in. Open Platforms and switch Twitch off, then on again.");
      add('fail', t("Twitch isn't connected"), { detail, fix });
    } else if (twitch.sendsChat === false) {
      // Needs an explicit false. While it isn't known whether chat is being sent, the connection
      // still passes.
      const detail = t(
        "Twitch accepted your login but isn't sending chat messages to Sendaro. Open Platforms, switch Twitch off, then on again.",
      );
      add('fail', t("Twitch is connected but chat isn't coming in"), { detail, fix });
    } else add('pass', t('Twitch chat & events connected'));

    // Judged apart from the connection, so a connected Twitch can get both a pass and this
    // warning.
    if (twitch.lacksPermission) {
      const detail = t('Twitch needs your OK for a few more things. Open Platforms and reconnect Twitch.');
      add('warn', t('Twitch login is missing permissions'), { detail, fix });
    }
  }

  function checkOther(chat: Chat) {
    const label = platformLabel(chat);
    // A chat that the hub has no status for gets an undefined state, which WAITING includes.
    // Before the stream it is promised for later; during the stream it is a warning.
    const status: Partial<ConnectionStatus> = statusOf(chat) ?? {};
    const { state, error } = status;
    const words = { label };
    // Shared by two cases that are normal before going live: an error that only says the channel
    // is offline, and a state listed in WAITING.
    const later = () =>
      add('info', t('{label} will connect when you go live there', words), {
        detail: t('{label} only accepts a connection once your stream is live.', words),
      });

    if (state === 'connected') {
      // Drops don't spoil the pass; they only fill its detail when the connection counts as
      // unstable.
      const { unstable, count } = stability(chat);
      const drops = t('It dropped and reconnected {count} times in the last 5 minutes.', { count });
      add('pass', t('{label} connected', words), { detail: unstable ? drops : '' });
    } else if (state === 'needs_auth') {
      const detail = error || t('Your login expired. Reconnect it in Platforms.');
      add('fail', t('{label} needs to be reconnected', words), { detail, fix });
    } else if (state === 'error' && isOffline(status)) {
      // The offline test has to stand before the general error branch, or a channel that simply
      // isn't live yet would be reported as a failure. Once the streamer is live it becomes a
      // warning without a button, since the remedy is to start the broadcast there.
      if (!live) return later();
      const detail = t(
        "You're live elsewhere, but {label} reports no broadcast. Its chat and events start once you go live there.",
        words,
      );
      add('warn', t("{label} isn't live", words), { detail });
    } else if (state === 'error') {
      add('fail', t("{label} can't connect", words), { detail: error ?? '', fix });
    } else if (!live && WAITING.includes(state)) later();
    else add('warn', t("{label} isn't connected", words), { detail: error ?? '', fix });
  }

  const missing = CHATS.filter(chat => !isSetUp(deps, chat));
  for (const chat of CHATS) {
    if (missing.includes(chat)) continue;
    // Twitch goes ahead without a look at its switch here, because checkTwitch has a warning of
    // its own for being switched off.
    if (chat === 'twitch') checkTwitch();
    // One that is switched off won't connect, as the streamer wants it.
    else if (store.connections[chat].enabled) checkOther(chat);
  }
  if (missing.length === 0) return;
  add('info', t('Not set up: {value}', { value: inARow(missing.map(platformLabel)) }), {
    detail: t('Connect them in Platforms whenever you want to use them.'),
  });
}
