/*
 * Carries a verdict of auto-moderation through to the platform, the log and the chat. The order
 * matters: the action is awaited first, then its outcome is logged, and a warning is posted only
 * if the action succeeded. Twitch is addressed by login through its own actions, other platforms
 * by user id through the shared path. A failed action is caught and logged, while an error in
 * rendering or posting the warning reaches the caller.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut, textOrNull, toText } from '#shared/settings/rules.ts';
import type { TwitchActions } from '../../adapters/index.ts';
import type { Hub, PostChat } from '../../hub/index.ts';
import type { ModAction } from '../../platforms/botRules/index.ts';
import type { Platforms } from '../../platforms/index.ts';
import { moderateOnPlatform } from './onPlatform.ts';

/** Viewers are told what they did, and not who found it. Nor are they timed out for "repeated repeated messages". */
const SAID: Partial<Record<ModAction['rule'], string>> = {
  repeat: msg('duplicate messages'),
  ai: msg('hurtful messages'),
};

export interface ActingDeps {
  platforms: Pick<Platforms, 'adapter' | 'capability'>;
  /** As the channel in which the line was written. */
  askTwitch<T>(message: ShownMessage, question: (twitch: TwitchActions) => Promise<T>): Promise<T>;
  render(
    template: string,
    message: ShownMessage,
    options: { extra: Record<string, unknown> },
  ): Promise<string>;
  postChat: PostChat;
  /** The rules run there. */
  isOn: (platform: string) => boolean;
  log: Hub['outbound']['autoMod'];
  viewerWords: { t: Translate };
}

/** Carries out what auto-moderation decided. Whatever becomes of it stands in its log. */
export function createApplyAction(deps: ActingDeps) {
  const { platforms, askTwitch, render, postChat, isOn, log, viewerWords } = deps;

  async function carryOut({ action, timeoutSec }: ModAction, message: ShownMessage, reason: string) {
    // Nothing to do on the platform, yet it counts as success: the entry is logged as ok and the
    // warning still goes out.
    if (action === 'warn') return;
    const { platform, channelId } = message;
    // With || an empty messageId falls back to msgId too, which ?? would not do.
    const messageId = toText(message.messageId || message.msgId);
    if (platform !== 'twitch') {
      const userId = toText(message.userId);
      const args = { channelId, userId, messageId, durationSec: timeoutSec, reason };
      return moderateOnPlatform(platforms, platform, action, args);
    }
    // By login: test lines have no user id.
    const login = toText(message.userName || message.user);
    await askTwitch(message, async twitch => {
      // Whatever is neither a ban nor a timeout ends as a deletion, since "warn" has already
      // returned.
      if (action === 'ban') await twitch.banUser(login, reason);
      else if (action === 'timeout') await twitch.timeoutUser(login, timeoutSec, reason);
      else await twitch.deleteMessage(messageId);
    });
  }

  return async function applyAction(
    verdict: ModAction,
    message: ShownMessage,
    extra: { aiCategory?: string; aiReason?: string } = {},
  ) {
    const { action, timeoutSec, rule, ruleLabel, offense, warn } = verdict;
    const { platform, channelId } = message;
    const user = textOrNull(message.user);
    // Put together before the action runs, so that success and failure log the same facts. The
    // seconds are kept for a timeout alone; for other actions they would mislead.
    const entry = {
      user,
      userName: textOrNull(message.userName),
      userId: textOrNull(message.userId),
      platform,
      rule,
      ruleLabel,
      offense: offense ?? null,
      action,
      timeoutSec: action === 'timeout' ? timeoutSec : null,
      text: cut(toText(message.text), 500),
      messageId: textOrNull(message.messageId || message.msgId),
      ...extra,
    };
    try {
      // A third offense against the repeat rule gives "auto-mod: repeat (#3)". Without an offense
      // number the bracket is left out.
      await carryOut(verdict, message, `auto-mod: ${rule}${offense ? ` (#${offense})` : ''}`);
    } catch (error) {
      const why = (error as Error).message;
      console.warn(`[bot/automod] ${action} on ${platform} failed:`, why);
      log.add({ ...entry, ok: false, error: why });
      return;
    }
    log.add({ ...entry, ok: true });
    if (!warn) return;
    // Rules without a wording in SAID are named by their label, which goes through the same
    // translation.
    const broken = viewerWords.t(SAID[rule] ?? ruleLabel);
    const text = await render(warn, message, {
      extra: { rule: broken, offense: offense ?? '' },
    });
    // Of what they wrote, the warning may still say their name.
    const words = { viewer: { ...message, text: '' } };
    // A function and not a value: each call reads the settings of that moment, so a warning can be
    // found outdated after it was handed over.
    const isPast = () => !isOn(platform);
    // A template may render to mere blanks, and then nothing is posted.
    if (text.trim()) await postChat(platform, text, { words, kind: 'automod', user, channelId, isPast });
  };
}
