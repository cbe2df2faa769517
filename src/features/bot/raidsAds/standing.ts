/*
 * Sums up raids and ads for the page head, testing the reasons for silence from the most basic
 * down.
 */
import { type Standing, standsOff, standsOn } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { chooseChat, type Ground, paused } from '../parts/ground.ts';

export function raidsAdsStanding(ground: Ground): Standing {
  const { raid, ads } = ground.bot;
  const { answering, isChecking } = ground.chats;
  const isForRaids = raid.autoShoutout || raid.autoAdSnooze;
  // Comes before the check of the bot, so with all three switches off nobody is told to turn it
  // on.
  if (!isForRaids && !ads.alertOnStart) return standsOff(t('Raids and ads get no reply'));
  if (!ground.bot.enabled) return paused(ground, t('Raid and ad replies are paused'));
  // A running check counts as heard, which holds the warning back until the result is in.
  const isHeard = isChecking || answering.some(({ id }) => id === 'twitch');
  // An ad is put off without a word in chat.
  if (!isHeard && (raid.autoShoutout || ads.alertOnStart)) {
    return standsOn(t('Raid and ad replies are paused'), [
      chooseChat(t("The bot can't post in your Twitch chat yet.")),
    ]);
  }
  // At least one of the two is on by now, so the last case can only mean ads.
  return standsOn(
    isForRaids && ads.alertOnStart
      ? t('Raids are answered, and ads announced')
      : isForRaids
        ? t('Raids are answered')
        : t('Ads are announced'),
  );
}
