/** Long enough to be read out, also behind something longer. */
const KEPT_MS = 10_000;

let heard: ShadowRoot | null = null;

/**
 * Makes a box the window's place for what is only heard. A screen reader watches it from before the first words on; the
 * closed tree keeps them out of the page's text, in which they would be found a second time.
 */
export function sayIn(box: HTMLElement | null) {
  if (!box) return;
  const host = document.createElement('div');
  heard = host.attachShadow({ mode: 'closed' });
  box.append(host);
  return () => {
    host.remove();
    heard = null;
  };
}

const isBeingSaid = (text: string) => [...(heard?.children ?? [])].some(line => line.textContent === text);

/** Says once what has come about by itself, to whoever hears the page instead of seeing it. */
export function say(text: string) {
  if (!isBeingSaid(text)) sayAgain(text);
}

/** The same for what is news each time: the answer to a press, or a second "gg" in chat. */
export function sayAgain(text: string) {
  if (!heard) return;
  const line = document.createElement('p');
  line.textContent = text;
  heard.append(line);
  setTimeout(() => line.remove(), KEPT_MS);
}
