import { guard } from '../lib/guard.ts';
import type { HubFeatures, SpeakNow } from './features.ts';
import type { Quietly } from './quietly.ts';

interface Deps {
  features: Partial<HubFeatures>;
  quietly: Quietly;
}

/** What one feature asks of another one, which may not be there. */
export const createBetweenFeatures = ({ features, quietly }: Deps) => ({
  /** Null while nothing speaks. */
  speakNow: (): SpeakNow | null => features.speakNow ?? null,
  isSpeakerBotConnected: () => features.speakerBot?.isConnected() ?? false,
  /** The song that plays; null while none does. */
  nowPlaying: () => features.music?.nowPlaying() ?? null,
  /** After actions came in from elsewhere: their timers and keyboard shortcuts work at once. */
  followActions: () => void quietly('actions.triggers', () => features.actionTriggers?.rebuild()),
  /** The chat lines of an earlier stream; undefined where none are kept. */
  savedLines: async (streamId: string) => {
    const ask = () => features.chatLog?.getMessages({ streamId, kind: 'chat' });
    return (await guard('chat-log', 'reading a stream', ask))?.rows;
  },
  /** The website shows the title that the app has set. */
  shareStreamInfo: (info: { title: string; category: string }) =>
    void quietly('stream-info.share', () => features.streamInfoShare?.pushLocal(info)),
});
