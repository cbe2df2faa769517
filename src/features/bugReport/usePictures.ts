/*
 * Keeps the pictures chosen for a report, checks new ones for type, size and number, and makes
 * their preview URLs. The list is state and drives the render, while a ref remembers each URL
 * made, since they are all released together on unmount, those of removed pictures included.
 */
import { useEffect, useRef, useState } from 'react';
import { t } from '../../i18n/index.ts';

const MAX_BYTES = 10 * 1024 * 1024;
export const MAX_PICTURES = 5;
export const PICTURE_TYPES = ['image/png', 'image/jpeg', 'image/gif', 'image/webp'];

export interface Picture {
  key: number;
  file: File;
  name: string;
  /** For its preview. */
  url: string;
}

/** The pictures that go with a report. They leave with the form. */
export function usePictures() {
  const [pictures, setPictures] = useState<readonly Picture[]>([]);
  // Nothing is taken out of it before unmount, so its length gives keys that stay unique even
  // after a removal.
  const made = useRef<string[]>([]);
  useEffect(
    () => () => {
      for (const url of made.current) URL.revokeObjectURL(url);
    },
    [],
  );

  /** Answers why one of them was turned away; empty when all are in. */
  function add(files: readonly File[]): string {
    const added: Picture[] = [];
    let problem = '';
    for (const file of files) {
      if (!PICTURE_TYPES.includes(file.type)) {
        problem = t('Only pictures can go with a report: PNG, JPEG, GIF or WebP.');
      } else if (file.size > MAX_BYTES) {
        problem = t('{name} is too big: 10 MB at most.', { name: file.name || t('That picture') });
      } else if (pictures.length + added.length >= MAX_PICTURES) {
        problem = t('{max} pictures at most.', { max: MAX_PICTURES });
        // No later file could fit, whereas a wrong type or size skips just that file. With three
        // pictures held, four good files add two and report the limit.
        break;
      } else {
        const url = URL.createObjectURL(file);
        made.current.push(url);
        added.push({ key: made.current.length, file, name: file.name || 'screenshot.png', url });
      }
    }
    setPictures([...pictures, ...added]);
    return problem;
  }

  return {
    pictures,
    add,
    remove: (key: number) => setPictures(pictures.filter(picture => picture.key !== key)),
    isFull: pictures.length >= MAX_PICTURES,
  };
}
