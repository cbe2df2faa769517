/*
 * Shows the switch, the state and the sign-in buttons for reading chat from the streamer's own
 * TikTok page. The report comes from a status request, is asked for again on a timer and after
 * each button press, and can also be replaced by a pushed tiktokPage message. Its state is looked
 * up in a table that gives the tone and the words. The on/off setting isn't part of the report: it
 * comes in from the parent and changes go back through onToggle.
 */
import type { TikTokPageReport } from '#shared/contract/tiktok.ts';
import { msg } from '#shared/msg.ts';
import { Notice, SwitchRow } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiRequest } from '../../../services/api.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { Press, StateLine, type Tone } from './parts.tsx';

const POLL_MS = 4000;

/**
 * Being keyed by the report's state type, the table stops compiling when a state is added there
 * without an entry here. The words are only marked with msg at load time and go through t when
 * drawn.
 */
const STATES: Readonly<Record<TikTokPageReport['state'], [Tone, string]>> = {
  off: ['off', msg('Off')],
  signed_out: ['off', msg('Not signed in')],
  waiting: ['ready', msg('Ready: starts when you go live')],
  loading: ['busy', msg('Loading your live page…')],
  capturing: ['good', msg('Capturing')],
  stalled: ['warning', msg('No chat coming through')],
};

interface TiktokPageFeedProps {
  enabled: boolean;
  onToggle: (enabled: boolean) => void;
}

/** TikTok's own live page as a second source, with the streamer signed in. */
export function TiktokPageFeed({ enabled, onToggle }: TiktokPageFeedProps) {
  // The handler ignores its first argument and returns the message's status whole, so a pushed
  // report replaces the earlier one and nothing is merged.
  const { value: report, ask } = usePanel(() => apiRequest('GET /api/tiktok-page/status'), {
    tiktokPage: (_, { status }) => status,
  });
  usePoll(ask, POLL_MS);
  // Covers both a report that hasn't come yet and one that says the feed isn't available. It has
  // to stay below the hooks, which React needs called in the same order on each render.
  if (!report?.available) return null;

  // The comparison hint waits until feeds.compared is above zero. Its plural follows
  // feeds.rescued: 1 rescued of 40 compared reads "caught 1 message … out of 40 compared".
  const { state, chats, signedIn, running, feeds } = report;
  const [tone, words] = STATES[state];
  // Builds the handler for one button, so the request goes out on the press and not while drawing.
  // The report is asked for again after failure too, and finally passes the rejection on, which
  // lets Press report it.
  const press = (key: 'signin' | 'signout' | 'show') => () =>
    apiRequest(`POST /api/tiktok-page/${key}`).finally(ask);
  return (
    <div className="sd-well sd-stack">
      <SwitchRow
        label={t('Signed-in page feed')}
        hintInline={t(
          "Reads chat from your own TikTok live page, signed in as you, alongside the normal feed. Catches messages TikTok doesn't send to third-party apps. If it ever stops working, the normal feed carries on as before.",
        )}
        checked={enabled}
        onChange={onToggle}
      />
      <StateLine tone={tone}>
        {t(words)}
        {state === 'capturing' && ` ${tp(chats, '({count} chat so far)', '({count} chats so far)')}`}
      </StateLine>
      {feeds.compared > 0 && (
        <p className="sd-hint">
          {tp(
            feeds.rescued,
            'This session: caught {count} message the normal feed missed, out of {compared} compared.',
            'This session: caught {count} messages the normal feed missed, out of {compared} compared.',
            { compared: feeds.compared },
          )}
        </p>
      )}
      {state === 'stalled' && (
        <Notice tone="warning">
          {t(
            "The page loaded but TikTok isn't sending it chat, usually a login prompt or CAPTCHA. Open the capture page to check. Your normal feed is unaffected.",
          )}
        </Notice>
      )}
      <div className="sd-line">
        <Press className="ui-btn-secondary ui-btn-sm" run={press(signedIn ? 'signout' : 'signin')}>
          {signedIn ? t('Sign out of TikTok') : t('Sign in to TikTok')}
        </Press>
        {running && (
          <Press className="ui-btn-secondary ui-btn-sm" run={press('show')}>
            {t('Show capture page')}
          </Press>
        )}
      </div>
    </div>
  );
}
