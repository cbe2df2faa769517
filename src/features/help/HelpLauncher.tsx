/*
 * Draws the round help button, its unread badge and a small nudge beside it. Whether help is open
 * comes from the parent, while the nudge and the check for being in the way have their own hooks.
 * An open sheet overrides both: the nudge is hidden and the button does not step aside.
 */
import { MessageCircle, X } from 'lucide-react';
import { useRef } from 'react';
import { countText } from '../../components/nav/index.ts';
import { t } from '../../i18n/index.ts';
import { useInWay } from './useInWay.ts';
import { useNudge } from './useNudge.ts';

interface HelpLauncherProps {
  open: boolean;
  unread: number;
  onToggle: () => void;
}

/** The round button at the corner of the window. */
export function HelpLauncher({ open, unread, onToggle }: HelpLauncherProps) {
  const nudge = useNudge();
  // Handed to useInWay and set on the outer element, so the hook has the launcher itself to go by.
  const place = useRef<HTMLDivElement>(null);
  const isInWay = useInWay(place);
  // The count is part of the spoken name, which is why the badge can be hidden from screen
  // readers.
  const name =
    unread > 0 ? t('Help: {count} unread', { count: unread }) : t('Help: message the Sendaro team');

  // Shared by the nudge and the round button, so using help in either way also ends the nudge. The
  // small cross ends it without opening anything.
  function press() {
    nudge.end();
    onToggle();
  }

  return (
    <div
      ref={place}
      className="help-launcher"
      data-open={open || undefined}
      data-aside={(isInWay && !open) || undefined}
    >
      {nudge.isShown && !open && (
        <div className="help-nudge">
          <button type="button" onClick={press}>
            {t('Need help?')}
          </button>
          <button type="button" aria-label={t('Hide this')} onClick={nudge.end}>
            <X size={12} aria-hidden="true" />
          </button>
        </div>
      )}
      <button
        type="button"
        className="help-button"
        aria-label={open ? t('Close the inbox') : name}
        title={open ? undefined : name}
        onClick={press}
      >
        {open ? <X size={24} aria-hidden="true" /> : <MessageCircle size={24} aria-hidden="true" />}
        {!open && unread > 0 && (
          <span className="nav-count" aria-hidden="true">
            {countText(unread)}
          </span>
        )}
      </button>
    </div>
  );
}
