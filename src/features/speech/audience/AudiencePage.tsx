/*
 * Puts the audience settings in order: the shared head, step 1 with the chat pills, then the cards
 * for who is read, cleanup and further controls. Only step 1 is wired here; the cards below take
 * no props.
 */
import '../speech.css';
import './audience.css';
import { READ_ALOUD_PLATFORMS } from '#shared/speechCatalog.ts';
import { t } from '../../../i18n/index.ts';
import { SpeechHead } from '../SpeechHead.tsx';
import { useSpeech } from '../useSpeech.ts';
import { ChatPills } from './ChatPills.tsx';
import { CleanupCard } from './CleanupCard.tsx';
import { MoreControls } from './MoreControls.tsx';
import { StepCard } from './parts.tsx';
import { WhoCard } from './WhoCard.tsx';

/** Whose messages are read, from which chats, and what is cleaned off them. */
export default function AudiencePage() {
  // A chat without saved settings counts as off, and toggling it writes just its enabled flag.
  const { tts, updateTts } = useSpeech();
  return (
    <>
      <SpeechHead tab="ttsAudience" />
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
