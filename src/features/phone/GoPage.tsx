/*
 * Puts together the page that follows a phone's stream from another screen. Each new relay status
 * is folded into what was heard before, and from that, the clock and the public session comes the
 * state that the cards show. While the stream runs or a refusal counts down, the page redraws each
 * second. Without a phone as the source and with nothing live, an introduction takes the place of
 * the hint about a second screen.
 */
import './phone.css';
import { useEffect, useState } from 'react';
import { SITE_HOST } from '#shared/site.ts';
import { Notice } from '../../components/controls/index.ts';
import { QrCode } from '../../components/qrCode/index.ts';
import { t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { useTick } from '../../overlay/useTick.ts';
import { openTab } from '../../services/pageEvents.ts';
import { sitePageUrl } from '../../services/siteApi.ts';
import { isPhone } from '../../services/system.ts';
import { readTeamCookie } from '../account/index.ts';
import { type RelayState, useSource } from '../relay/index.ts';
import { PhoneIntro } from './PhoneIntro.tsx';
import { PlatformsCard, TitleCard } from './PlatformsCard.tsx';
import { SignalCard } from './SignalCard.tsx';
import { EndedCard, StatusCard } from './StatusCard.tsx';
import { hear, NOTHING_HEARD, onlineFeed, phoneSession, stoppedByOpening } from './session.ts';
import { appWords } from './wording.ts';

const SECOND = 1000;

/** When the streamer last brought this page to the front. */
function useVisibleAt() {
  // Passes the function itself, so React calls it once, at the first drawing. Opening the page
  // thus counts as the first time it came to the front.
  const [visibleAt, setVisibleAt] = useState(Date.now);
  useEffect(() => {
    // Hiding the page leaves the time as it was; only coming back sets a new one.
    const note = () => document.hidden || setVisibleAt(Date.now());
    document.addEventListener('visibilitychange', note);
    return () => document.removeEventListener('visibilitychange', note);
  }, []);
  return visibleAt;
}

/**
 * The caller gives whole or small numbers alike: 0 and 1 get the text "just as you opened this
 * page", and 4 gets "4 seconds after".
 */
function StoppedByOpening({ seconds, app }: { seconds: number; app: string }) {
  return (
    <Notice tone="warning" stack>
      <b>
        {seconds <= 1
          ? t('Your stream stopped sending just as you opened this page, so your viewers see the BRB screen.')
          : t(
              'Your stream stopped sending {secs} seconds after you opened this page, so your viewers see the BRB screen.',
              { secs: seconds },
            )}
      </b>
      <span>
        {t(
          'If you stream from this phone, go back to the camera screen in {app}: phone apps stop sending when you switch to another app, lock the phone or leave the camera screen. Check this page on a second phone, a tablet or a computer instead.',
          { app },
        )}
      </span>
    </Notice>
  );
}

/**
 * On a phone the page can be added to the home screen directly, so a code to scan is of use only
 * elsewhere. An address that can't be parsed gives null, and the site's own host is named instead.
 */
const SecondScreen = ({ address }: { address: string }) =>
  isPhone ? (
    <p className="sd-hint">
      {t(
        'Out and about? Add this page to your home screen to open it in one tap. Keep your streaming app on its camera screen, or it stops sending.',
      )}
    </p>
  ) : (
    <section className="ui-card phone-second">
      <QrCode text={address} size={110} label={t('QR code that opens this page on your phone')} />
      <p className="sd-hint">
        {t(
          "Out and about? Scan this with a second phone or a tablet: the same page opens on {site} there, with a button to end the stream. (The phone you stream from has to stay on its app's camera screen, or it stops sending.) Then add it to your home screen to open it in one tap.",
          { site: URL.parse(address)?.host ?? SITE_HOST },
        )}
      </p>
    </section>
  );

/** Follows a stream from a phone, from another screen. */
export function GoPage({ relay }: { relay: RelayState }) {
  const { status, isOffline, isBusy } = relay;
  const source = useSource(relay);
  const visibleAt = useVisibleAt();
  // With each status, and not with each drawing.
  const [heard, setHeard] = useState(NOTHING_HEARD);
  // Setting state while drawing makes React draw again at once, before the children see the old
  // value. The comparison ends this: hear has to return the status it was given, or it would go on
  // without end.
  if (heard.status !== status) setHeard(hear(heard, status, Date.now()));

  // One time for the whole drawing, so that the cards don't count from different moments.
  const now = Date.now();
  // Becomes 0 when no session is active or no live state has arrived.
  const publicSince =
    useLive('liveState', state => (state?.session.active ? state.session.startedAt : 0)) ?? 0;
  const session = phoneSession(heard, isOffline, now, publicSince);
  const isLive = session.kind !== 'offline';
  // A refusal counts only until its time is over. With five seconds left, the ticks redraw the
  // page until this turns false, and then stop unless the stream is live.
  const isRefused = status?.refused?.why === 'ended' && status.refused.until > now;
  useTick(isLive || isRefused ? SECOND : null);

  const address = sitePageUrl('/dashboard/go');
  // While no status has arrived, the source isn't known, so the introduction stays away instead of
  // flashing up for somebody who already uses a phone.
  const showsIntro = status !== null && status.ingestSource !== 'phone' && !isLive;
  // Null means that it didn't happen. It is compared with null below because 0 seconds is a real
  // answer.
  const stopped = stoppedByOpening({ status, visibleAt, isPhone });
  const feed = onlineFeed(status);

  // Picks the phone as the source first, so the setup tab is opened with that choice already made.
  function connect() {
    source.pick('phone');
    openTab('sendaroObs');
  }
  return (
    <div className="phone-page">
      {showsIntro && <PhoneIntro address={address} isBusy={isBusy} onConnect={connect} />}
      {stopped !== null && <StoppedByOpening seconds={stopped} app={appWords(status?.phoneApp).app} />}
      <StatusCard relay={relay} session={session} now={now} />
      <EndedCard relay={relay} now={now} />
      {status && <TitleCard status={status} isTeammate={readTeamCookie() !== 0} />}
      {feed && <SignalCard feed={feed} rates={heard.rates} />}
      <PlatformsCard status={status} onOpen={() => openTab('sendaroRelay')} />
      {!showsIntro && <SecondScreen address={address} />}
    </div>
  );
}
