/*
 * Draws the voice setup page: the header, the service card and the panel of the engine chosen in
 * the live settings, so switching engines swaps the panel.
 */
import '../speech.css';
import { ttsEngineOf } from '#shared/speechCatalog.ts';
import { useLive } from '../../../live/index.tsx';
import { SpeechHead } from '../SpeechHead.tsx';
import { AppVoicesPanel } from './AppVoicesPanel.tsx';
import { SpeakerBotPanel } from './SpeakerBotPanel.tsx';
import { TalkmodachiPanel } from './TalkmodachiPanel.tsx';
import { TtsMonsterPanel } from './TtsMonsterPanel.tsx';
import { VoiceServiceCard } from './VoiceServiceCard.tsx';

/**
 * Each value ttsEngineOf can return needs a key here; without one Panel would be undefined and
 * React would throw.
 */
const PANELS = {
  native: AppVoicesPanel,
  ttsmonster: TtsMonsterPanel,
  talkmodachi: TalkmodachiPanel,
  speakerbot: SpeakerBotPanel,
};

/** What speaks, and how it is set up. */
export default function EnginePage() {
  const engine = useLive('settings', ttsEngineOf);
  const Panel = PANELS[engine];
  return (
    <>
      <SpeechHead tab="ttsEngine" />
      <VoiceServiceCard engine={engine} />
      <Panel />
    </>
  );
}
