import type { Body } from '#shared/contract/index.ts';
import { t } from '../../../i18n/index.ts';
import { createSource } from '../../../live/source.ts';
import { APP_BASE } from '../../../services/address.ts';
import { sendKept } from '../../../services/beacon.ts';
import { createClipQueue } from './clipQueue.ts';

const { live, onFrame } = createSource({ uses: ['ttsAudio', 'tts:control', 'tts:speechEnd'] });
let told = Promise.resolve();
/** In their order: two requests may overtake each other, and a short clip would end before it began. */
const queue = createClipQueue((event: Body<'POST /api/native-tts/event'>) => {
  told = told.then(() => sendKept(`${APP_BASE}/api/native-tts/event`, JSON.stringify(event)));
});

onFrame('ttsAudio', clip => {
  if (!clip.src) return;
  const { talkmodachi } = live.settings.now();
  queue.enqueue(clip.engine === 'native' ? clip : { ...clip, volume: talkmodachi.volume / 100 });
});
onFrame('tts:control', ({ action }) => {
  if (action !== 'skip') queue.clearWaiting();
  if (action !== 'clearPending') queue.skip();
});
onFrame('tts:speechEnd', ({ item, reason }) => {
  if (reason === 'removed') queue.remove(item.id);
});

/** Speaks for the stream. All that shows of it is a dot, so that the streamer finds the source in OBS. */
export default function SpeechSink() {
  return (
    <div
      title={t(
        'Sendaro: TTS audio sink. Audio routes here. Keep this source visible in OBS: 1×1 pixel is enough.',
      )}
      style={{
        position: 'fixed',
        top: 4,
        left: 4,
        width: 8,
        height: 8,
        borderRadius: '50%',
        background: 'var(--accent)',
      }}
    />
  );
}
