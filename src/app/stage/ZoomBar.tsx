/*
 * Draws the row of preview controls and holds no zoom itself: the buttons call the functions of
 * the Zoom object from useZoom, whose new value comes back as a prop and updates the percentage,
 * the limits and the pressed state of Fit. Hiding the page and changing the background are passed
 * up to the parent. Only the copy button keeps a short-lived state here.
 */
import { Check, Link, Minus, PanelRight, Plus, Wallpaper } from 'lucide-react';
import type { ReactNode } from 'react';
import type { StreamAppWords } from '#shared/streamApps/index.ts';
import { useMoment } from '../../components/controls/copying.tsx';
import { copyToClipboard } from '../../components/controls/index.ts';
import { toast } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import type { Zoom } from './useZoom.ts';
import { LEAST_ZOOM, MOST_ZOOM } from './zoom.ts';

const COPIED_MS = 1400;

interface ButtonProps {
  title: string;
  disabled?: boolean;
  pressed?: boolean;
  onClick: () => void;
  children: ReactNode;
}

/**
 * Without `pressed` React leaves `aria-pressed` out, so only a button that passes it is announced
 * as a toggle.
 */
const Button = ({ title, disabled, pressed, onClick, children }: ButtonProps) => (
  <button type="button" title={title} disabled={disabled} aria-pressed={pressed} onClick={onClick}>
    {children}
  </button>
);

function CopyLink({ link, app }: { link: string; app: StreamAppWords }) {
  const [copied, showCopied] = useMoment(COPIED_MS);
  // The confirmation waits until the clipboard call has succeeded. A failure is caught here,
  // because nothing awaits the click handler and the promise would reject unhandled.
  async function copy() {
    try {
      await copyToClipboard(link);
      showCopied();
    } catch {
      toast.error(t("Couldn't copy the link. Select it and press Ctrl+C."));
    }
  }
  const title = t(
    "Copy this overlay's link, ready to paste into a browser source in {app}. Every link is also listed under {sources}.",
    { app: app.name, sources: app.Sources },
  );
  const label = app.id === 'other' ? t('Copy link') : t('Copy {app} link', { app: app.name });
  // `data-on` is undefined and not false while nothing is copied: React would write a false data
  // attribute as the text "false", and the attribute would still be there.
  return (
    <Button title={title} onClick={copy}>
      {copied ? <Check size={13} aria-hidden="true" /> : <Link size={13} aria-hidden="true" />}
      <span className="stage-copy" data-on={copied || undefined}>
        {copied ? t('Copied') : label}
      </span>
    </Button>
  );
}

interface ZoomBarProps {
  zoom: Zoom;
  link: string;
  pageShown: boolean;
  onTogglePage: () => void;
  onNextBackground: () => void;
}

/** Floats over the preview, and changes nothing that viewers see. */
export function ZoomBar({ zoom, link, pageShown, onTogglePage, onNextBackground }: ZoomBarProps) {
  const app = useStreamAppWords();
  const words = { app: app.name };
  // The steps clamp to the same limits that disable the buttons: from 2.95 a step in gives 3, not
  // 3.05, and the plus goes dead. The percentage is rounded since 0.29 * 100 falls just short of
  // 29 in floating point.
  return (
    <div className="stage-bar" data-zoombar="">
      <Button
        title={t('Zoom the preview out. {app} is not affected.', words)}
        disabled={zoom.zoom <= LEAST_ZOOM}
        onClick={zoom.zoomOut}
      >
        <Minus size={13} aria-label={t('Zoom out')} />
      </Button>
      <Button
        title={zoom.fits ? t('Fitted to the preview. Click for 100%.') : t('Reset to 100%')}
        onClick={zoom.reset}
      >
        {t('{pct}%', { pct: Math.round(zoom.zoom * 100) })}
      </Button>
      <Button
        title={t('Zoom the preview in. {app} is not affected.', words)}
        disabled={zoom.zoom >= MOST_ZOOM}
        onClick={zoom.zoomIn}
      >
        <Plus size={13} aria-label={t('Zoom in')} />
      </Button>
      <Button
        title={t('Auto-fit overlay to preview (re-fits on resize until you zoom manually)')}
        pressed={zoom.fits}
        onClick={zoom.fit}
      >
        {t('Fit')}
      </Button>
      <Button title={t('Change the background of the preview')} onClick={onNextBackground}>
        <Wallpaper size={13} aria-label={t('Background')} />
      </Button>
      <CopyLink link={link} app={app} />
      <Button
        title={
          pageShown
            ? t('Hide the sidebar and settings to see only the preview')
            : t('Bring the sidebar and settings back')
        }
        onClick={onTogglePage}
      >
        <PanelRight size={13} aria-hidden="true" />
        <span className="stage-page">{pageShown ? t('Preview only') : t('Show settings')}</span>
      </Button>
    </div>
  );
}
