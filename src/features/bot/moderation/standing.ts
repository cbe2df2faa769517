/*
 * Works out the headline of the moderation page and the list of what still keeps messages from
 * being removed, with a button to mend it where there is one. Platforms are narrowed in steps:
 * those chosen, those signed in, and those where nothing stops the checks.
 */
import { own } from '#shared/settings/rules.ts';
import { type Lack, type Standing, standsOff, standsOn } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { tell } from '../../../services/pageEvents.ts';
import { namesOf } from '../general/chats.ts';
import { type Ground, paused, switchedOn } from '../parts/ground.ts';
import type { BotSettings } from '../useBot.ts';
import { FILTERS } from './filters.ts';
import { whyUnchecked } from './whyUnchecked.ts';

/**
 * AI moderation counts along with the filters, so it alone is enough for hasFilter below.
 */
export const filterCount = ({ autoMod }: BotSettings) =>
  switchedOn([...FILTERS.map(({ key }) => autoMod[key]), autoMod.ai]);

export function moderationStanding(ground: Ground): Standing {
  const { bot, patch } = ground;
  // The order matters when both switches are off: the page then says off, not paused.
  if (!bot.autoMod.enabled) return standsOff(t('Auto-mod is off'));
  if (!bot.enabled) return paused(ground, t('Auto-mod is paused'));

  const chosen = ground.platforms.filter(({ id }) => own(bot.autoMod.platforms, id) === true);
  const signedIn = chosen.filter(({ capabilities }) => capabilities.canDelete.available);
  const unchecked = whyUnchecked(bot);
  // A reason without only stops every platform. With twitch and kick signed in and only set to
  // 'kick', twitch still works.
  const working = signedIn.filter(({ id }) => !unchecked || (unchecked.only && unchecked.only !== id));

  const lacks: Lack[] = [];
  if (chosen.length === 0) lacks.push({ says: t('No platform is chosen. Switch one on below.') });
  // With no sign-in at all, every chosen platform is listed, connected or not.
  for (const view of chosen) {
    // Who has no channel there misses nothing, as long as another one is kept clean.
    if (signedIn.includes(view) || (signedIn.length > 0 && !view.runtime?.connected)) continue;
    lacks.push({
      says: t("You aren't signed in to {platform}, so nothing is removed from its chat.", {
        platform: view.label,
      }),
      way: { label: t('Sign in'), go: () => tell('sendaro:open-connections', { platform: view.id }) },
    });
  }
  if (unchecked) {
    lacks.push({
      says: unchecked.text,
      way: { label: unchecked.mend, go: () => patch(unchecked.change) },
    });
  }
  const hasFilter = filterCount(bot) > 0;
  if (!hasFilter) lacks.push({ says: t('Every filter is off. Turn one on below, like Links.') });

  const says =
    hasFilter && working.length > 0
      ? t('Auto-mod is on for {platforms}', { platforms: namesOf(working) })
      : t('Auto-mod is on, but removes nothing yet');
  return standsOn(says, lacks);
}
