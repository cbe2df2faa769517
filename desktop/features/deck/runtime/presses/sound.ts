import { join } from 'node:path';
import { isText, itemsOf } from '#shared/settings/rules.ts';
import { READ_ALOUD_PLATFORMS } from '#shared/speechCatalog.ts';
import { readJson } from '../../../../lib/files.ts';
import { createSavedFile } from '../../../../lib/savedFile.ts';
import type { Handed } from '../handed.ts';
import { requireOwnVoice, skipSpoken } from '../skipSpoken.ts';
import { done, type Press, refused } from './press.ts';

/** Chat read aloud, and music. */
export function soundPresses({ userDataDir, store, saveSettings, speech, music, t }: Handed) {
  const path = join(userDataDir, 'deck-read-aloud.json');
  /** The platforms that were read aloud when the key silenced them all. */
  let silenced = itemsOf(readJson(path, 'deck')).filter(isText);
  const file = createSavedFile({ path, area: 'deck', delayMs: 0, content: () => silenced });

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
        silenced = Object.keys(tts).filter(platform => tts[platform]?.enabled);
        file.saveAtOnce();
        enable(silenced, false);
      } else {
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
