/*
 * Draws the modal dialog where platforms are set up and picks its body from `view`: the list, the
 * stream view, or, for any other value, the view of the platform with that id. The view, the panel
 * and the platform being added are owned by the parent, so each change goes up through `onView`,
 * `onMore` or `onAdd` and comes back as a prop. `PlatformsDialog` draws the frame and the heading,
 * while `Content` inside it asks for the relay and hands that one value to its children.
 */
import './platforms.css';
import { ArrowLeft } from 'lucide-react';
import { useEffect, useId, useRef, useState } from 'react';
import { Backdrop, CloseButton } from '../../components/layers/index.ts';
import { SafeArea } from '../../components/topbar/index.ts';
import { t } from '../../i18n/index.ts';
import { openTab } from '../../services/pageEvents.ts';
import { AddPlatformDialog, StreamView, useRelay } from '../relay/index.ts';
import { PlatformList } from './PlatformList.tsx';
import type { View } from './PlatformsPanel.tsx';
import { PlatformView } from './PlatformView.tsx';
import type { Panel } from './panel.ts';
import { useViewFocus } from './useViewFocus.ts';

interface ContentProps {
  view: View;
  onView: (view: View) => void;
  onMore: () => void;
  panel: Panel;
  /** The place to stream to that is being added: a platform, "" for any, or null for none. */
  adding: string | null;
  onAdd: (platform: string | null) => void;
}
interface PlatformsDialogProps extends ContentProps {
  open: boolean;
  onClose: () => void;
}

/** Drawn only while the dialog is open, and so is the relay asked only then. */
function Content({ view, onView, onMore, panel, adding, onAdd }: ContentProps) {
  // Asked for once and passed to the list, the stream view, the platform view and the add dialog,
  // so they all work on the same relay state.
  const relay = useRelay();
  const openStream = () => onView('stream');
  // Opened together with this dialog, it would lie under it.
  const [isDrawn, setDrawn] = useState(false);
  // The effect runs after the first commit, so `pick` is null on the first render and takes the
  // value of `adding` on the next. With `adding` already "" when the dialog opens, the add dialog
  // gets null first and then "", which opens it after this one.
  useEffect(() => setDrawn(true), []);
  // The key makes React build the body anew when the view changes, so local state from one
  // platform's view can't carry over to another's, though both use the same component. The add
  // dialog stands outside the keyed element and therefore survives a change of view.
  return (
    <>
      <div key={view} className="platforms-body" data-view={view}>
        {view === 'list' ? (
          <PlatformList panel={panel} relay={relay} onOpen={onView} onMore={onMore} />
        ) : view === 'stream' ? (
          <>
            <h3 className="platforms-heading">{t('Sending your stream')}</h3>
            <StreamView
              relay={relay}
              onAdd={() => onAdd('')}
              onPlatform={onView}
              onTab={tab => {
                panel.close();
                openTab(tab);
              }}
            />
          </>
        ) : (
          <PlatformView panel={panel} relay={relay} platform={view} onAdd={onAdd} onOpenStream={openStream} />
        )}
      </div>
      <AddPlatformDialog relay={relay} pick={isDrawn ? adding : null} onClose={() => onAdd(null)} />
    </>
  );
}

/** Where every platform is set up: a list at the side of the window, and a view for each. */
export default function PlatformsDialog(props: PlatformsDialogProps) {
  // `open` and `onClose` belong to the frame. What is left is exactly what `Content` takes, so a
  // prop added to `ContentProps` reaches it without a change here.
  const { open, onClose, ...content } = props;
  const { view, onView } = content;
  const box = useRef<HTMLDivElement>(null);
  const heading = useId();
  useViewFocus(view);
  // `closing || undefined` leaves the attribute out while the dialog is open. A plain false would
  // be written as data-closing="false", which a CSS selector for the bare attribute still matches.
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
            <Content {...content} />
          </SafeArea>
        </div>
      )}
    </Backdrop>
  );
}
