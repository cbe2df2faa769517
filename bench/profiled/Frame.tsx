import { Profiler, type ReactNode } from 'react';
import { type FrameProps, Frame as Plain } from '../../src/app/Frame.tsx';

// Read by window.ts, which runs outside of the browser.
globalThis.drawn = {};

const counted = (place: string, content: ReactNode) =>
  content && (
    <Profiler
      id={place}
      onRender={id => {
        globalThis.drawn[id] = (globalThis.drawn[id] ?? 0) + 1;
      }}
    >
      {content}
    </Profiler>
  );

/** The frame of the main window, which also counts the work of each of its places. */
export const Frame = ({ rail, notice, topBar, preview, page, ...rest }: FrameProps) => (
  <Plain
    {...rest}
    rail={counted('rail', rail)}
    notice={counted('notice', notice)}
    topBar={counted('top bar', topBar)}
    preview={counted('preview', preview)}
    page={counted('page', page)}
  />
);
