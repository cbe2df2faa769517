import type { PostChatResult } from '#shared/contract/bot.ts';
import { rolesOf } from '#shared/roles.ts';
import { own } from '#shared/settings/rules.ts';
import { fitLine } from '../../platforms/botRules/index.ts';
import type { Platforms, Sender, SendMeta } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import type { Outbound } from './index.ts';
import type { Repeating } from './mayRepeat.ts';
import { NoLongerWanted } from './sendLimits.ts';
import { createTakenBack } from './takenBack.ts';

/** What the bot says without being asked: the log would fill with it where it can't post, or was never set up. */
const UNASKED = new Set(['greeting', 'timer', 'credit']);

const NOT_OPEN = { error: 'no active live chat', notOpen: true };

/** By the streamer. */
const isTyped = ({ kind = 'manual' }: SendMeta) => kind === 'manual';

/** The viewer whose line it answers. */
const askerOf = ({ words }: SendMeta) =>
  words !== 'ours' && words.viewer && words.viewer.kind !== 'event' ? words.viewer : null;

/** The streamer has called a command, and waits for what it says. */
const answersStreamer = ({ words }: SendMeta) =>
  words !== 'ours' && words.viewer?.kind !== 'event' && rolesOf(words.viewer ?? {}).broadcaster;

/** What a raid brings about by the hundreds. */
const CROWDED = new Set(['greeting', 'automod']);
/** Answers to one viewer, all greetings, and all warnings. */
function groupOf(meta: SendMeta) {
  const { kind = '', user } = meta;
  if (CROWDED.has(kind)) return kind;
  return user && (kind === 'command' || askerOf(meta)) ? `@${user}` : undefined;
}

/** Never fails: why a message didn't go out is its answer. */
export type PostChat = (platform: string, text: string, meta: SendMeta) => Promise<PostChatResult>;

interface Deps {
  store: Pick<Store, 'settings'>;
  platforms: Pick<Platforms, 'get' | 'capability' | 'adapter'>;
  outbound: Pick<Outbound, 'limits' | 'echoes' | 'chatEvents'>;
  mayRepeat: Repeating['mayRepeat'];
}

/** The one way by which the app posts in a live chat. */
export function createPostChat({ store, platforms, outbound, mayRepeat }: Deps) {
  const { limits, echoes, chatEvents } = outbound;
  const { whileWaiting, takeBack } = createTakenBack();
  const isOn = (platform: string) => Boolean(own(store.settings.sendaroBot.platforms, platform));

  /** Why no message goes out there, whether the bot is on or off; null when it would. */
  function whyNoPost(platform: string, sender: Sender = {}): Omit<PostChatResult, 'ok'> | null {
    if (platforms.get(platform)) {
      const { supported, reason } = platforms.capability(platform, 'canSend');
      if (!supported) return { error: reason, unsupported: true };
    }
    const blocked = platforms.adapter(platform)?.sendBlocked?.(sender);
    return blocked ? { error: blocked, notSignedIn: true } : null;
  }
  /** The streamer has switched off what the bot says there. */
  function whyOff(platform: string, { withoutBot }: SendMeta) {
    if (withoutBot) return null;
    if (!store.settings.sendaroBot.enabled) return { error: 'chat events disabled' };
    return isOn(platform) ? null : { error: `platform ${platform} disabled` };
  }
  /**
   * What is known before any wait, so that a message for a chat without a sign-in takes nobody's turn. Where nobody can
   * post, no switch helps.
   */
  function refusal(platform: string, meta: SendMeta): Omit<PostChatResult, 'ok'> | null {
    const why = whyNoPost(platform, meta);
    if (why?.unsupported) return why;
    // Its connector knows better why, and tells whoever has typed something.
    return whyOff(platform, meta) ?? why ?? (isClosed(platform, meta) && !isTyped(meta) ? NOT_OPEN : null);
  }
  const openChat = (platform: string, meta: SendMeta) => platforms.adapter(platform)?.openChat?.(meta);
  const isClosed = (platform: string, meta: SendMeta) => openChat(platform, meta) === '';

  function turnOf(platform: string, meta: SendMeta) {
    const chat = openChat(platform, meta);
    return whileWaiting(meta, isTakenBack =>
      limits.slot(platform, {
        isAhead: isTyped(meta) || meta.isAhead,
        isAnswer: answersStreamer(meta),
        yields: meta.yields || meta.kind === 'greeting',
        group: groupOf(meta),
        isPast() {
          const now = openChat(platform, meta);
          const isNextStream = Boolean(chat && now) && now !== chat;
          const isOff = whyOff(platform, meta) !== null;
          return isOff || isNextStream || isTakenBack() || meta.isPast?.() === true;
        },
      }),
    );
  }

  async function send(platform: string, text: string, meta: SendMeta) {
    try {
      const adapter = platforms.adapter(platform);
      if (!adapter?.sendChat) throw new Error(`no chat-send implementation for ${platform}`);
      await adapter.sendChat(text, meta);
    } finally {
      limits.markSent(platform);
    }
  }

  const postChat: PostChat = async (platform, given, meta) => {
    // YouTube's names begin with an @, and so do the texts that address somebody.
    const whole = String(given ?? '')
      .trim()
      .replace(/@@(?=\S)/g, '@');
    if (!whole) return { ok: false, error: 'empty text' };
    const text = fitLine(platform, whole);
    const { kind = 'manual', user = null, words } = meta;
    const attempt = { platform, user, kind, text };
    const failed = (why: Omit<PostChatResult, 'ok'>) => {
      chatEvents.add({ ...attempt, ok: false, error: why.error });
      return { ok: false, ...why };
    };

    const refused = refusal(platform, meta);
    const { unsupported, notSignedIn, notOpen } = refused ?? {};
    // Where nobody can post, only what was sent by hand was ever meant to arrive.
    const isUnheard = notOpen || (unsupported && !isTyped(meta)) || (notSignedIn && UNASKED.has(kind));
    if (isUnheard) return { ok: false, ...refused };
    if (refused) return failed(refused);
    if (words !== 'ours' && !mayRepeat(platform, text, words)) {
      return failed({ error: 'would repeat filtered words', filtered: true });
    }
    const asker = askerOf(meta);
    const line = echoes.lineFor(platform, whole, {
      isTyped: isTyped(meta),
      all: meta.chats,
      asker: asker ? `${asker.platform} ${asker.user}` : '',
    });
    try {
      await turnOf(platform, meta);
    } catch (error) {
      if (line.isTyped) return failed(whyOff(platform, meta) ?? NOT_OPEN);
      const dropped = {
        error: `rate limit: ${(error as Error).message}`,
        ...(meta.yields && { crowdedOut: true }),
      };
      const isMissed = !meta.yields && !CROWDED.has(kind) && !(error instanceof NoLongerWanted);
      return isMissed ? failed(dropped) : { ok: false, ...dropped };
    }
    echoes.note(platform, text, line);
    try {
      await send(platform, text, meta);
    } catch (error) {
      const why = { error: (error as Error).message };
      line.chats.delete(platform);
      line.goesTo.delete(platform);
      // The stream has ended meanwhile.
      return line.isTyped || !isClosed(platform, meta) ? failed(why) : { ok: false, ...why };
    }
    chatEvents.add({ ...attempt, ok: true });
    return { ok: true };
  };

  return {
    postChat,
    takeBack,
    whyNoPost,
    /** A message would go out now. */
    canPost: (platform: string) =>
      store.settings.sendaroBot.enabled &&
      isOn(platform) &&
      platforms.capability(platform, 'canSend').available,
  };
}
