/**
 * What Sendaro says in chat until the streamer words it. Settings hold the English wording, also those that were saved
 * whole; viewers read it in their language, and pages show what they read.
 */
import type { Words } from '../amountWords.ts';
import { msg } from '../msg.ts';
import { SITE_HOST } from '../site.ts';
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

/** As settings hold what stands in its box: the usual words go on following the viewers' language. */
export const replyToSave = (typed: string, { t }: ViewerWords) =>
  [...REPLIES].find(reply => t(reply) === typed) ?? typed;

const RANKS = [msg('Newcomer [rank]'), msg('Regular [rank]'), msg('Veteran [rank]'), msg('Legend [rank]')];
const SAVED_RANKS = RANKS.map(rank => rank.replace(' [rank]', ''));

/** One name alone may be the streamer's choice: "Legend" is no bad name in German. */
function renamed<Rank extends { name: string }>(ranks: readonly Rank[], from: string[], to: string[]) {
  const isUntouched = ranks.map(({ name }) => name).join() === from.join();
  return isUntouched ? ranks.map((rank, index) => ({ ...rank, name: to[index]! })) : [...ranks];
}
export const usualRanks = <Rank extends { name: string }>(ranks: readonly Rank[], { t }: ViewerWords) =>
  renamed(
    ranks,
    SAVED_RANKS,
    RANKS.map(rank => t(rank)),
  );
export const ranksToSave = <Rank extends { name: string }>(ranks: readonly Rank[], { t }: ViewerWords) =>
  renamed(
    ranks,
    RANKS.map(rank => t(rank)),
    SAVED_RANKS,
  );

/** What viewers earn. */
export const currencyName = (name: string, { t }: ViewerWords) =>
  !name || name === 'points' ? t('points') : name;

/** Names the app in chat, where the streamer agreed to it. */
export const creditText = ({ t }: ViewerWords) => t('Made with {site}', { site: SITE_HOST });
