import { type Standing, standsOff, standsOn, whoFeeds } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { botIsOff, type Ground } from '../parts/ground.ts';

/** Viewers earn points whether the bot answers or not. */
export function loyaltyStanding({ bot, connected, patch }: Ground): Standing {
  const { points } = bot;
  if (!points.enabled) return standsOff(t('Currency is off'));
  const { names, lacks } = whoFeeds(points.platforms, connected);
  if (!names) return standsOn(t('Currency is on, but nobody can earn it yet'), lacks);
  return {
    ...standsOn(
      t('Viewers who chat on {platforms} earn {currency}', { platforms: names, currency: points.name }),
    ),
    lacks: bot.enabled ? [] : [botIsOff({ patch }, t("The bot is off, so its commands don't answer."))],
  };
}
