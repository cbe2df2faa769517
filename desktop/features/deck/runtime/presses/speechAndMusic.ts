/*
 * Gives the deck keys for read-aloud and song requests their presses. Both toggles turn round what
 * the key showed when it was pressed, not what holds by now. Skipping and stopping speech first
 * make sure that no other program does the speaking.
 */
import type { Settings } from '#shared/settings/index.ts';
import { itemsOf } from '#shared/settings/rules.ts';
import { turnAllTts } from '#shared/speechCatalog.ts';
import type { Handed } from '../handed.ts';
import { requireOwnVoice, skipSpoken } from '../skipSpoken.ts';
import { done, type Press, refused } from './press.ts';

/** Chat read aloud, and music. */
export function speechAndMusicPresses({ keeper, store, saveSettings, speech, music, t }: Handed) {
  /** Those that the key had silenced when it alone knew. */
  const silencedOnce = itemsOf(
    keeper.file({ name: 'deck-read-aloud.json', area: 'deck', holds: 'list', content: () => [] }).load(),
  );
  // The old list counts only while no platform has `silenced` set; one flag is enough to leave the
  // settings as they are. With only `twitch` in the list, twitch gets true and the others false.
  const withSilenced = (tts: Settings['tts']) =>
    Object.values(tts).some(({ silenced }) => silenced)
      ? tts
      : Object.fromEntries(
          Object.entries(tts).map(([platform, rules]) => [
            platform,
            { ...rules, silenced: silencedOnce.includes(platform) },
          ]),
        );

  return {
    ttsskip: () => done(skipSpoken({ speech, t })),
    ttsstop() {
      requireOwnVoice({ speech, t });
      speech.stop();
      return done(t('Stopped'));
    },
    ttstoggle({ shown }) {
      saveSettings({ tts: turnAllTts(withSilenced(store.settings.tts), !shown.tts?.on) });
      return done();
    },
    songreq({ shown }) {
      music.turn(!shown.music?.requests);
      return done();
    },
    async songskip() {
      if (!(await music.isPlaying())) return refused(t('No song'));
      await music.skip();
      return done(t('Skipped'));
    },
  } satisfies Record<string, Press>;
}
