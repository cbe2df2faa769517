import { useLayoutEffect, useRef, useState } from 'react';

const GAP = 12;
const LEAST = 70;
/** By then the panels beside the stage have moved. */
const SETTLED_MS = 400;

function findZoomBar(from: Element) {
  for (let box = from.parentElement; box; box = box.parentElement) {
    const bar = box.querySelector('[data-zoombar]');
    if (bar) return bar;
  }
  return null;
}

interface PreviewCaptionProps {
  text: string;
  /** Names how the stage is laid out: another one is measured anew. */
  layout: unknown;
}

/** What the preview shows, as far as the zoom bar leaves room. */
export function PreviewCaption({ text, layout }: PreviewCaptionProps) {
  const ref = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState<number | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: both move the zoom bar.
  useLayoutEffect(() => {
    const caption = ref.current;
    const bar = caption && findZoomBar(caption);
    if (!bar) return;
    const measure = () =>
      setRoom(bar.getBoundingClientRect().left - caption.getBoundingClientRect().left - GAP);
    measure();
    const late = setTimeout(measure, SETTLED_MS);
    const sizes = new ResizeObserver(measure);
    sizes.observe(bar);
    if (caption.parentElement) sizes.observe(caption.parentElement);
    return () => {
      clearTimeout(late);
      sizes.disconnect();
    };
  }, [text, layout]);

  const hidden = room !== null && room < LEAST;
  return (
    <div
      ref={ref}
      className="preview-caption"
      title={text}
      style={{ maxWidth: room ?? undefined, visibility: hidden ? 'hidden' : undefined }}
    >
      {text}
    </div>
  );
}
