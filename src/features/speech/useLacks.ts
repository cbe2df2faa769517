/*
 * Two hooks that each turn live state into a `Lack`, a text with a way out, or into null when
 * there is nothing to tell. The first gathers settings, lost voices and a callback that adds a
 * voice, and leaves the verdict to `voiceLack`. The second decides by itself, from the chosen
 * engine and from what `useHeard` reports.
 */
import { ttsEngineOf } from '#shared/speechCatalog.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { copyToClipboard } from '../../components/controls/index.ts';
import type { Lack } from '../../components/page/index.ts';
import { t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { toast } from '../../services/toast.ts';
import { useEngines } from './engines.ts';
import { SOURCE_URL, useHeard, useIsPhone } from './obsSource.ts';
import { voiceLack } from './standing.ts';
import { useLostVoices } from './useLostVoices.ts';
import { useSpeech } from './useSpeech.ts';
import { newAlias } from './voices/aliases.ts';

const LOOK_EVERY_MS = 4000;

/** Why the app's own speech says nothing, if it is chosen. `tab`: the page that shows it. */
export function useVoiceLack(tab = ''): Lack | null {
  const { writeCfg } = useSpeech();
  const engines = useEngines();
  const lost = useLostVoices();
  const settings = useLive('settings');
  // The callback writes a list of one voice in place of `aliases` and doesn't append, so it fits
  // only settings without voices. Engines that haven't loaded count as an empty list.
  return voiceLack(settings, lost, () => writeCfg({ aliases: [newAlias([], engines ?? [])] }), tab);
}

/**
 * Both outcomes are handled in one `then`, so a refused copy ends in a toast and not in an
 * unhandled rejection.
 */
const copyLink = () =>
  copyToClipboard(SOURCE_URL).then(
    () => toast(t('Copied'), 'success'),
    () => toast.error(t("Couldn't copy. Select the text and press Ctrl+C.")),
  );

/** What plays speech on stream, where it doesn't play by itself. */
export function useSourceLack(): Lack | null {
  const { name: app } = useStreamAppWords();
  const isPhone = useIsPhone();
  // With this engine the answer is null whatever `isHeard` says: no browser source is needed.
  const playsItself = useLive('settings', settings => ttsEngineOf(settings) === 'speakerbot');
  const isHeard = useHeard(LOOK_EVERY_MS);
  // Not before the app has told.
  if (playsItself || isHeard !== false) return null;
  return {
    says: isPhone
      ? t(
          'Nothing plays TTS audio yet. Open this link in a browser on this PC and leave it open: you hear it there while you stream from your phone.',
        )
      : t(
          "{app} doesn't play TTS audio yet, so nobody hears it. Add this link there as a browser source, and keep it visible.",
          { app: capitalize(app) },
        ),
    way: { label: t('Copy link'), go: copyLink },
  };
}
