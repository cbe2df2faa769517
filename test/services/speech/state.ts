import { hum } from '../../silence.ts';

/** What was spoken, the oldest first. `request` is the text as it came, with all that surrounds it. */
export function createSpoken() {
  const spoken: { engine: string; request: string; voice: string }[] = [];

  return {
    spoken,
    /** Answers the sound: a hum, for as long as the text would take. */
    speak(engine: string, request: string, voice: string) {
      spoken.push({ engine, request, voice });
      return Buffer.from(hum(0.2 + request.length / 500));
    },
  };
}
export type Speak = ReturnType<typeof createSpoken>['speak'];
