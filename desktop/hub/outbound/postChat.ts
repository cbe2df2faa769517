import type { PostChatResult } from '#shared/contract/bot.ts';
import { own } from '#shared/settings/rules.ts';
import type { Platforms, Sender, SendMeta } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import type { Outbound } from './index.ts';
import type { Repeating } from './mayRepeat.ts';

/** What the bot says without being asked: the log would fill with it where it can't post, or was never set up. */
const UNASKED = new Set(['greeting', 'timer', 'credit']);

/** What a raid brings about by the hundreds. */
const CROWDED = new Set(['greeting', 'automod']);
/** Answers to one viewer, all greetings, and all warnings. */
function groupOf({ kind = '', user, words }: SendMeta) {
  if (CROWDED.has(kind)) return kind;
  const isAnswer = words !== 'ours' && words.viewer && words.viewer.kind !== 'event';
  return user && (kind === 'command' || isAnswer) ? `@${user}` : undefined;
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
  /** What is known before any wait, so that a message for a chat without a sign-in takes nobody's turn. */
  function refusal(platform: string, meta: SendMeta) {
    if (!meta.withoutBot) {
      if (!store.settings.sendaroBot.enabled) return { error: 'chat events disabled' };
      if (!isOn(platform)) return { error: `platform ${platform} disabled` };
    }
    return whyNoPost(platform, meta);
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
    const text = String(given ?? '')
      .trim()
      .replace(/@@(?=\S)/g, '@');
    if (!text) return { ok: false, error: 'empty text' };
    const { kind = 'manual', user = null, words } = meta;
    const attempt = { platform, user, kind, text };
    const failed = (why: Omit<PostChatResult, 'ok'>) => {
      chatEvents.add({ ...attempt, ok: false, error: why.error });
      return { ok: false, ...why };
    };

    const refused = refusal(platform, meta);
    const isNowhere = refused?.unsupported || refused?.notSignedIn;
    // Where nobody can post, only what was sent by hand was ever meant to arrive.
    const isUnheard = UNASKED.has(kind) || (refused?.unsupported && kind !== 'manual');
    if (isNowhere && isUnheard) return { ok: false, ...refused! };
    if (refused) return failed(refused);
    if (words !== 'ours' && !mayRepeat(platform, text, words)) {
      return failed({ error: 'would repeat filtered words', filtered: true });
    }
    const line = kind === 'manual' ? echoes.typed(platform, text) : undefined;
    try {
      await limits.slot(platform, groupOf(meta));
    } catch (error) {
      const dropped = { error: `rate limit: ${(error as Error).message}` };
      return CROWDED.has(kind) ? { ok: false, ...dropped } : failed(dropped);
    }
    echoes.note(platform, text, line);
    try {
      await send(platform, text, meta);
    } catch (error) {
      return failed({ error: (error as Error).message });
    }
    chatEvents.add({ ...attempt, ok: true });
    return { ok: true };
  };

  return {
    postChat,
    whyNoPost,
    /** A message would go out now. */
    canPost: (platform: string) =>
      store.settings.sendaroBot.enabled &&
      isOn(platform) &&
      platforms.capability(platform, 'canSend').available,
  };
}
