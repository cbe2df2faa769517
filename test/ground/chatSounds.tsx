// The chat sounds' controls, and the sounds themselves.
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { DEFAULTS } from '#shared/settings/index.ts';
import { Toaster, TooltipLayer } from '../../src/components/layers/index.ts';
import { ChatSoundsSection } from '../../src/features/chat/sounds/ChatSoundsSection.tsx';
import { CHIME_PRESETS, playPreset } from '../../src/features/chat/sounds/chimePresets.ts';
import { startLanguage } from '../../src/i18n/index.ts';
import '../../src/styles/index.css';
import './controls/sheet.css';

const RATE = 44_100;

/** How loud a sound gets, and how loud it still is when it has ended. */
async function loudness(preset: string, volume: number) {
  // One channel and RATE frames at that rate make one second of sound, rendered without being
  // played.
  const context = new OfflineAudioContext(1, RATE, RATE);
  playPreset(context, preset, volume);
  const samples = (await context.startRendering()).getChannelData(0).map(Math.abs);
  // The second figure looks at the last 0.3 seconds only, so a preset that still rings there shows
  // up as more than 0.
  return { most: Math.max(...samples), after: Math.max(...samples.subarray(RATE * 0.7)) };
}

const sounds = { presets: CHIME_PRESETS.map(({ id }) => id), loudness };
// Names inside a module can't be reached from outside it; on window, a script that drives the page
// can call loudness.
Object.assign(window, { sounds });
declare global {
  interface Window {
    sounds: typeof sounds;
  }
}

function Page() {
  const [chatSounds, setChatSounds] = useState(DEFAULTS.settings.chatSounds);
  return (
    <main className="sheet" style={{ maxWidth: 560 }}>
      <ChatSoundsSection sounds={chatSounds} onChange={setChatSounds} app="OBS" />
      <output hidden>{JSON.stringify(chatSounds)}</output>
    </main>
  );
}

document.documentElement.dataset.surface = 'app';
// Awaited before the first render, so that no text is drawn before the language is there.
await startLanguage(new URLSearchParams(location.search).get('language'), []);
createRoot(document.getElementById('root')!).render(
  <>
    <Page />
    <Toaster />
    <TooltipLayer />
  </>,
);
