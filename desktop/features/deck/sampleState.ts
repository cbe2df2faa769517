import type { DeckState } from './catalog/index.ts';

/** What the themes are shown with, whatever this computer is doing. */
export const SAMPLE_STATE: DeckState = {
  app: true,
  stream: { kind: 'offline' },
  obs: {
    connected: true,
    scenes: ['Gameplay', 'Just Chatting', 'Be Right Back'],
    current: 'Gameplay',
    mic: { name: 'Mic/Aux', muted: false },
    replay: true,
  },
  twitch: { connected: true },
  platforms: [{ platform: 'twitch', on: true, state: 'off' }],
  tts: { on: true, queue: 0 },
};
