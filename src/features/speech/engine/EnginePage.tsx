import '../speech.css';
import { anyTtsAudienceEnabled, ttsEngineOf } from '#shared/speechCatalog.ts';
import { Notice, NoticeButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { openTab } from '../../../services/pageEvents.ts';
import { AppVoicesPanel } from './AppVoicesPanel.tsx';
import { SpeakerBotPanel } from './SpeakerBotPanel.tsx';
import { TalkmodachiPanel } from './TalkmodachiPanel.tsx';
import { TtsMonsterPanel } from './TtsMonsterPanel.tsx';
import { VoiceServiceCard } from './VoiceServiceCard.tsx';

const PANELS = {
  native: AppVoicesPanel,
  ttsmonster: TtsMonsterPanel,
  talkmodachi: TalkmodachiPanel,
  speakerbot: SpeakerBotPanel,
};

/** What speaks, and how it is set up. */
export default function EnginePage() {
  const engine = useLive('settings', ttsEngineOf);
  const isReading = useLive('settings', anyTtsAudienceEnabled);
  const Panel = PANELS[engine];
  return (
    <>
      {!isReading && (
        <Notice
          action={
            <NoticeButton isMain onClick={() => openTab('ttsAudience')}>
              {t('Choose chats')}
            </NoticeButton>
          }
        >
          {t('Nothing is read out yet.')}
        </Notice>
      )}
      <VoiceServiceCard engine={engine} />
      <Panel />
    </>
  );
}
