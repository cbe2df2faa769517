/*
 * Presses that change the chat, the overlay or the alerts, each answered with done, refused or a
 * request to confirm. Those that need Twitch go through `withTwitch`, which checks the sign-in
 * first and shortens known refusals. Switches flip what the key showed, while clips and markers go
 * by the state at the moment of the press.
 */
import { msg } from '#shared/msg.ts';
import { TwitchRefusal } from '../../../../adapters/index.ts';
import { messageOf } from '../../../../lib/messageOf.ts';
import { type DeckState, isShown } from '../../catalog/index.ts';
import type { Handed } from '../handed.ts';
import { ASK_AGAIN, done, type Press, refused } from './press.ts';

/** Twitch's own sentences are too long for a key. */
const REFUSALS: Partial<Record<number, string>> = {
  401: msg('Reconnect'),
  404: msg('Not live yet'),
  429: msg('Too often'),
};
/** As the app's other buttons for slow mode have it. */
const SLOW_SECONDS = 10;

/** Chat on Twitch and on stream. */
export function chatPresses({ store, saveSettings, twitch, shield, clearOverlay, t }: Handed) {
  const withTwitch =
    (press: Press): Press =>
    async pressed => {
      if (!twitch.isSignedIn()) return refused(t('Add Twitch'));
      try {
        return await press(pressed);
      } catch (error) {
        const why = error instanceof TwitchRefusal && REFUSALS[error.status];
        // Only a refusal with a text in REFUSALS ends here; other errors go on to the caller,
        // which makes its own answer of them.
        if (!why) throw error;
        console.warn('[deck] Twitch refused:', messageOf(error));
        return refused(t(why));
      }
    };

  const chatMode = (flag: keyof NonNullable<DeckState['chat']>, mode: string) =>
    withTwitch(async ({ shown }) => {
      // Turned to the opposite of what was shown: a key that showed slow mode as off asks for on,
      // even if it has been switched on since.
      await twitch.setChatMode(mode, !shown.chat?.[flag], { seconds: SLOW_SECONDS });
      return done();
    });

  return {
    clearoverlay() {
      clearOverlay();
      return done(t('Cleared'));
    },
    slow: chatMode('slow', 'slow_mode'),
    emoteonly: chatMode('emoteOnly', 'emote_mode'),
    subonly: chatMode('subOnly', 'subscriber_mode'),
    followersonly: chatMode('followersOnly', 'follower_mode'),
    shield: withTwitch(async ({ shown, confirmed }) => {
      // A confirmed press always raises: the first one has already asked, and must not turn into
      // lowering if the state changed in between.
      const isRaised = confirmed || !shown.chat?.shield;
      // Where the streamer has it clear the chat, that happens for everyone.
      if (isRaised && !confirmed && store.settings.shieldMode.clearChat) return ASK_AGAIN;
      // Some parts may fail while others are set, so a refusal here doesn't mean that nothing has
      // changed.
      const { failed } = await shield.set(isRaised);
      return failed.length > 0 ? refused(t('Not all of it')) : done();
    }),
    censor({ shown }) {
      saveSettings({ censor: { enabled: !shown.censor } });
      return done();
    },
    cleartwitch: withTwitch(async ({ confirmed }) => {
      if (!confirmed) return ASK_AGAIN;
      await twitch.clearChat();
      return done(t('Cleared'));
    }),
    testalerts({ shown }) {
      saveSettings({ productionMode: !shown.testAlertsBlocked });
      return done();
    },

    clip: withTwitch(async ({ now }) => {
      if (!isShown(now)) return refused(t('When live'));
      await twitch.createClip();
      return done(t('Clip saved'));
    }),
    marker: withTwitch(async ({ now }) => {
      if (!isShown(now)) return refused(t('When live'));
      await twitch.createMarker();
      return done(t('Marked'));
    }),
  } satisfies Record<string, Press>;
}
