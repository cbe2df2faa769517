export { EngineDownBanner, useSpeakerBotDown } from './engine/EngineDownBanner.tsx';
export { SpeechNeeds, useLacksVoice } from './SpeechNeeds.tsx';
export { sourceAdvice } from './source.ts';
