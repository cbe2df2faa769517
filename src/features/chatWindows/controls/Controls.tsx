/*
 * Draws the buttons on the chat window and, once opened, the drawer with its settings. The VR
 * window also gets a drag handle, a click-through button and a close button. Two things make that
 * window take clicks, both through the mouse object of the chat window: useHover while the pointer
 * is over the controls, and MouseButton until it is pressed again. Whether the side panels are
 * folded is a setting, while the open drawer is state of this component and starts closed.
 */
import './controls.css';
import {
  ChevronLeft,
  ChevronRight,
  GripVertical,
  MousePointer2,
  MousePointerBan,
  Settings,
  X,
} from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { t } from '../../../i18n/index.ts';
import { apiPostWithToast } from '../../../services/api.ts';
import { hasSidePanels } from '../panels/column.ts';
import { isAppWindow, isVrWindow } from '../window/address.ts';
import { useChatWindow, useShown, useWindowSettings } from '../window/chatWindow.ts';
import { Drawer } from './Drawer.tsx';

/** Lets the window take clicks for as long as the pointer is over its controls. */
function useHover() {
  const { mouse } = useChatWindow();
  // Goes on the outer div of Controls, which also holds the drawer, so a pointer over the open
  // drawer counts as over the controls.
  const controls = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!isVrWindow) return;
    // The event pointerover bubbles, so one listener on the root hears of each element that the
    // pointer enters, and moving from a button to the chat reports false.
    const onOver = ({ target }: PointerEvent) => mouse.hover(controls.current!.contains(target as Node));
    // Over the handle the system has the pointer, and the page hears that it left.
    function onLeave({ clientX: x, clientY: y }: PointerEvent) {
      const { left, right, top, bottom } = controls.current!.getBoundingClientRect();
      // Only a point outside the box ends the hover. With edges at 10 and 210, leaving at x 100
      // within the height keeps the clicks, while x 300 gives them up.
      if (x < left || x > right || y < top || y > bottom) mouse.hover(false);
    }
    const page = document.documentElement;
    page.addEventListener('pointerover', onOver);
    page.addEventListener('pointerleave', onLeave);
    return () => {
      page.removeEventListener('pointerover', onOver);
      page.removeEventListener('pointerleave', onLeave);
      // After the controls are gone no pointer event would report the end of the hover, so it is
      // ended here.
      mouse.hover(false);
    };
  }, [mouse]);
  return controls;
}

function MouseButton() {
  const { mouse, isPinned } = useChatWindow();
  // Pinned is the opposite of click-through: true means that the window catches clicks. That is
  // why the title then says OFF and data-on is set only while it is not pinned.
  const pinned = useShown(isPinned);
  const title = pinned
    ? t('Click-through OFF: window catches clicks. Click to let clicks pass through.')
    : t('Click-through ON: clicks pass through. Click to make the window interactive again.');
  // The capital letter matters: JSX takes a name in lower case for an HTML tag.
  const Sign = pinned ? MousePointer2 : MousePointerBan;
  return (
    <button
      type="button"
      title={title}
      aria-label={title}
      data-on={!pinned || undefined}
      onClick={() => mouse.pin(!pinned)}
    >
      <Sign aria-hidden="true" />
    </button>
  );
}

/** The few settings that a streamer needs without leaving the game, and in VR the window's own buttons. */
export function Controls() {
  const { settings, change } = useWindowSettings();
  const [open, setOpen] = useState(false);
  const controls = useHover();
  const { sidePanelsCollapsed: isCollapsed } = settings;
  const panelsTitle = isCollapsed
    ? t('Show side panels (Stream status, watchers, commands)')
    : t('Hide side panels');
  const Arrow = isCollapsed ? ChevronRight : ChevronLeft;
  // The data attributes get undefined and not false when they don't apply. React would write false
  // out as text, and a style that asks only whether the attribute is there would still match.
  return (
    <div ref={controls} className="window-controls" data-large={isAppWindow || undefined}>
      <div className="control-buttons">
        {isVrWindow && (
          <span className="drag-handle" title={t('Drag to move the VR overlay window')}>
            <GripVertical aria-hidden="true" />
          </span>
        )}
        {hasSidePanels(settings) && (
          <button
            type="button"
            title={panelsTitle}
            aria-label={panelsTitle}
            data-on={!isCollapsed || undefined}
            onClick={() => change({ sidePanelsCollapsed: !isCollapsed })}
          >
            <Arrow aria-hidden="true" />
          </button>
        )}
        {isVrWindow && <MouseButton />}
        <button
          type="button"
          title={t('VR overlay controls')}
          aria-label={t('VR overlay controls')}
          aria-expanded={open}
          onClick={() => setOpen(!open)}
        >
          {open ? <X aria-hidden="true" /> : <Settings aria-hidden="true" />}
        </button>
        {isVrWindow && (
          <button
            type="button"
            className="close-window"
            title={t('Close VR overlay window')}
            aria-label={t('Close VR overlay window')}
            onClick={() => apiPostWithToast('POST /api/vr/close')}
          >
            <X aria-hidden="true" />
          </button>
        )}
      </div>
      {open && <Drawer />}
    </div>
  );
}
