import { isCommandKey } from '../components/controls/keys.ts';

const TYPED_IN = 'input, textarea, [contenteditable]';

/** Ctrl+A means the open page or dialog, and not the window around it with its preview. Answers what ends it. */
export function selectPageOnly() {
  function onKey(event: KeyboardEvent) {
    const { target, defaultPrevented } = event;
    if (defaultPrevented || !isCommandKey(event, 'a') || !(target instanceof Element)) return;
    if (target.closest(TYPED_IN)) return;
    const room = target.closest('[role=dialog]') ?? document.querySelector('main');
    event.preventDefault();
    if (room) getSelection()?.selectAllChildren(room);
  }
  document.addEventListener('keydown', onKey);
  return () => document.removeEventListener('keydown', onKey);
}
