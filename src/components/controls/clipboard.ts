/** The old way, for pages that may not use the clipboard. */
export function copyViaTextarea(text: string) {
  if (typeof document === 'undefined') return false;
  const before = document.activeElement;
  const area = document.createElement('textarea');
  area.value = text;
  area.readOnly = true;
  area.style.cssText = 'position:fixed;top:0;left:0;width:1px;height:1px;opacity:0;pointer-events:none';
  document.body.append(area);
  area.select();
  let copied = false;
  try {
    copied = document.execCommand('copy');
  } catch {
    copied = false;
  }
  area.remove();
  if (before instanceof HTMLElement) before.focus({ preventScroll: true });
  return copied;
}

/** Fails with the clipboard's own error when neither way works. */
export async function copyToClipboard(text: string | null | undefined) {
  const copied = text ?? '';
  try {
    await navigator.clipboard.writeText(copied);
  } catch (error) {
    if (!copyViaTextarea(copied)) throw error;
  }
}
