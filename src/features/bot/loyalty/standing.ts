import { own } from '#shared/settings/rules.ts';
import { type Standing, standsOff, standsOn } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { namesOf } from '../general/chats.ts';
import { botIsOff, type Ground } from '../parts/ground.ts';

/** Viewers earn points whether the bot answers or not. */
export function loyaltyStanding({ bot, platforms, patch }: Ground): Standing {
  const { points } = bot;
  if (!points.enabled) return standsOff(t('Currency is off'));
  const earning = platforms.filter(({ id }) => own(points.platforms, id) === true);
  if (earning.length === 0) {
    return standsOn(t('Currency is on, but nobody can earn it'), [
      { says: t('No platform is chosen. Switch one on below.') },
    ]);
  }
  const says = t('Viewers who chat on {platforms} earn {currency}', {
    platforms: namesOf(earning),
    currency: points.name,
  });
  return standsOn(
    says,
    bot.enabled ? [] : [botIsOff({ patch }, t("The bot is off, so its commands don't answer."))],
  );
}
