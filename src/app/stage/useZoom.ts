import { type RefObject, useEffect, useRef, useState } from 'react';
import { placeOf } from '../../components/nav/index.ts';
import { useAppWindow, useLook, useSetting } from '../state/index.tsx';
import { fitChat, fitWidth, stepZoom } from './zoom.ts';

/** The settings panel, which covers the right of the stage. */
export const PANEL_WIDTH = 360;
const STEP = 0.1;

interface Options {
  tab: string;
  pageShown: boolean;
  stage: RefObject<HTMLElement | null>;
  /** What is fitted; its size is read without its own zoom. */
  content: RefObject<HTMLElement | null>;
}

/** How large the preview is drawn: as the streamer chose, or so that it can be seen whole. */
export function useZoom({ tab, pageShown, stage, content }: Options) {
  const { updateSetting } = useAppWindow();
  const chosen = useSetting('previewZoomPref');
  const { fontSize, iconSize, maxMessages, overlayScale } = useLook();
  const [fitted, setFitted] = useState(1);
  const fits = !chosen;

  const measure = useRef(() => {});
  useEffect(() => {
    measure.current = () => {
      const box = stage.current;
      if (!box) return;
      const room = { width: box.clientWidth - (pageShown ? PANEL_WIDTH : 0), height: box.clientHeight };
      const width = placeOf(tab)?.tab.stage;
      const drawn = content.current;
      const size = drawn && {
        width: drawn.offsetWidth * overlayScale,
        height: Math.max(1, drawn.scrollHeight) * overlayScale,
      };
      setFitted(typeof width === 'number' ? fitWidth(width, room) : size ? fitChat(size, room) : 1);
    };
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them changes what has to fit.
  useEffect(() => {
    if (!fits) return;
    // A frame later the rows have their new size.
    const frame = requestAnimationFrame(() => measure.current());
    return () => cancelAnimationFrame(frame);
  }, [fits, tab, pageShown, fontSize, iconSize, maxMessages, overlayScale]);

  useEffect(() => {
    if (!fits || !stage.current) return;
    const sizes = new ResizeObserver(() => measure.current());
    sizes.observe(stage.current);
    return () => sizes.disconnect();
  }, [fits, stage]);

  const zoom = chosen || fitted;
  const choose = (next: number) => updateSetting('previewZoomPref', next);
  return {
    zoom,
    fits,
    zoomIn: () => choose(stepZoom(zoom, STEP)),
    zoomOut: () => choose(stepZoom(zoom, -STEP)),
    reset: () => choose(1),
    fit: () => choose(0),
  };
}
export type Zoom = ReturnType<typeof useZoom>;
