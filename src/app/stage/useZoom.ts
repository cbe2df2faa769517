import { type RefObject, useCallback, useLayoutEffect, useState } from 'react';
import { placeOf } from '../../components/nav/index.ts';
import { useAppWindow, useLook, useSetting } from '../../live/index.tsx';
import { fitChat, fitOverlay, stepZoom } from './zoom.ts';

const STEP = 0.1;

interface Options {
  tab: string;
  stage: RefObject<HTMLElement | null>;
  /** What is fitted; its size is read without its own zoom. */
  content: RefObject<HTMLElement | null>;
}

/** How large the preview is drawn: as the streamer chose, or so that it can be seen whole. */
export function useZoom({ tab, stage, content }: Options) {
  const { live, updateSetting } = useAppWindow();
  const chosen = useSetting('previewZoomPref');
  const look = useLook();
  const [fitted, setFitted] = useState(1);
  const fits = !chosen;

  const preview = placeOf(tab)?.tab.preview;
  const scale = preview?.shows === 'speech' ? look.ttsPill.scale || 1 : look.overlayScale;
  const measure = useCallback(() => {
    const box = stage.current;
    if (!box) return 1;
    const room = { width: box.clientWidth, height: box.clientHeight };
    const { width, height = 1 } = preview ?? {};
    if (typeof width === 'number') return fitOverlay({ width, height }, room);
    const { offsetWidth = 1, scrollHeight = 1 } = content.current ?? {};
    return fitChat({ width: offsetWidth * scale, height: scrollHeight * scale }, room);
  }, [preview, scale, stage, content]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: most changes of the look change what has to fit.
  useLayoutEffect(() => {
    if (!fits) return;
    const refit = () => setFitted(measure());
    refit();
    const room = new ResizeObserver(refit);
    if (stage.current) room.observe(stage.current);
    // What has grown must fit, but the preview doesn't breathe with the chat, nor with rows that are on their way out.
    const rows = new ResizeObserver(() => {
      if (!live.chat.now().some(({ exiting }) => exiting)) setFitted(zoom => Math.min(zoom, measure()));
    });
    if (content.current) rows.observe(content.current);
    return () => {
      room.disconnect();
      rows.disconnect();
    };
  }, [fits, measure, look, live, stage, content]);

  const zoom = chosen || fitted;
  const choose = (next: number) => updateSetting('previewZoomPref', next);
  return {
    zoom,
    fits,
    zoomIn: () => choose(stepZoom(zoom, STEP)),
    zoomOut: () => choose(stepZoom(zoom, -STEP)),
    reset: () => choose(1),
    fit() {
      choose(0);
      setFitted(measure());
    },
  };
}
export type Zoom = ReturnType<typeof useZoom>;
