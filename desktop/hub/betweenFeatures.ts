import type { TtsQueueItem } from '#shared/contract/speech.ts';
import type { EngineEvent } from '#shared/records.ts';
import type { HubFeatures, SpeakNow, SpeechDispatch, SpeechMoment } from './features.ts';
import type { Quietly } from './quietly.ts';

interface Deps {
  features: Partial<HubFeatures>;
  quietly: Quietly;
}

/** What one feature asks of another one, which may not be there. */
export const createBetweenFeatures = ({ features, quietly }: Deps) => ({
  /** Runs one of the streamer's actions at once, as a goal that was reached asks for. */
  runAction: (id: string, event: EngineEvent) =>
    void quietly('engine.actions', () => features.actions?.manualFire(id, event)),
  /** Lets the streamer's actions answer when speech begins and ends. */
  onSpeech: (type: SpeechMoment, item: TtsQueueItem) =>
    void quietly('speech.actions', () => features.actions?.processTtsSpeechEvent(type, item)),
  recordSpeech: (dispatch: SpeechDispatch) =>
    void quietly('speech.analytics', () => features.streamAnalytics?.recordTtsDispatch(dispatch)),
  /** Twitch's own polls and predictions, for the overlay that follows them. */
  onTwitchVote: (type: string, event: unknown) =>
    quietly('polls.twitch', () => features.polls?.onTwitchEvent(type, event)),
  /** Null while nothing speaks. */
  speakNow: (): SpeakNow | null => features.speakNow ?? null,
  isSpeakerBotConnected: () => features.speakerBot?.isConnected() ?? false,
  /** After actions came in from elsewhere: their timers and keyboard shortcuts work at once. */
  followActions: () => void quietly('actions.triggers', () => features.actionTriggers?.rebuild()),
  /** The website shows the title that the app has set. */
  shareStreamInfo: (info: { title: string; category: string }) =>
    void quietly('stream-info.share', () => features.streamInfoShare?.pushLocal(info)),
});
