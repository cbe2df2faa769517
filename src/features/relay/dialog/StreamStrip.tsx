/*
 * Sums up in one strip how the stream gets to the platforms, and opens the fuller view when
 * pressed. The component goes through relay.stands in order: signed out gives an invitation, any
 * other state short of ready a plain connection line, and ready the real headline with its
 * banners. The headline for the ready case is picked by headOf, which puts two conditions of its
 * own before the shared relayHeadline.
 */
import '../relay.css';
import { ChevronRight } from 'lucide-react';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { sendFrom } from '../cloud/sendFrom.ts';
import { OfflineBanner } from '../OfflineBanner.tsx';
import type { RelayState } from '../state/useRelay.ts';
import { ToolsDownloadBanner } from '../ToolsDownloadBanner.tsx';
import { relayHeadline } from '../wording/headline.ts';
import type { SpokenWording } from '../wording/tone.ts';

/** The two programs that do the work are awaited. */
export const awaitsTools = ({ status, settings, isOffline }: RelayState) =>
  settings.enabled && status !== null && !status.toolsPresent && !isOffline;

/**
 * The order matters: switched off wins over missing tools, and both win over the usual headline.
 * Offline skips the first two, since awaitsTools is false then as well, so relayHeadline has the
 * word.
 */
function headOf(relay: RelayState): SpokenWording {
  // The same sentence serves as the visible text and as the one for screen readers.
  const say = (text: string, tone: SpokenWording['tone']) => ({ text, say: text, tone });
  if (!relay.settings.enabled && !relay.isOffline) {
    return say(t('Sendaro is off, so no platform gets your stream'), 'warning');
  }
  return awaitsTools(relay) ? say(t('Getting ready'), 'warning') : relayHeadline(relay);
}

interface StripProps {
  head: SpokenWording;
  text: string;
  onOpen: () => void;
}

const Strip = ({ head, text, onOpen }: StripProps) => (
  <button type="button" className="relay-strip" data-to="stream" data-tone={head.tone} onClick={onOpen}>
    <span className="relay-light" data-tone={head.tone} />
    <span>
      <b>{head.text}</b>
      <small>{text}</small>
    </span>
    <ChevronRight size={16} aria-hidden="true" />
  </button>
);

/** How the stream reaches the platforms, above the list of them. */
export function StreamStrip({ relay, onOpen }: { relay: RelayState; onOpen: () => void }) {
  const { stands, isCloud, status } = relay;
  // With a phone as the saved source, the offer to let this PC send is left out.
  const isPhone = useLive('settings', ({ relay: saved }) => saved.ingestSource === 'phone');
  async function sendFromHere() {
    // The view opens only once the switch has gone through; a rejected promise ends the function
    // before onOpen.
    await sendFrom('pc');
    onOpen();
  }
  // Has to come before the test for "ready", which would catch this state too and show a
  // connection problem in place of the invitation.
  if (stands === 'signedOut') {
    return (
      <div className="relay-invite">
        <div>
          <b>{t('Go live on all your platforms at once')}</b>
          <p className="sd-hint">
            {t('Needs a free Sendaro account. Chat and alerts work without one.')}{' '}
            {!isPhone && (
              <button type="button" className="sd-link" data-to="stream" onClick={sendFromHere}>
                {t('Or let this PC send it')}
              </button>
            )}
          </p>
        </div>
        <button type="button" className="ui-btn ui-btn-sm" data-to="stream" onClick={onOpen}>
          {t('Sign in')}
        </button>
      </div>
    );
  }
  if (stands !== 'ready') {
    const text =
      stands === 'loading'
        ? t('Connecting to Sendaro Cloud…')
        : t("This PC can't reach Sendaro Cloud right now");
    // Loading stays muted because it may pass by itself; the other states left here get the
    // warning colour.
    const tone = stands === 'loading' ? 'muted' : 'warning';
    // Strip never renders say. The state is told by the small text, under a heading that stays the
    // same.
    return <Strip head={{ text: t('Sending your stream'), say: text, tone }} text={text} onOpen={onOpen} />;
  }
  // From here on stands is "ready". The spoken text sits in its own status element beside the
  // strip, because the strip's button shows only head.text.
  const head = headOf(relay);
  return (
    <div className="sd-list">
      <OfflineBanner relay={relay} />
      {status && awaitsTools(relay) && <ToolsDownloadBanner status={status} />}
      <Strip
        head={head}
        text={isCloud ? t('Sending from Sendaro Cloud') : t('Sending from this PC')}
        onOpen={onOpen}
      />
      <span className="sd-unseen" role="status">
        {head.say}
      </span>
    </div>
  );
}
