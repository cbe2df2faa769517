/*
 * Sums up in one line how the commands stand, for the head of the tab. All off comes first, then a
 * paused bot, and only then the count of commands that can answer in the chats at hand.
 */
import { cmdAllowsPlatform, worksOn } from '#shared/commandWords.ts';
import { type Standing, standsOff } from '../../../components/page/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { namesOf } from '../general/chats.ts';
import { type Ground, inChat, paused, switchedOn } from '../parts/ground.ts';
import type { BotSettings } from '../useBot.ts';

export const commandCount = ({ commands, customCommands }: BotSettings) =>
  switchedOn([...Object.values(commands), ...customCommands]);

export function commandsStanding(ground: Ground): Standing {
  const { bot, chats } = ground;
  const count = commandCount(bot);
  if (count === 0) return standsOff(t('All commands are off'));
  if (!bot.enabled) return paused(ground, t('Commands are paused'));
  // Some work on Twitch alone, others where the streamer wants them.
  const { commands, customCommands } = bot;
  // Only chats where the bot answers count. With none, some() is false for each command and the
  // count is 0.
  const ids = chats.answering.map(({ id }) => id);
  // A command is kept once if it works in at least one chat, so one that works in three still adds
  // 1. Those switched off are still in here; switchedOn leaves them out below.
  const answering = [
    ...Object.values(commands).filter(command => ids.some(id => worksOn(command, id))),
    ...customCommands.filter(command => ids.some(id => cmdAllowsPlatform(command, id))),
  ];
  const says = tp(
    switchedOn(answering),
    '{count} command answers in {platforms}',
    '{count} commands answer in {platforms}',
    { platforms: namesOf(chats.answering) },
  );
  return inChat(chats, says, t("Commands can't answer yet"));
}
