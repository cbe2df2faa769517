import { plainNotice } from '#shared/plainError/index.ts';
import { windowMemory } from './stored.ts';

export type ToastTone = 'info' | 'success' | 'error';
export interface ToastText {
  text: string;
  tone: ToastTone;
}

const FAILURE =
  /fail|error|could ?n[o']t|can[' ]?t|unable|invalid|denied|not (found|configured|connected)|missing|expired|refused|timed? ?out/i;
const KEPT = 'sendaro.toastsAfterReload';

let show: ((toast: ToastText) => void) | null = null;

/** The `Toaster` on the page takes every toast until it hands this back. */
export function showToastsWith(target: (toast: ToastText) => void) {
  show = target;
  return () => {
    if (show === target) show = null;
  };
}

/**
 * Tells the streamer how something went. Without a tone the wording decides, and it knows only English:
 * name the tone of every translated text.
 */
export function toast(text: string, tone?: ToastTone) {
  const said = text.trim();
  if (!said) return;
  const kind = tone ?? (FAILURE.test(said) ? 'error' : 'info');
  console[kind === 'error' ? 'warn' : 'info'](`[toast] ${said}`);
  show?.({ text: (kind === 'error' && plainNotice(said)) || said, tone: kind });
}
toast.error = (text: string) => toast(text, 'error');

/** For a result that the page would reload away. */
export function toastAfterReload(text: string, tone: ToastTone = 'info') {
  const isKept = windowMemory.keepJson(KEPT, [...readKept(), { text, tone }].slice(-3));
  if (!isKept) toast(text, tone);
}

export function takeKeptToasts(): ToastText[] {
  const kept = readKept();
  windowMemory.forget(KEPT);
  return kept;
}

function readKept(): ToastText[] {
  const kept = windowMemory.recallJson(KEPT);
  if (!Array.isArray(kept)) return [];
  return kept
    .filter(item => typeof item?.text === 'string' && item.text.trim())
    .map(({ text, tone }) => ({ text, tone: tone === 'error' || tone === 'success' ? tone : 'info' }));
}
