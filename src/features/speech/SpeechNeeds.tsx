import { ttsEngineOf } from '#shared/speechCatalog.ts';
import { Lacks } from '../../components/page/index.ts';
import { useLive } from '../../live/index.tsx';
import { useSourceLack, useVoiceLack } from './useLacks.ts';

/** Whether the app's own speech is chosen, and has no voice yet. */
export const useLacksVoice = () =>
  useLive(
    'settings',
    settings => ttsEngineOf(settings) === 'native' && settings.nativeTts.aliases.length === 0,
  );

/** What is missing before anything spoken is heard on stream, each with the button that mends it. */
export function SpeechNeeds() {
  const lacks = [useVoiceLack(), useSourceLack()].filter(lack => lack !== null);
  return <Lacks lacks={lacks} />;
}
