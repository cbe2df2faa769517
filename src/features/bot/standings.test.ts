/*
 * Checks the head line of several bot pages against settings and sign-ins, without rendering
 * anything. Each row of the table names a standing function, the platforms signed in to, the
 * settings that differ from the defaults and the expected outcome as one string. The ground is
 * assembled from the real defaults and built-in platform views, so a change to either can alter
 * what the rows expect.
 */
import { expect, test } from 'vitest';
import { builtInViews, type PlatformView } from '#shared/platforms/platformViews.ts';
import { sendaroBot } from '#shared/settings/sendaroBot/index.ts';
import { t } from '../../i18n/index.ts';
import { commandsStanding } from './commands/standing.ts';
import { chatsOf } from './general/chats.ts';
import { loyaltyStanding } from './loyalty/standing.ts';
import { moderationStanding } from './moderation/standing.ts';
import type { Ground } from './parts/ground.ts';
import { raidsAdsStanding } from './raidsAds/standing.ts';
import type { BotSettings } from './useBot.ts';

const { defaults } = sendaroBot;
/**
 * One filter is forced on, so these rows don't hinge on which filters are on by default.
 */
const links = { ...defaults.autoMod.blockLinks, enabled: true };
/**
 * The given fields come last and win, so a row can change the trusted role and keep the rest.
 */
const modOn = (fields: Partial<BotSettings['autoMod']> = {}) => ({
  autoMod: { ...defaults.autoMod, enabled: true, blockLinks: links, ...fields },
});
const points = { ...defaults.points, enabled: true };

/** With chat read everywhere, and a sign-in where the list says so. */
function ground(signedIn: readonly string[], bot: Partial<BotSettings>): Ground {
  const views: PlatformView[] = builtInViews(t).map(view => {
    const authed = signedIn.includes(view.id);
    // A sign-in can't add what a platform lacks: available needs both, so an unsupported ability
    // stays unavailable even when signed in.
    const known = ({ supported }: { supported: boolean }) => ({
      supported,
      available: supported && authed,
      reason: '',
    });
    const { canSend, canDelete } = view.capabilities;
    return {
      ...view,
      runtime: { enabled: true, connected: true, authed },
      capabilities: { ...view.capabilities, canSend: known(canSend), canDelete: known(canDelete) },
    };
  });
  // Rows that name no platforms get Twitch alone, whatever the defaults say.
  const { platforms = { twitch: true } } = bot;
  // Uses the real chatsOf, so a chat answers here under the same rule that function applies
  // elsewhere.
  const answering = chatsOf(platforms, views, null).filter(({ on, state }) => on && state === 'ok');
  // The bot is on unless a row says otherwise, because the row's settings are spread after
  // enabled.
  return {
    bot: { ...defaults, enabled: true, ...bot, platforms } as BotSettings,
    chats: { answering, isChecking: false },
    platforms: views,
    connected: ['twitch', 'kick'],
    // Does nothing, since the test reads the labels of the remedies but never calls them.
    patch: () => {},
  };
}

// In the third row chat is read on Kick without a sign-in there, so auto-mod counts for Twitch
// only and the remedy is to sign in.
test.each([
  [moderationStanding, ['twitch'], {}, 'neutral: Auto-mod is off'],
  [moderationStanding, ['twitch', 'kick'], modOn(), 'success: Auto-mod is on for Twitch and Kick'],
  [moderationStanding, ['twitch'], modOn(), 'warning: Auto-mod is on for Twitch > Sign in'],
  [moderationStanding, ['kick'], { ...modOn(), enabled: false }, 'neutral: Auto-mod is paused > Turn on bot'],
  [
    moderationStanding,
    ['twitch', 'kick'],
    modOn({ permitRole: 'follower' }),
    'warning: Auto-mod is on for Kick > Check who really follows',
  ],
  [
    moderationStanding,
    ['twitch', 'kick'],
    modOn({ permitRole: 'everyone' }),
    'warning: Auto-mod is on, but removes nothing yet > Trust subs and mods only',
  ],
  [commandsStanding, [], {}, "warning: Commands can't answer yet > Choose a chat"],
  [commandsStanding, ['twitch'], {}, 'success: 22 commands answer in Twitch'],
  // Neither clips, follow ages nor ads.
  [commandsStanding, ['youtube'], { platforms: { youtube: true } }, 'success: 19 commands answer in YouTube'],
  [loyaltyStanding, ['twitch'], { points }, 'success: Viewers who chat on Twitch earn points'],
  [
    loyaltyStanding,
    ['twitch'],
    { points, enabled: false },
    'success: Viewers who chat on Twitch earn points > Turn on bot',
  ],
  [
    loyaltyStanding,
    ['kick'],
    { points: { ...points, platforms: { twitch: false } } },
    'warning: Currency is on, but nobody can earn it yet > Turn on Twitch and Kick',
  ],
  [raidsAdsStanding, ['kick'], {}, 'warning: Raid and ad replies are paused > Choose a chat'],
] as const)('%o, signed in to %j', (standing, signedIn, bot, expected) => {
  const { tone, says, lacks } = standing(ground(signedIn, bot as Partial<BotSettings>));
  // Tone and sentence come first, then the label of each remedy in order, as in 'neutral: Auto-mod
  // is paused > Turn on bot'. A lack without a way would leave a bare ' > ' and fail the row.
  expect([`${tone}: ${says}`, ...lacks.map(({ way }) => way?.label)].join(' > ')).toBe(expected);
});
