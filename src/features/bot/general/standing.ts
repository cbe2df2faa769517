/*
 * Words the standing of the bot and of its greetings, from the switches and the chats that can get
 * replies. Both look at the switches first and leave the rest to inChat, with one text for each
 * case.
 */
import { own } from '#shared/settings/rules.ts';
import { type Standing, standsOff } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { type Ground, inChat, paused } from '../parts/ground.ts';
import { namesOf } from './chats.ts';

/** Whether the bot works at all. What it lacks, its page says in notes that can be put away. */
export function botStanding({ bot, chats }: Pick<Ground, 'bot' | 'chats'>): Standing {
  if (!bot.enabled) return standsOff(t('Bot is off'));
  const says = t('Bot is on, answering in {platforms}', { platforms: namesOf(chats.answering) });
  // The spread comes first, so the empty lacks replaces whatever inChat returns there.
  return { ...inChat(chats, says, t('On, but no chat can get replies yet')), lacks: [] };
}

export function greetingsStanding(ground: Ground): Standing {
  const { greetings, enabled } = ground.bot;
  if (!greetings.enabled || !greetings.firstTime.enabled) return standsOff(t('Greetings are off'));
  // Tested after the greetings' own switches, so greetings that are off read as off and not as
  // paused while the bot is off too.
  if (!enabled) return paused(ground, t('Greetings are paused'));
  const says = t('Newcomers are greeted');
  // Anything but true under the platform's id leaves the chat out.
  const where = ground.chats.answering.filter(({ id }) => own(greetings.platforms, id) === true);
  return inChat({ ...ground.chats, answering: where }, says, t("Newcomers can't be greeted yet"));
}
