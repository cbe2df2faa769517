/*
 * Shows a bar across the app while the streamer mode setting matters: a calm one when private
 * details are hidden, a warning when they were uncovered for the stream. The mask state comes from
 * `useStreamerMode`, and the buttons call actions on the page's `streamerMode` object, so the bars
 * change when that shared state does. Closing the calm bar is local state here and leaves the
 * masking as it is.
 */
import './bar.css';
import { Eye, EyeOff, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { IconButton } from '../../components/controls/index.ts';
import { SmoothSlot } from '../../components/motion/index.ts';
import { t } from '../../i18n/index.ts';
import { usePage } from '../../live/index.tsx';
import { openTab } from '../../services/pageEvents.ts';
import { useStreamerMode } from './useStreamerMode.ts';

/**
 * The label of the first button follows the state: "for now" in 'always' mode while offline, "this
 * stream" otherwise.
 */
function HiddenBar({ onClose }: { onClose: () => void }) {
  const { streamerMode } = usePage();
  const { mode, live } = useStreamerMode();
  return (
    <div className="privacy-bar" role="status">
      <EyeOff size={14} aria-hidden="true" />
      <span>{t('Streamer mode is on. Your private info is hidden.')}</span>
      <div>
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={streamerMode.showForNow}>
          {mode === 'always' && !live ? t('Show my info for now') : t('Show my info (this stream)')}
        </button>
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => openTab('streamerMode')}>
          {t('Settings')}
        </button>
        <IconButton
          small
          icon={X}
          title={t('Hide this bar')}
          ariaLabel={t('Hide this bar. Private info stays hidden.')}
          onClick={onClose}
        />
      </div>
    </div>
  );
}

/**
 * Takes no `onClose`: unlike the calm bar, the warning offers hiding again as its one button.
 */
function ShownBar() {
  const { streamerMode } = usePage();
  return (
    <div className="privacy-bar" data-tone="warning" role="alert">
      <Eye size={14} aria-hidden="true" />
      <span>{t('Your private info is showing. Viewers could see it if this window is on stream.')}</span>
      <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={streamerMode.hideAgain}>
        {t('Hide again')}
      </button>
    </div>
  );
}

/** Tells the streamer that their details are hidden, or that they aren't though the window may be on stream. */
export function StreamerModeBar() {
  const { mode, live, hidden, shownThisStream } = useStreamerMode();
  const [closed, setClosed] = useState(false);
  // A closed bar comes back when a stream ends. Closed offline in 'always' mode, it stays closed
  // through going live, because only a change of `live` to false resets it.
  useEffect(() => {
    if (!live) setClosed(false);
  }, [live]);

  // In 'live' mode while offline, and in 'off' mode, neither bar is shown, whatever the other
  // flags say.
  const matters = mode === 'always' || (mode === 'live' && live);
  return (
    <SmoothSlot>
      {matters && hidden && !closed && <HiddenBar onClose={() => setClosed(true)} />}
      {matters && shownThisStream && <ShownBar />}
    </SmoothSlot>
  );
}
