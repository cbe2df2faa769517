export { EngineDownBanner, useSpeakerBotDown } from './engine/EngineDownBanner.tsx';
export { READ_ALOUD_LINKS } from './links.ts';
export { SpeechNeeds, useLacksVoice } from './SpeechNeeds.tsx';
export { sourceAdvice } from './source.ts';
