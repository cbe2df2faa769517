import './frame.css';
import type { ReactNode, Ref } from 'react';
import { SafeArea } from '../components/topbar/index.ts';

export interface FrameProps {
  ref?: Ref<HTMLDivElement>;
  /** The open tab: with another one, a place that broke is drawn again. */
  tab: string;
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

/** Where everything stands in the main window. A place whose content breaks leaves the others alone. */
export const Frame = ({ ref, tab, rail, notice, topBar, preview, page }: FrameProps) => (
  <div ref={ref} className="app-frame">
    <SafeArea name="navigation" resetKey={tab}>
      {rail}
    </SafeArea>
    <div className="app-column">
      <SafeArea name="notice" resetKey={tab}>
        {notice}
      </SafeArea>
      <SafeArea name="top bar" resetKey={tab}>
        {topBar}
      </SafeArea>
      <div className="app-stage" data-split={Boolean(preview && page) || undefined}>
        <SafeArea name="preview" resetKey={tab}>
          {preview}
        </SafeArea>
        {page}
      </div>
    </div>
  </div>
);
