/*
 * Reports on the channel's rewards and on whether a song request by reward would work from redeem
 * to refund. The overview of rewards always comes first, even with music off; the song part
 * follows only when music is on. For that, findReward picks the reward that the settings mean,
 * troublesOf lists what is wrong with it, and checkSongReward merges the list into one result.
 * Spotify is checked last, for requests by chat command too.
 */
import type { CheckStatus } from '#shared/contract/preflight.ts';
import { takesRedeems } from '#shared/music/rules.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import type { Settings } from '#shared/settings/index.ts';
import { inARow } from '#shared/written.ts';
import type { Add } from '../check.ts';
import { openPage } from '../check.ts';
import type { Facts } from '../facts/index.ts';
import type { Reward, Rewards } from '../facts/twitchFacts.ts';
import { TWITCH_LOGIN } from './connections.ts';
import { checkSpotify, type SpotifyDeps } from './spotify.ts';

export interface RewardsDeps extends SpotifyDeps {
  t: Translate;
  tp: TranslateCount;
}

type Music = Settings['music'];

/** As a redeem is compared with it: by title, unless the streamer chose otherwise. */
function findReward({ redeemMatch, redeemRewardId, redeemRewardTitle }: Music, { all }: Rewards) {
  // Titles are compared without outer spaces or case, so " Song Request " finds "song request".
  // Ids must match exactly.
  const plain = (title: string) => title.trim().toLowerCase();
  const isById = redeemMatch === 'id';
  const wanted = isById ? redeemRewardId : plain(redeemRewardTitle);
  const reward = all.find(({ id, title }) => (isById ? id : plain(title)) === wanted);
  // Tells "nothing chosen" from "chosen but gone", which get different failures. The caller must
  // look at isChosen before it looks at the reward.
  return { isChosen: wanted !== '', reward };
}

/** What keeps a song request from being redeemed, served or refunded. */
function troublesOf(music: Music, reward: Reward, t: Translate): [CheckStatus, string][] {
  const refunds = music.redeemRefundOnFailure;
  const { isEnabled, isPaused, asksForText, skipsQueue, isCoolingDown } = reward;
  const turnedOff = music.redeemHideWhenPaused
    ? t(
        'is turned off on Twitch. Sendaro turns it back on when music is on, so switch Music off and on again',
      )
    : t('is turned off on Twitch');
  // Each row holds a severity, whether it applies, and a text that continues the reward's label.
  // Paused and cooling down are mentioned only for an enabled reward, so one that is turned off
  // isn't also called paused.
  const troubles: [CheckStatus, boolean, string][] = [
    ['fail', !isEnabled, turnedOff],
    ['fail', isEnabled && isPaused, t("is paused on Twitch, so viewers can't use it")],
    [
      'fail',
      !asksForText,
      t(
        'doesn\'t ask viewers to type anything, so there\'s no song to look up (turn on "Require Viewer to Enter Text" on Twitch)',
      ),
    ],
    ['warn', skipsQueue && refunds, t("skips Twitch's request queue, so failed requests can't be refunded")],
    [
      'warn',
      refunds && !music.redeemManaged,
      t("wasn't made by Sendaro, so failed requests can't be refunded automatically"),
    ],
    ['info', isEnabled && !isPaused && isCoolingDown, t('is cooling down right now')],
  ];
  // Keeps the rows that apply, in table order, and drops their flag.
  return troubles.flatMap(([status, isSo, text]): [CheckStatus, string][] => (isSo ? [[status, text]] : []));
}

