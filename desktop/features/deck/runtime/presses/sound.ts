/*
 * Presses that skip or stop speech, silence the reading of chat, and steer song requests. The
 * silenced platforms are kept in a file, so that the key can bring back the same ones after a
 * restart.
 */
import { isText, itemsOf } from '#shared/settings/rules.ts';
import { READ_ALOUD_PLATFORMS } from '#shared/speechCatalog.ts';
import type { Handed } from '../handed.ts';
import { requireOwnVoice, skipSpoken } from '../skipSpoken.ts';
import { done, type Press, refused } from './press.ts';

/** Chat read aloud, and music. */
export function soundPresses({ keeper, store, saveSettings, speech, music, t }: Handed) {
  const file = keeper.file({ name: 'deck-read-aloud.json', area: 'deck', content: () => silenced });
  /** The platforms that were read aloud when the key silenced them all. */
  let silenced: string[] = itemsOf(file.load()).filter(isText);

  const enable = (platforms: readonly string[], enabled: boolean) =>
    saveSettings({ tts: Object.fromEntries(platforms.map(platform => [platform, { enabled }])) });

  return {
    ttsskip: () => done(skipSpoken({ speech, t })),
    ttsstop() {
      requireOwnVoice({ speech, t });
      speech.stop();
      return done(t('Stopped'));
    },
    ttstoggle({ shown }) {
      const { tts } = store.settings;
      if (shown.tts?.on) {
        // Noted and saved before they are switched off, since afterwards the settings no longer
        // tell which were on.
        silenced = Object.keys(tts).filter(platform => tts[platform]?.enabled);
        file.saveAtOnce();
        enable(silenced, false);
      } else {
        // Platforms that the settings don't have are left out; if none remain,
        // READ_ALOUD_PLATFORMS are switched on instead.
        const before = silenced.filter(platform => Object.hasOwn(tts, platform));
        enable(before.length > 0 ? before : READ_ALOUD_PLATFORMS, true);
      }
      return done();
    },
    songreq({ shown }) {
      music.turn(!shown.music?.requests);
      return done();
    },
    async songskip({ now }) {
      if (!now.music?.playing) return refused(t('No song'));
      await music.skip();
      return done(t('Skipped'));
    },
  } satisfies Record<string, Press>;
}
