/*
 * Shows the state of the phone's stream and the way to end it, and, after it was ended here, the
 * way to let the phone back in. Both cards work from the relay state and the current time they are
 * given and keep no state of their own, so they change only when their parent renders them anew.
 * Words and tone come from wording.ts.
 */
import { t } from '../../i18n/index.ts';
import { toast } from '../../services/toast.ts';
import type { RelayState } from '../relay/index.ts';
import { EndStreamButton } from './EndStreamButton.tsx';
import type { PhoneSessionState } from './session.ts';
import { appWords, sessionWords } from './wording.ts';

interface StatusCardProps {
  relay: RelayState;
  session: PhoneSessionState;
  /**
   * In milliseconds, on the same clock as the session's since and the refusal's until, since they
   * are compared and subtracted.
   */
  now: number;
}

/** Whether the stream is live, and the way to end it when the phone is out of reach. */
export function StatusCard({ relay, session, now }: StatusCardProps) {
  const { word, sentence, tone } = sessionWords(session, now, relay.status);
  // While the feed is held the phone is already gone, so only the hint under the button changes;
  // the button is there for every kind but offline.
  const isHolding = session.kind === 'brb';

  return (
    <section className="ui-card phone-status" data-tone={tone}>
      {/* The clock beside it would be read out with every second. */}
      <span className="sd-unseen" role="status">
        {word}
      </span>
      <div className="phone-now">
        <span className="phone-dot" />
        <div>
          <h2>{word}</h2>
          <p>{sentence}</p>
        </div>
      </div>
      {session.kind !== 'offline' && (
        <div className="phone-end">
          <EndStreamButton relay={relay} />
          <p className="sd-hint">
            {isHolding
              ? t('Ends now instead of waiting for your phone to come back.')
              : t("Stopping in your app ends it too. This is for when you can't reach the app.")}
          </p>
        </div>
      )}
    </section>
  );
}

/** The cloud turns the phone away, which goes on trying, until the streamer lets it in again. */
export function EndedCard({ relay, now }: Omit<StatusCardProps, 'session'>) {
  const { refused, phoneApp } = relay.status ?? {};
  // Only a refusal that follows from ending the stream counts, and only until its time is over: at
  // until itself the card is already gone.
  if (refused?.why !== 'ended' || refused.until <= now) return null;
  const { app, App } = appWords(phoneApp);
  // Without a count it is 0. The sentence with the number starts at 2 tries, so it needs no
  // singular.
  const tries = refused.tries ?? 0;

  // The toast waits for an answer that says allowed. Nothing is hidden here: the card goes once a
  // new relay status no longer carries the refusal.
  async function allow() {
    const answer = await relay.act('POST /api/relay/end/undo', { failMessage: t("That didn't work") });
    if (answer?.allowed) toast(t('{app} can go live again now', { app: App }), 'info');
  }

  return (
    <section className="ui-card sd-stack">
      <b>{t('You ended the stream here.')}</b>
      <p className="sd-hint">
        {tries > 1
          ? t(
              "{app} is still trying to go live again ({tries} tries), so it's turned away until it stops: stop the stream in the app.",
              { app: App, tries },
            )
          : t("Stop the stream in {app} too: until it stops trying, it's turned away.", { app })}
      </p>
      <button type="button" className="ui-btn-secondary" disabled={relay.isBusy} onClick={allow}>
        {t('Let it go live again')}
      </button>
    </section>
  );
}
