export { EngineDownBanner, useSpeakerBotDown } from './engine/EngineDownBanner.tsx';
