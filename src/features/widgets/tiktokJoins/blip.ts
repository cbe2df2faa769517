const SILENCE = 0.0001;

/** A soft tone for each viewer who comes. A page that has no audio stays silent. */
export function createBlip() {
  let audio: AudioContext | null = null;

  function play() {
    audio ??= new AudioContext();
    audio.resume().catch(() => {});
    const start = audio.currentTime;
    const tone = audio.createOscillator();
    const gain = audio.createGain();
    tone.frequency.value = 880;
    gain.gain.setValueAtTime(SILENCE, start);
    gain.gain.exponentialRampToValueAtTime(0.15, start + 0.02);
    gain.gain.exponentialRampToValueAtTime(SILENCE, start + 0.25);
    tone.connect(gain).connect(audio.destination);
    tone.start(start);
    tone.stop(start + 0.26);
  }

  return {
    play() {
      try {
        play();
      } catch {
        // The card says it too.
      }
    },
    stop() {
      audio?.close().catch(() => {});
    },
  };
}
