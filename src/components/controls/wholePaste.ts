import type { ClipboardEvent } from 'react';

/**
 * What is pasted in place of all that a box holds, or null where it only joins it. It is as whole as it gets: a box that
 * otherwise waits for Enter takes it at once.
 */
export function wholePaste({ clipboardData, currentTarget: box }: ClipboardEvent<HTMLInputElement>) {
  const isAll = box.selectionStart === 0 && box.selectionEnd === box.value.length;
  const text = clipboardData.getData('text').trim();
  return isAll && text ? text.slice(0, box.maxLength < 0 ? undefined : box.maxLength) : null;
}
