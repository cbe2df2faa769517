/*
 * Cards about what happens on YouTube while the relay sends there. YoutubeGoLiveNotice reads
 * `youtubeLive` from the relay status and decides which cards apply: the app's own progress,
 * broadcasts waiting to go live, an error, or the Auto-stop warning. The cards are drawn from that
 * status, and the one action here is the button in Waiting, which asks the relay to go live.
 * Without `youtubeLive` nothing is drawn.
 */
import { CircleCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import type { YoutubeLiveState } from '#shared/contract/youtubeLive.ts';
import { sentences } from '#shared/sentences.ts';
import { Notice } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { LogoMark } from '../../../components/motion/index.ts';
import { ExternalLink, fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import type { RelayState } from '../state/useRelay.ts';
import { isYoutube } from './state.ts';
import { privacyWord, studioPage } from './words.ts';

interface CardProps {
  tone?: 'warning' | 'ok' | 'busy';
  title: string;
  children: ReactNode;
}

/**
 * Maps the card's own tones to those of Notice. ICONS has no entry for warning, so Card passes
 * undefined for that tone and leaves the icon to Notice.
 */
const TONES = { warning: 'warning', ok: 'success', busy: 'info' } as const;
const ICONS = { ok: <CircleCheck size={14} aria-hidden="true" />, busy: <LogoMark size={14} /> };

const Card = ({ tone = 'warning', title, children }: CardProps) => (
  <Notice tone={TONES[tone]} icon={tone === 'warning' ? undefined : ICONS[tone]} stack className="relay-wide">
    <b>{title}</b>
    {children}
  </Notice>
);

/**
 * Without an id the link leads to the front page of YouTube Studio instead of one broadcast.
 */
const StudioLink = ({ id = '', label = t('Open YouTube Studio') }: { id?: string; label?: string }) => (
  <ExternalLink href={studioPage(id)}>{label}</ExternalLink>
);

type Auto = NonNullable<YoutubeLiveState['auto']>;

/** What the app did on YouTube by itself. */
function AutoStatus({ auto, isSent }: { auto: Auto; isSent: boolean }) {
  const { phase, broadcasts, exposed, notice } = auto;
  // The first broadcast stands for all of them in these cards; it is undefined when the list is
  // empty.
  const [main] = broadcasts;
  // Checked before the phase, so a change in who can watch is told even while the broadcast is
  // live or starting.
  if (notice) {
    // `exposed` is itself a broadcast id and wins, because that is the one to open in Studio. When
    // neither gives an id, the link is left out.
    const id = exposed || main?.id;
    return (
      <Card title={exposed ? t('Anyone can watch you on YouTube') : t('YouTube changed who can watch')}>
        <span>{notice}</span>
        {id && <StudioLink id={id} label={t('Open in YouTube Studio')} />}
      </Card>
    );
  }
  if (phase === 'live' && main) {
    // It may be open without a picture: the stream has ended, or YouTube turned it away.
    if (!isSent) return null;
    const title = main.title || t('Your broadcast');
    // With the privacy unknown the sentence names the title alone, so no empty word is left after
    // the comma.
    const how = main.privacy
      ? t('"{title}", {privacy}.', { title, privacy: privacyWord(main.privacy) })
      : t('"{title}".', { title });
    return (
      <Card tone="ok" title={t("You're live on YouTube")}>
        <span>
          {sentences([how, main.created && t('Sendaro made it, and ends it when your stream does.')])}
        </span>
        <span className="sd-line">
          <ExternalLink href={main.url}>{t('Watch on YouTube')}</ExternalLink>
          <StudioLink id={main.id} label={t('YouTube Studio')} />
        </span>
      </Card>
    );
  }
  // Phases other than live and starting have no card. A live phase without any broadcast also ends
  // here and shows nothing.
  if (phase !== 'starting') return null;
  return (
    <Card tone="busy" title={t('Going live on YouTube…')}>
      {t('YouTube is getting your stream. This takes a few seconds.')}
    </Card>
  );
}

function waitingText({ title, autoStart }: YoutubeLiveState['waiting'][number]) {
  // With auto-start on, YouTube should open the broadcast by itself, so the text only says that it
  // is in preview. With it off, someone has to press the button.
  return autoStart
    ? t('"{title}" is still in preview on YouTube.', { title: title || t('Your broadcast') })
    : t('Auto-start is off for "{title}", so YouTube waits for someone to press Go live.', {
        title: title || t('your broadcast'),
      });
}

/**
 * Lists each waiting broadcast, unless the automatic mode reports an error, which then takes the
 * place of the list. Without `auto` the card also explains how to have it go live by itself next
 * time.
 */
function Waiting({ relay, state }: { relay: RelayState; state: YoutubeLiveState }) {
  const { waiting, auto } = state;
  const [first] = waiting;
  // Acts on the first waiting broadcast only, even when several are listed; an empty id is sent if
  // there is none. The success toast waits for a truthy answer, and the wording for a failure is
  // handed to `act`.
  async function goLive() {
    const answer = await relay.act('POST /api/relay/youtube/go-live', {
      body: { id: first?.id ?? '' },
      failMessage: t("YouTube didn't go live"),
    });
    if (answer) toast(t('YouTube is going live'), 'info');
  }
  return (
    <Card
      title={
        auto
          ? t("YouTube didn't go live")
          : t("YouTube is getting your stream, but you're not live there yet")
      }
    >
      {auto?.error ? (
        <span>{auto.error}</span>
      ) : (
        waiting.map(one => <span key={one.id}>{waitingText(one)}</span>)
      )}
      <span className="sd-line">
        <button type="button" className="ui-btn ui-btn-sm" disabled={relay.isBusy} onClick={goLive}>
          {t('Go live on YouTube')}
        </button>
        <StudioLink id={first?.id} />
      </span>
      {!auto && (
        <span className="sd-hint">
          {fillSlot(
            t(
              "So it goes live by itself next time: turn on {x} in the YouTube card, or Auto-start in YouTube Studio's stream settings.",
            ),
            <b>{t('Go live on YouTube automatically')}</b>,
          )}
        </span>
      )}
    </Card>
  );
}

/**
 * Offers two ways out: turning off Auto-stop in Studio, or keeping the stream up through a drop
 * with disconnect protection.
 */
const AutoStop = ({ id, title }: { id: string; title: string }) => (
  <Card title={t('YouTube will end your broadcast if your stream stops for a minute')}>
    <span>
      {t(
        'Auto-stop is on for "{title}", and disconnect protection is off. If OBS or your internet drops for about a minute, YouTube ends the broadcast: viewers are sent away, and coming back starts a new one.',
        { title: title || t('your broadcast') },
      )}
    </span>
    <StudioLink id={id} label={t('Turn off Auto-stop in YouTube Studio')} />
    <span className="sd-hint">
      {fillSlot(
        t(
          'Or turn on {x}: it keeps YouTube live with your BRB screen through a drop, so Auto-stop only ends the broadcast when you finish.',
        ),
        <b>{t('Disconnect protection')}</b>,
      )}
    </span>
  </Card>
);

/** What keeps viewers on YouTube from seeing a stream that arrives there, with the button that mends it. */
export function YoutubeGoLiveNotice({ relay }: { relay: RelayState }) {
  const { status } = relay;
  const state = status?.youtubeLive;
  if (!state) return null;
  const { waiting, auto, autoStop } = state;
  // True while a YouTube destination of the relay is live. AutoStatus needs it because a broadcast
  // can be open on YouTube with no picture arriving.
  const isSent = status.destinations.some(one => isYoutube(one) && one.state === 'live');
  // An exposed broadcast comes first and may stand beside the waiting card, since one can be
  // public while another waits. After that one card is chosen: waiting, then error, then plain
  // status. The last branch leaves out the exposed case, otherwise AutoStatus would appear twice.
  // The Auto-stop warning is independent of them all.
  return (
    <>
      {auto?.exposed && <AutoStatus auto={auto} isSent={isSent} />}
      {waiting.length > 0 ? (
        <Waiting relay={relay} state={state} />
      ) : auto?.error ? (
        <Card title={t("YouTube didn't go live")}>
          <span>{auto.error}</span>
          <StudioLink />
        </Card>
      ) : (
        auto && !auto.exposed && <AutoStatus auto={auto} isSent={isSent} />
      )}
      {autoStop && <AutoStop {...autoStop} />}
    </>
  );
}
