/*
 * Judges from the stored sign-in and the current device list whether a song request could be
 * queued. A missing token or a failed device request ends the check early, while a wrong plan or a
 * sign-in close to its end only adds a result and lets it go on. One run can therefore report
 * several things, and the device branches at the end add exactly one.
 */
import { spotifyDaysLeft } from '#shared/music/spotifyEnding.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { inARow } from '#shared/written.ts';
import { refusalStatus, type Spotify } from '../../../connectors/spotify/index.ts';
import { inTime } from '../../../lib/inTime.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import type { Store } from '../../../store/index.ts';
import type { Add } from '../check.ts';
import { openPage } from '../check.ts';

const ANSWER_MS = 5000;

export interface SpotifyDeps {
  store: Pick<Store, 'spotifyAuth'>;
  spotify: Pick<Spotify, 'getDevices'>;
  t: Translate;
  tp: TranslateCount;
}

/** Whether Spotify would take a song that a viewer asks for. `refunds`: one that fails gives the points back. */
export async function checkSpotify(
  { store, spotify, t, tp }: SpotifyDeps,
  { live, refunds }: { live: boolean; refunds: boolean },
  add: Add,
) {
  const fix = openPage('musicSetup', t);
  const { tokens, user, signedInAt } = store.spotifyAuth;
  // Without a token there is nothing to ask Spotify with, so this returns before any request is
  // made.
  if (!tokens?.access_token) {
    const detail = t("Song requests can't search or queue anything.");
    return add('fail', t("Spotify isn't connected"), { detail, fix });
  }
  const who = user?.display_name || user?.id || t('your account');
  // An account whose product isn't known is given the benefit of the doubt. There is no return
  // here, so the state of the devices is reported as well.
  if (user?.product && user.product !== 'premium') {
    const detail = t('Logged in as {id} ({product}). Spotify only lets Premium accounts queue songs.', {
      id: who,
      product: user.product,
    });
    add('fail', t("Spotify account isn't Premium"), { detail, fix });
  }

  const days = spotifyDaysLeft(signedInAt);
  // Null means there is nothing to warn about; a count of 0 days still warns, which a plain
  // truthiness test would miss.
  if (days !== null) {
    const detail = t(
      'It ends every sign-in after six months. Disconnect and connect again in Music → Setup.',
    );
    const label = tp(days, "Spotify's sign-in ends in {count} day", "Spotify's sign-in ends in {count} days");
    add('warn', label, { detail, fix });
  }

  let devices: Awaited<ReturnType<typeof spotify.getDevices>>;
  try {
    // The timeout's text is already translated because the catch below shows the error's message
    // as the detail.
    devices = await inTime(ANSWER_MS, spotify.getDevices(), t('Spotify timed out'));
  } catch (error) {
    // 0: the key ran out, and Spotify gave no new one.
    if ([0, 401].includes(refusalStatus(error) ?? -1)) {
      // An error that carries no status was mapped to -1, so it can't be mistaken for 0 and is
      // reported as Spotify being out of reach.
      const detail = t('Reconnect Spotify in Music → Setup.');
      return add('fail', t('Spotify login expired'), { detail, fix });
    }
    return add('warn', t("Couldn't reach Spotify"), { detail: messageOf(error), fix });
  }

  // Restricted devices take no commands from the Web API, so they are dropped before looking for
  // the active one. If the only active device is restricted, the result is the same as with none
  // active.
  const usable = devices.filter(({ isRestricted }) => !isRestricted);
  const active = usable.find(({ isActive }) => isActive);
  if (active && active.type !== 'Computer') {
    const detail = t(
      "Requests will queue there, not on this PC, so they won't be on stream unless you capture that audio. Open Spotify on this PC and switch playback to it (Spotify → Connect to a device).",
    );
    const words = { value: active.type.toLowerCase(), name: active.name };
    add('warn', t('Spotify is playing on your {value} ("{name}")', words), { detail, fix });
  } else if (active) {
    const detail = t('Playing on "{name}" ({type}) as {who}', { name: active.name, type: active.type, who });
    add('pass', t('Spotify is open and ready for requests'), { detail });
  } else if (usable.length > 0) {
    const value = inARow(usable.map(({ name }) => `"${name}"`));
    const detail = refunds
      ? t(
          'Found {value} but nothing is playing. Press play in Spotify once, otherwise requests fail with "no active device" and refund the viewer\'s points.',
          { value },
        )
      : t(
          'Found {value} but nothing is playing. Press play in Spotify once, otherwise requests fail with "no active device".',
          { value },
        );
    // An idle app can still be woken by pressing play, so this fails only while live and is a
    // warning before that.
    add(live ? 'fail' : 'warn', t('Spotify is open but not active'), { detail, fix });
  } else {
    const detail = refunds
      ? t(
          "No Spotify app is open for {who}. Song requests will fail and refund the viewer's points. Open Spotify and press play before going live.",
          { who },
        )
      : t(
          'No Spotify app is open for {who}. Song requests will fail. Open Spotify and press play before going live.',
          { who },
        );
    add('fail', t('Spotify is closed'), { detail, fix });
  }
}
