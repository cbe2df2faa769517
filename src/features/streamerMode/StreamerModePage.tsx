/*
 * Lets the streamer choose when private details are masked and lists which details that covers.
 * The choice is written with `updateSetting`, while the control and the notice below it both read
 * `useStreamerMode`, so what is displayed follows the shared state and not a local copy. The
 * example in the list is made with the real email mask, which keeps it in step with what the app
 * displays.
 */
import './page.css';
import { FolderLock, Lightbulb, Link2, type LucideIcon, Mail, Plug } from 'lucide-react';
import { Notice, SectionCard, SegmentedControl } from '../../components/controls/index.ts';
import { msg, t } from '../../i18n/index.ts';
import { useAppWindow } from '../../live/index.tsx';
import type { StreamerMode } from '../../live/streamerMode.ts';
import { MASKS } from './masks.ts';
import { useStreamerMode } from './useStreamerMode.ts';

/**
 * The first item of each pair is the value stored in the setting, the second a message that is
 * translated when the page renders.
 */
const MODES: [StreamerMode, string][] = [
  ['live', msg("While I'm live")],
  ['always', msg('Always')],
  ['off', msg('Off')],
];

const STREAMER_MODE_HIDDEN_ITEMS: [LucideIcon, string][] = [
  [Mail, msg('Your account email. It shows as {example}')],
  [Link2, msg('Links someone could misuse: your Ko-fi tip link and Discord alert links')],
  [FolderLock, msg('Your Windows name in file paths')],
  [Plug, msg("Emails you typed into the app's connections")],
  [Lightbulb, msg("Your Philips Hue lights' address on your home Wi-Fi")],
];

/**
 * Turns mode, live state and masking into one notice. The order of the checks matters, as each
 * later one relies on the earlier ones having failed.
 */
function ModeNotice() {
  const { mode, live, hidden } = useStreamerMode();
  if (mode === 'off') {
    return (
      <Notice tone="danger">
        {t('Never hidden. Viewers could see your email if this window is on stream.')}
      </Notice>
    );
  }
  // Comes before the check on mode and live state, so that the warning below is left for details
  // that are showing although the mode would hide them.
  if (hidden) return <Notice tone="success">{t('Hidden right now')}</Notice>;
  if (mode === 'always' || live) {
    return <Notice tone="warning">{t('Showing: you chose to show it. Hides again next stream.')}</Notice>;
  }
  // What remains is 'live' mode while offline, the ordinary case of details showing.
  return <Notice>{t('Showing now. Hides when you go live.')}</Notice>;
}

export default function StreamerModePage() {
  const { updateSetting } = useAppWindow();
  const { mode } = useStreamerMode();
  return (
    <div className="panel-columns roomy">
      <div>
        <SectionCard
          title={t('When to hide your private info')}
          hintInline={t("If this app's window is ever on your stream, viewers won't see your private info.")}
        >
          <SegmentedControl
            value={mode}
            options={MODES.map(([value, label]) => ({ value, label: t(label) }))}
            onChange={value => updateSetting('streamerMode', value)}
            ariaLabel={t('When to hide your private info')}
          />
          <ModeNotice />
        </SectionCard>
      </div>
      <div>
        <SectionCard title={t('What gets hidden')}>
          <ul className="privacy-list">
            {STREAMER_MODE_HIDDEN_ITEMS.map(([Icon, text]) => (
              <li key={text}>
                <Icon size={16} aria-hidden="true" />
                {t(text, { example: MASKS.email('you@example.com') })}
              </li>
            ))}
          </ul>
          <Notice stack>
            <span>{t("Your overlays and what viewers see in OBS don't change.")}</span>
            <span>
              {t(
                'Passwords and stream keys always show as dots, streamer mode or not. Copy buttons still copy the real thing.',
              )}
            </span>
          </Notice>
        </SectionCard>
      </div>
    </div>
  );
}