/** The channel's rewards, and whether viewers get the songs that they ask for. */
export async function checkRewards(deps: RewardsDeps, facts: Facts, add: Add) {
  const { t, tp } = deps;
  const { settings, twitch } = facts;
  const { music } = settings;
  const { rewards } = twitch;
  const fix = openPage('musicRequests', t);

  function checkOverview() {
    if (!twitch.isSignedIn) {
      return add('info', t('Twitch not connected'), { detail: t("Channel-point rewards can't be checked.") });
    }
    // Being signed out has returned already, so a missing list means that Twitch didn't give it.
    // If the login was refused, the warning points to that as its cause.
    if (!rewards) {
      const detail = t(
        "Twitch didn't share your reward list. Channel points only work for Twitch Affiliates and Partners. If that's you, reconnect Twitch in Platforms and say yes to everything.",
      );
      return add('warn', t("Couldn't read your channel-point rewards"), {
        detail,
        fix: openPage('platforms', t),
        causedBy: twitch.isRefused ? TWITCH_LOGIN : undefined,
      });
    }
    const { all } = rewards;
    // A reward that is both turned off and paused counts only as turned off, so the three numbers
    // add up. Of 10 rewards with 2 off and 3 of the others paused, 5 are active.
    const paused = all.filter(({ isEnabled, isPaused }) => isEnabled && isPaused);
    const disabled = all.filter(({ isEnabled }) => !isEnabled).length;
    const detail = t('{active} active, {paused} paused, {disabled} turned off. {managed} made by Sendaro.', {
      active: all.length - paused.length - disabled,
      paused: paused.length,
      disabled,
      managed: rewards.own.length,
    });
    const label = tp(
      all.length,
      '1 channel-point reward on Twitch',
      '{count} channel-point rewards on Twitch',
    );
    add('pass', label, { detail });
    if (paused.length === 0) return;
    const value = inARow(paused.map(({ title }) => title));
    add('info', t('Paused rewards: {value}', { value }), {
      detail: t('Viewers can see but not redeem these.'),
    });
  }

  function checkSongReward(known: Rewards) {
    // Must come before the lookup, since in this mode there is no single reward to find.
    if (music.redeemMatch === 'any') {
      const detail = t(
        'Every reward that asks for text will be treated as a song request. Pick a specific reward to avoid surprises.',
      );
      return add('warn', t('Song requests match ANY text-entry reward'), { detail, fix });
    }
    const { isChosen, reward } = findReward(music, known);
    if (!isChosen) {
      const detail = t('Create or adopt a reward in Music → Requests.');
      return add('fail', t('No song-request reward selected'), { detail, fix });
    }
    // The title on Twitch goes first, because a reward matched by id may have been renamed since.
    // The saved title still names a deleted one, and without either the label does without a name.
    const name = reward?.title || music.redeemRewardTitle;
    const label = name ? t('Song-request reward "{name}"', { name }) : t('Song-request reward');
    if (!reward) {
      const detail = t("Viewers can't redeem it. Create or adopt it again in Music → Requests.");
      return add('fail', t('{label} was deleted on Twitch', { label }), { detail, fix });
    }
    const troubles = troublesOf(music, reward, t);
    if (troubles.length === 0) {
      const detail = tp(
        reward.cost,
        '1 point, asks viewers for a song',
        '{cost} points, asks viewers for a song',
        { cost: reward.cost },
      );
      return add('pass', t('{label} is ready', { label }), { detail });
    }
    // One result carries all the troubles under the gravest status: a warn and a fail together
    // give fail, with both texts joined. The list isn't empty here and holds just these three
    // statuses, so a match is certain.
    const worst = (['fail', 'warn', 'info'] as const).find(one =>
      troubles.some(([status]) => status === one),
    );
    add(worst!, label, { detail: troubles.map(([, text]) => text).join(' · '), fix });
  }

  checkOverview();
  if (!music.enabled) {
    return add('info', t('Music requests are off'), { detail: t('Skipped the song-request checks.') });
  }
  const redeems = takesRedeems(music);
  // When requests use a reward but the list is missing, nothing is added, as checkOverview has
  // already said why.
  if (redeems && rewards) checkSongReward(rewards);
  else if (!redeems) {
    const label = t('Song requests use the chat command (not a reward)');
    add('info', label, { detail: t('Skipped the reward checks.') });
  }
  // Refunds matter to Spotify's check only if requests come through a reward, so the setting alone
  // isn't enough.
  await checkSpotify(deps, { live: facts.live, refunds: redeems && music.redeemRefundOnFailure }, add);
}
