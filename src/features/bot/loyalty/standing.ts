/*
 * Works out the status line for the head of the loyalty page, along with any shortcomings and the
 * button that mends each. The checks go from the broadest down: currency off, then nobody able to
 * earn, then the normal sentence.
 */
import type { PlatformId } from '#shared/platforms/ids.ts';
import { currencyName } from '#shared/settings/usualWords.ts';
import { type Standing, standsOff, standsOn, whoFeeds } from '../../../components/page/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { botIsOff, type Ground } from '../parts/ground.ts';

/** Where viewers can earn. */
export const EARN_ON = ['twitch', 'tiktok', 'kick', 'youtube'] as const satisfies readonly PlatformId[];

/** Viewers earn points whether the bot answers or not. */
export function loyaltyStanding({ bot, connected, patch }: Ground): Standing {
  const { points } = bot;
  if (!points.enabled) return standsOff(t('Currency is off'));
  // Only connected platforms count as places to earn, even if others are turned on in the
  // settings.
  const earning = EARN_ON.filter(id => connected.includes(id));
  const { names, lacks } = whoFeeds(points.platforms, earning, others => ({
    says: t("Viewers on {platforms} don't earn anything yet.", { platforms: others }),
    way: {
      label: t('Turn on {name}', { name: others }),
      go: () => {
        // Turns on every connected platform in EARN_ON and leaves the others as set. With twitch
        // and kick connected and `{ twitch: true, youtube: false }` stored, kick becomes true and
        // youtube stays false.
        const platforms = { ...points.platforms, ...Object.fromEntries(earning.map(id => [id, true])) };
        patch({ points: { ...points, platforms } });
      },
    },
  }));
  // No names means that no connected platform is turned on for earning.
  if (!names) return standsOn(t('Currency is on, but nobody can earn it yet'), lacks);
  return {
    ...standsOn(
      t('Viewers who chat on {platforms} earn {currency}', {
        platforms: names,
        currency: currencyName(points.name, viewerWords),
      }),
    ),
    lacks: bot.enabled ? [] : [botIsOff({ patch }, t("The bot is off, so its commands don't answer."))],
  };
}
