/*
 * Declares the web fonts through CSS imports and lets a caller wait for the ones it is about to
 * draw with. Canvas text does not wait for a face to arrive, so loadTemplateFonts asks the browser
 * for each spec, a CSS font string such as 400 64px "Bebas Neue", and remembers the promise by
 * that string.
 */
import '@fontsource/bebas-neue/latin-400.css';
import '@fontsource/montserrat/latin-600.css';
import '@fontsource/montserrat/latin-800.css';
import '@fontsource/montserrat/latin-900-italic.css';
import '@fontsource/orbitron/latin-500.css';
import '@fontsource/orbitron/latin-800.css';
import '@fontsource/poppins/latin-500.css';
import '@fontsource/poppins/latin-600.css';
import '@fontsource/poppins/latin-700.css';
import '@fontsource/press-start-2p/latin-400.css';
import '@fontsource/rajdhani/latin-600.css';
import '@fontsource/rajdhani/latin-700.css';
import '@fontsource/russo-one/latin-400.css';
import '@fontsource/teko/latin-500.css';
import '@fontsource/teko/latin-600.css';
import '@fontsource/tilt-neon/latin-400.css';
import '@fontsource/yellowtail/latin-400.css';

const loading = new Map<string, Promise<unknown>>();

/** Never fails: a look whose letters didn't arrive is drawn in others. */
export function loadTemplateFonts(specs: readonly string[]): Promise<unknown> {
  return Promise.all(
    specs.map(spec => {
      // The catch is part of what is remembered, so a failed load counts as done and is not tried
      // again.
      const known = loading.get(spec) ?? document.fonts.load(spec).catch(() => {});
      loading.set(spec, known);
      return known;
    }),
  );
}
