import './frame.css';
import type { ReactNode } from 'react';

interface FrameProps {
  /** The navigation at the left; null hides it. */
  rail: ReactNode;
  /** Above the top bar, for what the streamer must not miss. */
  notice?: ReactNode;
  topBar: ReactNode;
  /** The live preview. Without one the page takes the whole width. */
  preview?: ReactNode;
  /** The page of the current tab; null leaves everything to the preview. */
  page: ReactNode;
}

/** Where everything stands in the main window. */
export const Frame = ({ rail, notice, topBar, preview, page }: FrameProps) => (
  <div className="app-frame">
    {rail}
    <div className="app-column">
      {notice}
      {topBar}
      <div className="app-stage" data-split={Boolean(preview && page) || undefined}>
        {preview && <div className="app-preview">{preview}</div>}
        {page && <main className="app-page">{page}</main>}
      </div>
    </div>
  </div>
);
