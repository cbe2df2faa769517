/*
 * Looks for a word of an action's chat command that a bot command answers as well, and returns the
 * obstacle to show, or null. Chats where the action's command doesn't work are dropped first, so
 * they can't cause a clash.
 */
import { actionCommand, botCommands } from '#shared/chatCommands/allCommands.ts';
import type { ChatCommand } from '#shared/chatCommands/calls.ts';
import { platformIds } from '#shared/platforms/list.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import type { Settings } from '#shared/settings/index.ts';
import { t } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';
import type { Obstacle } from '../editor/obstacles.ts';

/**
 * Only an explicit false rules a chat out; a command without these checks works in every chat.
 */
const worksOn = ({ isOn, worksOn }: ChatCommand, chat: string) =>
  isOn?.(chat) !== false && worksOn?.(chat) !== false;

/** The bot has the same command in the same chat: "!clip" would make two clips. */
export function doubledCommand(
  { id, type, params }: ActionTrigger,
  settings: Pick<Settings, 'sendaroBot'>,
): Obstacle | null {
  if (type !== 'chat_command') return null;
  const command = actionCommand(id, params);
  const chats = platformIds({ kind: 'streaming' }).filter(chat => worksOn(command, chat));
  // The same word isn't enough: if the action listens only on Twitch and the bot's command only on
  // Kick, nothing is doubled.
  const isBots = (word: string) =>
    botCommands(settings).some(
      other => other.words.includes(word) && chats.some(chat => worksOn(other, chat)),
    );
  const word = command.words.find(isBots);
  if (!word) return null;
  return {
    text: t('Sendaro Bot answers {word}, too, so both happen.', { word }),
    mend: t('Open Bot commands'),
    onMend: () => openTab('sendaroBotCommands'),
  };
}
