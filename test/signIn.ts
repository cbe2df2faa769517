/*
 * Writes ready-made Twitch and Kick sign-ins straight into a store, without going through a login.
 */
import type { Store } from '../desktop/store/index.ts';
import type { Twitch } from './services/twitch.ts';

/** The streamer has signed in to the stand-ins of Twitch and Kick. */
export function signIn(store: Store, twitch: Twitch) {
  const { id, login, display_name } = twitch.state.me;
  store.updateTwitchAuth({
    clientId: 'client',
    tokens: { access_token: 'key' },
    user: { user_id: id, login, display_name },
    eventsEnabled: true,
  });
  // Obtained now and good for 7200 seconds, the token has two hours left.
  store.updateKickAuth({
    tokens: { access_token: 'key', refresh_token: 'refresh', expires_in: 7200, obtained_at: Date.now() },
    user: { userId: '100', name: 'Streamer', avatarUrl: '' },
  });
  store.updateConnections({ kick: { enabled: true, channel: 'Streamer' } });
}
