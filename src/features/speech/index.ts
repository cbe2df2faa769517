export { EngineDownBanner, useSpeakerBotDown } from './engine/EngineDownBanner.tsx';
export { READ_ALOUD_LINKS } from './links.ts';
export { sourceAdvice } from './obsSource.ts';
export { SharedSkipNote } from './SharedSkipNote.tsx';
export { SpeechNeeds, useLacksVoice } from './SpeechNeeds.tsx';
