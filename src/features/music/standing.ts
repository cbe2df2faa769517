/*
 * Works out the line at the head of a music page: off, on and working, or on with a list of what
 * is lacking. Each function takes settings and live state as arguments and calls no hooks, so it
 * can be tested without a page. A feature that is switched off returns first, and its other lacks
 * go unmentioned.
 */
import type { SpotifySignIn } from '#shared/contract/signIns.ts';
import { commandWord, hasReward, musicRequestSource } from '#shared/music/rules.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { own } from '#shared/settings/rules.ts';
import { type Lack, type Standing, standsOff, standsOn, whoFeeds } from '../../components/page/index.ts';
import { formatDateTime, t } from '../../i18n/index.ts';
import { openTab } from '../../services/pageEvents.ts';
import type { MusicSettings } from './useMusic.ts';

type Spotify = Pick<SpotifySignIn, 'connected' | 'user' | 'problem' | 'waitsUntil'>;

/**
 * Gives the first reason that applies, or null. The order matters: a reported problem explains
 * more than a missing connection, and the account counts only once connected.
 */
function lackOfSpotify({ connected, user, problem, waitsUntil }: Spotify) {
  if (problem) return problem;
  if (!connected) return t("Spotify isn't connected. Connect it below.");
  // An unknown product passes: only one that is known and isn't premium counts as a lack.
  if (user?.product && user.product !== 'premium') {
    return t('Spotify adds songs for Premium accounts only. Get Premium, or connect an account that has it.');
  }
  // Only 0 means that there is no wait. The time isn't compared with the clock here.
  if (waitsUntil === 0) return null;
  return t(
    'Spotify got too many requests and asks Sendaro to wait until {time}. Song requests then go on by themselves.',
    { time: formatDateTime(waitsUntil) },
  );
}

const toSetup = () => ({ label: t('Open music setup'), go: () => openTab('musicSetup') });

/** Whether whoever asks for a song hears of it in chat. */
export function repliesStanding({ enabled, chatEvents }: MusicSettings, isBotOn: boolean): Standing {
  if (!chatEvents.enabled) return standsOff(t('Song requests get no reply'));
  const lacks: Lack[] = [];
  if (!enabled) lacks.push({ says: t('Song requests are off'), way: toSetup() });
  if (!isBotOn) {
    lacks.push({
      says: t('The bot is off, so no reply is sent.'),
      way: { label: t('Open Sendaro Bot'), go: () => openTab('sendaroBotGeneral') },
    });
  }
  // Both lacks can stand together: with requests and the bot off, the list has two entries under
  // one headline.
  if (lacks.length > 0) return standsOn(t("Song requests can't be answered right now"), lacks);
  return standsOn(t('Song requests are answered in chat'));
}

/** Whether viewers see which song plays. */
export function overlayStanding(isOn: boolean, { connected, problem }: Spotify): Standing {
  if (!isOn) return standsOff(t("The song isn't shown on stream"));
  if (connected && !problem) return standsOn(t('Viewers see which song plays'));
  // The reported problem wins over the plain text, which is left for a missing connection.
  return standsOn(t('There is no song to show yet'), [
    {
      says: problem || t("Spotify isn't connected."),
      way: toSetup(),
    },
  ]);
}

/** Whether a viewer who asks for a song now gets it. */
export function requestsStanding(
  music: MusicSettings,
  spotify: Spotify,
  connected: readonly PlatformId[],
): Standing {
  if (!music.enabled) return standsOff(t('Song requests are off'));
  const isReward = musicRequestSource(music) === 'redeem';
  const lacks: Lack[] = [];
  const spotifyLack = lackOfSpotify(spotify);
  // Has no button, unlike the other standings: the setup page shows this one right above the
  // Spotify card.
  if (spotifyLack) lacks.push({ says: spotifyLack });
  if (isReward && !hasReward(music)) {
    lacks.push({
      says: t("You don't have a reward for song requests yet."),
      way: { label: t('Set up the reward'), go: () => openTab('musicRequests', 'Channel-point reward') },
    });
  }
  // One connected platform that is switched on is enough. With a reward as the source, the chats
  // don't matter.
  if (!isReward && !connected.some(id => own(music.platforms, id))) {
    // Somebody on YouTube alone has a chat, but it isn't among those that can ask from the start.
    const isSwitchedOff = connected.length > 0 || !Object.values(music.platforms).some(Boolean);
    // With YouTube connected and only Twitch switched on, the streamer is told to switch a chat
    // on. With nothing connected but Twitch switched on, a switch wouldn't help, so the lacks come
    // from whoFeeds.
    lacks.push(
      ...(isSwitchedOff
        ? [{ says: t('No chat can ask yet. Switch one on below.') }]
        : whoFeeds(music.platforms, connected).lacks),
    );
  }
  if (lacks.length > 0) return standsOn(t("Song requests are on, but can't play yet"), lacks);
  return standsOn(
    isReward
      ? t('Viewers ask for songs with channel points')
      : t('Viewers ask for songs with {command}', { command: commandWord(music.commandPlay, '!play') }),
  );
}
