const CONTROLS = 'button, a, input, select, label, summary, [role]';
const DOUBLE_CLICK = { ms: 500, pixels: 6 };

/** A button with other words is another one. */
const wordsOn = (control: Element | null) =>
  control instanceof HTMLButtonElement ? control.textContent : '';
const controlAt = ({ target }: Event) => (target instanceof Element ? target.closest(CONTROLS) : null);

/**
 * Whoever clicks twice means what they saw: the second click presses nothing that has come into its place since, such as
 * the next screen, and closes no dialog or menu that the first one has opened. Answers what ends it.
 */
export function pressNothingTwice() {
  let pressed: Element | null = null;
  let words = '';
  let last = { timeStamp: Number.NEGATIVE_INFINITY, clientX: 0, clientY: 0 };
  let isStray = false;

  const isAnother = (control: Element | null) =>
    pressed !== null && (control !== pressed || wordsOn(control) !== words);

  /** The first to come, and what closes by a press beside it goes by it. It doesn't tell how often it came. */
  function onPointer(event: PointerEvent) {
    const { timeStamp, clientX, clientY } = event;
    const isSecond =
      timeStamp - last.timeStamp < DOUBLE_CLICK.ms &&
      Math.hypot(clientX - last.clientX, clientY - last.clientY) < DOUBLE_CLICK.pixels;
    if (isSecond && isAnother(controlAt(event))) event.stopPropagation();
    last = { timeStamp, clientX, clientY };
  }
  function onDown(event: MouseEvent) {
    const control = controlAt(event);
    isStray = event.detail > 1 && (isAnother(control) || control?.ariaHasPopup != null);
    // It would select a word, too, and take the focus from the box that has just got it.
    if (isStray) event.preventDefault();
    // A third click is meant for what the second one has shown.
    pressed = control;
    words = wordsOn(control);
  }
  function onClick(event: MouseEvent) {
    if (!isStray || event.detail < 2) return;
    event.preventDefault();
    event.stopPropagation();
  }
  window.addEventListener('pointerdown', onPointer, true);
  window.addEventListener('mousedown', onDown, true);
  window.addEventListener('click', onClick, true);
  return () => {
    window.removeEventListener('pointerdown', onPointer, true);
    window.removeEventListener('mousedown', onDown, true);
    window.removeEventListener('click', onClick, true);
  };
}
