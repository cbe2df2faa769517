/*
 * Sums up in one line how the timers stand, for the head of the page. It goes through the reasons
 * for not posting first, and names the chats once none of them applies.
 */
import { type Standing, standsOff } from '../../../components/page/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { namesOf } from '../general/chats.ts';
import { type Ground, inChat, paused } from '../parts/ground.ts';
import type { BotSettings } from '../useBot.ts';

/** One without words posts nothing. */
export const runningTimers = ({ timers }: BotSettings) =>
  timers.filter(({ enabled, messages }) => enabled && messages.some(text => text.trim()));

/**
 * The order decides which reason is told. Two stored timers that are both switched off give "No
 * timer is running" even while the bot is off too; the pause is told once at least one timer could
 * post.
 */
export function timersStanding(ground: Ground): Standing {
  const { bot, chats } = ground;
  const { length } = runningTimers(bot);
  if (length === 0) {
    return standsOff(bot.timers.length > 0 ? t('No timer is running [bot]') : t('No timers yet [bot]'));
  }
  if (!bot.enabled) return paused(ground, t('Timers are paused'));
  const says = tp(length, '{count} timer posts in {platforms}', '{count} timers post in {platforms}', {
    platforms: namesOf(chats.answering),
  });
  return inChat(chats, says, t("Timers can't post yet"));
}
