/**
 * What Sendaro says in chat until the streamer words it. Settings hold the English wording, also those that were saved
 * whole; viewers read it in their language, and pages show what they read.
 */
import type { Words } from '../amountWords.ts';
import { msg } from '../msg.ts';
import { music } from './music.ts';
import { sendaroBot } from './sendaroBot/index.ts';

type ViewerWords = Pick<Words, 't'>;

const { commands, greetings, raid, ads, autoMod } = sendaroBot.defaults;
const REPLIES = new Set([
  ...Object.values(commands).map(({ response }) => response),
  ...[greetings.firstTime.template, raid.shoutoutTemplate, ads.startTemplate, autoMod.warn.template],
  ...autoMod.escalation.steps.map(({ message }) => message),
  ...Object.values(music.defaults.chatEvents.types).map(({ template }) => template),
]);

export const usualReply = (reply: string, { t }: ViewerWords) => (REPLIES.has(reply) ? t(reply) : reply);

const RANKS = [msg('Newcomer [rank]'), msg('Regular [rank]'), msg('Veteran [rank]'), msg('Legend [rank]')];

/** One name alone may be the streamer's choice: "Legend" is no bad name in German. */
export function usualRanks<Rank extends { name: string }>(ranks: readonly Rank[], { t }: ViewerWords) {
  const isUntouched = ranks.map(({ name }) => `${name} [rank]`).join() === RANKS.join();
  return isUntouched ? ranks.map((rank, index) => ({ ...rank, name: t(RANKS[index]!) })) : [...ranks];
}

/** What viewers earn. */
export const currencyName = (name: string, { t }: ViewerWords) =>
  !name || name === 'points' ? t('points') : name;
