/*
 * Shows the pill for reading aloud as an OBS page of its own, fed by a source that asks for the
 * settings alone. It draws nothing before the first answer or while the pill is disabled.
 */
import '../../../overlay/page.css';
import { PageProvider, useLive } from '../../../live/index.tsx';
import { createSource } from '../../../live/source.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { TtsPill } from '../pills/TtsPill.tsx';

const source = createSource({ uses: ['settings'] });

function Speech() {
  const settings = useLive('settings');
  const { ttsPill, tts, fontFamily } = settings;
  if (!useLive('loaded') || !ttsPill.enabled) return null;
  // A scale of 0 counts as unset and becomes 1, and an empty platform becomes `tiktok`.
  return (
    <div className="overlay-page" style={{ zoom: ttsPill.scale || 1, fontFamily: fontStack(fontFamily) }}>
      <div className="overlay-chat">
        <TtsPill settings={settings} tts={tts[ttsPill.platform || 'tiktok']} />
      </div>
    </div>
  );
}

/** Whether chat is being read aloud, in OBS. */
export default function SpeechPillPage() {
  return (
    <PageProvider page={source}>
      <Speech />
    </PageProvider>
  );
}
