let playing: HTMLAudioElement | null = null;

/** Lets the streamer hear a voice or a sound. The next one cuts it off; the speech on stream goes on. */
export function playTestAudio(src: string, volume?: number) {
  playing?.pause();
  playing = new Audio(src);
  playing.volume = Number.isFinite(volume) ? Math.min(1, Math.max(0, volume!)) : 1;
  playing.play().catch(error => console.warn('[ttsAudio] test play rejected', error));
}
