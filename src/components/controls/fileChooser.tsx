import { useRef } from 'react';

/** For `accept`: what the app can play, by the names that computers give it. */
export const SOUND_FILES = 'audio/*,.mp3,.wav,.ogg,.m4a';

/** The system's file chooser: `open` belongs to the button that the streamer sees, `input` is drawn beside it. */
export function useFileChooser(accept: string, onChoose: (file: File) => void) {
  const chooser = useRef<HTMLInputElement>(null);

  function chosen() {
    const file = chooser.current?.files?.[0];
    // Emptied each time: the same file, chosen again, would be no change to the browser.
    if (chooser.current) chooser.current.value = '';
    if (file) onChoose(file);
  }

  return {
    open: () => chooser.current?.click(),
    input: <input ref={chooser} type="file" accept={accept} hidden onChange={chosen} />,
  };
}
