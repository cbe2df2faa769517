import './platforms.css';
import { ArrowLeft } from 'lucide-react';
import { useId, useRef } from 'react';
import { Backdrop, CloseButton } from '../../components/layers/index.ts';
import { SafeArea } from '../../components/topbar/index.ts';
import { t } from '../../i18n/index.ts';
import { PlatformList } from './PlatformList.tsx';
import type { View } from './PlatformsPanel.tsx';
import { PlatformView } from './PlatformView.tsx';
import type { Panel } from './panel.ts';
import { useViewFocus } from './useViewFocus.ts';

interface PlatformsDialogProps {
  open: boolean;
  onClose: () => void;
  view: View;
  onView: (view: View) => void;
  onMore: () => void;
  panel: Panel;
}

/** Where every platform is set up: a list at the side of the window, and a view for each. */
export default function PlatformsDialog(props: PlatformsDialogProps) {
  const { open, onClose, view, onView, onMore, panel } = props;
  const box = useRef<HTMLDivElement>(null);
  const heading = useId();
  useViewFocus(view);
  return (
    <Backdrop open={open} onClose={onClose} box={box} className="platforms-backdrop">
      {closing => (
        <div
          ref={box}
          className="platforms-dialog"
          role="dialog"
          aria-modal="true"
          aria-labelledby={heading}
          tabIndex={-1}
          data-closing={closing || undefined}
        >
          <header className="platforms-head">
            <h2 id={heading}>
              {view === 'list' ? (
                t('Platforms')
              ) : (
                <button
                  type="button"
                  className="platforms-back"
                  data-to="list"
                  onClick={() => onView('list')}
                >
                  <ArrowLeft size={18} aria-hidden="true" />
                  {t('Platforms')}
                </button>
              )}
            </h2>
            <CloseButton onClose={onClose} />
          </header>
          <SafeArea name="The Platforms panel" resetKey={open}>
            <div key={view} className="platforms-body" data-view={view}>
              {view === 'list' ? (
                <PlatformList panel={panel} onOpen={onView} onMore={onMore} />
              ) : (
                <PlatformView panel={panel} platform={view} />
              )}
            </div>
          </SafeArea>
        </div>
      )}
    </Backdrop>
  );
}
