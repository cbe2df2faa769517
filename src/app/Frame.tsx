import './frame.css';
import type { ReactNode, Ref } from 'react';

interface FrameProps {
  ref?: Ref<HTMLDivElement>;
  /** The navigation at the left; null hides it. */
  rail: ReactNode;
  /** Above the top bar, for what the streamer must not miss. */
  notice?: ReactNode;
  topBar: ReactNode;
  /** The live preview. Without one the page takes the whole width. */
  preview?: ReactNode;
  /** The page of the open tab, as a `main` of the class "app-page"; null leaves everything to the preview. */
  page: ReactNode;
}

/** Where everything stands in the main window. */
export const Frame = ({ ref, rail, notice, topBar, preview, page }: FrameProps) => (
  <div ref={ref} className="app-frame">
    {rail}
    <div className="app-column">
      {notice}
      {topBar}
      <div className="app-stage" data-split={Boolean(preview && page) || undefined}>
        {preview && <div className="app-preview">{preview}</div>}
        {page}
      </div>
    </div>
  </div>
);
