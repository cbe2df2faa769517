import { useEffect, useState } from 'react';
import type { DeckPictures, DeckRenderRequest } from '#shared/contract/deck.ts';
import { apiRequest } from '../../services/api.ts';

type Pictures = Pick<DeckPictures, 'images' | 'strips'>;

/** Keys as the app draws them, anew all the time. What can't be drawn right now keeps its last picture. */
export function useKeyPictures(wanted: DeckRenderRequest, everyMs = 2500): Pictures {
  const [pictures, setPictures] = useState<Pictures>({ images: {}, strips: {} });
  const asked = JSON.stringify(wanted);
  useEffect(() => {
    let isOpen = true;
    const draw = () =>
      apiRequest('POST /api/deck/render', {
        body: { ...JSON.parse(asked), preview: true, closed: false },
      }).then(
        ({ images, strips }) => isOpen && setPictures({ images, strips }),
        () => {},
      );
    void draw();
    const timer = setInterval(() => document.hidden || void draw(), everyMs);
    return () => {
      isOpen = false;
      clearInterval(timer);
    };
  }, [asked, everyMs]);
  return pictures;
}
