import type { Body } from '#shared/contract/index.ts';
import type { SpeechClip } from '#shared/contract/speech.ts';

interface Clip {
  audio: HTMLAudioElement;
  id: string | null;
  src: string;
  /** The line that it is, or is a part of, as the app's queue names it. */
  line: string | null;
  isAhead: boolean;
}

type Report = Body<'POST /api/native-tts/event'>;

/** A browser opens six connections to the app, for all overlays in OBS together: a voice that hangs must leave some. */
const MOST_LOADING = 3;
const LONGEST_MS = 60_000;
const SPARE_SEC = 5;

const isVolume = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

/** Sounds of the browser name their failure in a field; others throw. */
const wordsOf = (failure: { message?: string; type?: string } | null | undefined) =>
  failure?.message || failure?.type || String(failure);

type Sound = Pick<SpeechClip, 'volume' | 'sinkId' | 'sinkLabel'>;

/** The streamer chose the device in the app's window, whose ids mean nothing in OBS. Its name is the same. */
async function findOutput({ sinkId, sinkLabel }: Sound) {
  const devices = await navigator.mediaDevices.enumerateDevices();
  const outputs = devices.filter(({ kind }) => kind === 'audiooutput');
  const isChosen = ({ deviceId }: MediaDeviceInfo) => deviceId === sinkId;
  const isNamed = ({ label }: MediaDeviceInfo) => label !== '' && label === sinkLabel;
  return (outputs.find(isChosen) ?? outputs.find(isNamed))?.deviceId ?? sinkId!;
}

function prepare(sound: Sound) {
  const { volume, sinkId } = sound;
  const audio = new Audio();
  audio.volume = isVolume(volume) ? Math.min(1, Math.max(0, volume)) : 1;
  if (sinkId && 'setSinkId' in audio) {
    findOutput(sound)
      .then(id => audio.setSinkId(id))
      .catch(error => console.warn('[ttsAudio] output device refused:', wordsOf(error)));
  }
  return audio;
}

/** Ends once the sound is there, or will never be. */
const load = ({ audio, src }: Clip) =>
  new Promise(done => {
    for (const end of ['canplaythrough', 'error', 'emptied'])
      audio.addEventListener(end, done, { once: true });
    audio.src = src;
  });

/** Silences it too. Without this its sound would go on loading. */
function unload({ audio }: Clip) {
  audio.removeAttribute('src');
  audio.load();
}

/**
 * Plays speech one clip after the other. The server's own queue goes on only when it hears that a clip ended, so each
 * one ends exactly once, whatever becomes of its sound.
 */
export function createClipQueue(report: (event: Report) => void) {
  let waiting: Clip[] = [];
  let loading = 0;
  let playing: Clip | undefined;
  /** Ends the clip that plays now. */
  let end: ((reason: string) => void) | null = null;

  const tell = (type: Report['type'], { id }: Clip, reason?: string) => {
    if (id) report({ type, id, reason });
  };

  /** Several voices may read one line: it is skipped, and kept, as a whole. */
  const isOfLine = ({ line }: Clip) => end !== null && line !== null && line === playing?.line;

  async function loadAhead() {
    const next = waiting.find(({ audio }) => !audio.src);
    if (!next || loading === MOST_LOADING) return;
    loading += 1;
    await load(next);
    loading -= 1;
    void loadAhead();
  }

  function playNext() {
    const clip = end ? undefined : waiting.shift();
    if (!clip) return;
    const { audio } = clip;
    if (!audio.src) void load(clip);
    let watchdog: ReturnType<typeof setTimeout>;

    const finish = (reason: string) => {
      if (end !== finish) return;
      clearTimeout(watchdog);
      end = null;
      unload(clip);
      console.info('[ttsAudio] done:', reason);
      tell('ended', clip, reason);
      playNext();
    };
    playing = clip;
    end = finish;

    const watch = (ms: number, reason: string) => {
      clearTimeout(watchdog);
      watchdog = setTimeout(finish, ms, reason);
    };
    const watchLength = () => {
      if (end === finish && Number.isFinite(audio.duration)) {
        watch(Math.ceil((audio.duration + SPARE_SEC) * 1000), 'watchdog duration+5');
      }
    };
    watch(LONGEST_MS, 'watchdog 60s');
    watchLength();
    audio.addEventListener('loadedmetadata', watchLength);
    audio.addEventListener('playing', () => tell('started', clip), { once: true });
    audio.addEventListener('ended', () => finish('ended'));
    audio.addEventListener('error', event => finish(`error: ${wordsOf(audio.error ?? event)}`));
    audio.play().catch(error => finish(`play() rejected: ${wordsOf(error)}`));
  }

  return {
    enqueue({ id, src, groupId, isAhead = false, ...sound }: SpeechClip) {
      const place = isAhead ? waiting.findIndex(clip => !clip.isAhead && !isOfLine(clip)) : -1;
      const clip = { audio: prepare(sound), id, src, line: groupId ?? id, isAhead };
      waiting.splice(place < 0 ? waiting.length : place, 0, clip);
      playNext();
      void loadAhead();
    },
    skip() {
      const rest = waiting.filter(isOfLine);
      waiting = waiting.filter(clip => !isOfLine(clip));
      for (const clip of rest) {
        unload(clip);
        tell('ended', clip, 'ended');
      }
      end?.('ended');
    },
    /** The app's queue took it out, maybe while it is heard. */
    remove(line: string) {
      waiting.filter(clip => clip.line === line).forEach(unload);
      waiting = waiting.filter(clip => clip.line !== line);
      if (playing?.line === line) end?.('removed');
    },
    /** All but the line that plays. The server has forgotten these clips already. */
    clearWaiting() {
      waiting.filter(clip => !isOfLine(clip)).forEach(unload);
      waiting = waiting.filter(isOfLine);
    },
  };
}
