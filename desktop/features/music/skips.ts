import type { ShownMessage } from '#shared/contract/hub.ts';
import { isSameTrack, type Spotify } from '../../connectors/spotify/index.ts';
import type { Store } from '../../store/index.ts';
import type { MusicEvents } from './events.ts';
import type { Settle } from './redemptions.ts';
import { askerOf } from './request.ts';
import type { Requests } from './requests.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  spotify: Pick<Spotify, 'getNowPlaying' | 'skip'>;
  requests: Requests;
  events: MusicEvents;
  settle: Settle;
  tellRequests: () => void;
}

/** What viewers can do about a song that is queued already. */
export function createSkips({ store, spotify, requests, events, settle, tellRequests }: Deps) {
  /** What plays, and the request that it belongs to, also where no look has noticed yet. */
  async function readPlaying() {
    const current = await spotify.getNowPlaying().catch(() => null);
    if (!current) return null;
    const started = requests.startedBy(current);
    if (started) return started;
    const playing = requests.playing();
    return playing && isSameTrack(playing.track, current) ? playing : null;
  }

  return {
    /** Skips whatever plays, requested or not. */
    async skip(message: ShownMessage) {
      // Afterwards, Spotify names the next song.
      const request = await readPlaying();
      const isOwed = request && !request.settled && !request.revoked;
      if (isOwed) request.settled = true;
      try {
        await spotify.skip();
      } catch (error) {
        if (isOwed) request.settled = false;
        throw error;
      }
      events.emit('skipped', message);
      if (!request) return;
      // The request goes with its song, or its viewer could never ask for it again.
      requests.remove(request);
      tellRequests();
      if (!isOwed) return;
      const { user, platform } = askerOf(message);
      events.audit('skip', {
        user,
        platform,
        track: request.track.name,
        artist: request.track.artist,
        requester: request.user,
        ageMs: Date.now() - request.queuedAt,
        hadRedemption: true,
      });
      void settle(request, 'skipped');
    },

    /** Takes back the viewer's newest song that still waits. Spotify can't: it is skipped when its turn comes. */
    async revoke(message: ShownMessage) {
      const asker = askerOf(message);
      const { user, platform } = asker;
      const request = requests.newestOf(asker);
      if (!request) {
        events.audit('revoke-empty', { user, platform, channelId: message.channelId ?? '' });
        return events.emit('revokeEmpty', message);
      }
      const isOwed = !request.settled;
      request.revoked = true;
      request.settled = true;
      tellRequests();
      const song = { track: request.track.name, artist: request.track.artist };
      const ageMs = Date.now() - request.queuedAt;
      events.audit('revoke', { user, platform, ...song, ageMs, hadRedemption: request.redemptionId !== '' });
      events.emit('revoked', message, song);
      if (isOwed) void settle(request, 'revoked');

      if (!store.settings.music.autoSkipRevoked || (await readPlaying()) !== request) return;
      requests.remove(request);
      await spotify.skip().catch(() => {});
    },
  };
}
