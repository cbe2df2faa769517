import '../speech.css';
import './audience.css';
import { READ_ALOUD_PLATFORMS } from '#shared/speechCatalog.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { openTab } from '../../../services/pageEvents.ts';
import { EngineDownBanner, useSpeakerBotDown } from '../engine/EngineDownBanner.tsx';
import { NeedsService, SpeechNeeds } from '../SpeechNeeds.tsx';
import { useSpeech } from '../useSpeech.ts';
import { enabledChats } from './audiences.ts';
import { ChatPills } from './ChatPills.tsx';
import { CleanupCard } from './CleanupCard.tsx';
import { MoreControls } from './MoreControls.tsx';
import { StepCard } from './parts.tsx';
import { summaryOf } from './summary.ts';
import { WhoCard } from './WhoCard.tsx';

function Summary() {
  const summary = useLive('settings', summaryOf);
  return (
    <p className="speech-summary" role="status">
      {summary ?? (
        <>
          <strong>{t('Nothing is read out yet.')}</strong> {t('Turn on a chat below.')}
        </>
      )}
    </p>
  );
}

/** Whose messages are read, from which chats, and what is cleaned off them. */
export default function AudiencePage() {
  const { tts, updateTts } = useSpeech();
  const speakerBot = useSpeakerBotDown();
  return (
    <>
      <Summary />
      {enabledChats(tts).length > 0 && (
        <>
          {speakerBot ? (
            <EngineDownBanner down={speakerBot} onOpenSetup={() => openTab('ttsEngine')} />
          ) : (
            <NeedsService />
          )}
          <SpeechNeeds />
        </>
      )}
      <StepCard step={1} title={t('Which chats get read')}>
        <ChatPills
          chats={READ_ALOUD_PLATFORMS}
          isOn={chat => tts[chat]?.enabled === true}
          onToggle={(chat, enabled) => updateTts(chat, { enabled })}
        />
      </StepCard>
      <WhoCard />
      <CleanupCard />
      <MoreControls />
    </>
  );
}
