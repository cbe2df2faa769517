/*
 * Draws the preview in one of two ways: chat and speech are rendered by components of this window,
 * and anything else is an address loaded in an iframe. Stage picks the way from `preview`, and
 * useZoom gives the one zoom that scales whichever is drawn and that ZoomBar changes. The content
 * ref is filled only by the two components and stays null beside an iframe. The link handed to
 * ZoomBar is built from `link`, which may differ from what is shown here.
 */
import './stage.css';
import { type Ref, useRef, useState } from 'react';
import type { Preview } from '../../components/nav/record.ts';
import { PreviewCaption } from '../../components/topbar/index.ts';
import { TtsPill } from '../../features/chat/pills/TtsPill.tsx';
import { ChatAlerts } from '../../features/chat/rows/ChatAlerts.tsx';
import { ChatRows } from '../../features/chat/rows/ChatRows.tsx';
import { t } from '../../i18n/index.ts';
import { useChatRows, useLive, useLook } from '../../live/index.tsx';
import type { ChosenProfiles } from '../../live/profileEdits.ts';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { fontStack } from '../../overlay/fonts.ts';
import { SampleTag } from '../../overlay/SampleTag.tsx';
import { PC_ORIGIN } from '../../services/address.ts';
import { useZoom } from './useZoom.ts';
import { ZoomBar } from './ZoomBar.tsx';
import { BAR_HEIGHT } from './zoom.ts';

const BACKGROUNDS = ['transparent', 'color', 'scene'] as const;

interface ContentProps {
  ref: Ref<HTMLDivElement>;
  zoom: number;
}

/** The chat as OBS shows it, with the newest line and the newest edit. */
function ChatPreview({ ref, zoom }: ContentProps) {
  const look = useLook();
  const rows = useChatRows();
  const isClearing = useLive('clearing');
  const trial = useLive('trialStyle');
  const settings = trial ? { ...look, chatStyle: trial } : look;
  // A style on trial shows its entrance on the newest lines.
  const shown = trial ? rows.map((row, index) => ({ ...row, isFresh: index >= rows.length - 3 })) : rows;
  // With 10 rows on trial, indexes 7, 8 and 9 are fresh; with three or fewer, all are. A changed
  // `key` mounts the rows anew when another style is tried.
  return (
    <div
      ref={ref}
      translate="no"
      className="stage-chat"
      style={{ transform: `scale(${zoom * look.overlayScale})`, fontFamily: fontStack(look.fontFamily) }}
    >
      <ChatRows key={trial} rows={shown} settings={settings} isClearing={isClearing} />
    </div>
  );
}

/**
 * Scales by the pill's own size and not by the overlay's. useZoom measures speech with the same
 * factor, so the two must change together or the fit is off.
 */
function SpeechPreview({ ref, zoom }: ContentProps) {
  const settings = useLook();
  const { tts: chats, ttsPill, fontFamily } = settings;
  // An empty platform means TikTok. Without an entry for the platform `tts` is undefined: the pill
  // is given that, and the sample tag shows.
  const tts = chats[ttsPill.platform || 'tiktok'];
  return (
    <>
      <div
        ref={ref}
        translate="no"
        className="stage-chat"
        style={{ transform: `scale(${zoom * (ttsPill.scale || 1)})`, fontFamily: fontStack(fontFamily) }}
      >
        {/* The pill that is hidden on stream is here too, to be shaped. */}
        <TtsPill settings={settings} tts={tts && { ...tts, enabled: true }} />
      </div>
      <SampleTag show={!tts?.enabled} />
    </>
  );
}

/** An address of the overlay with the profile that is being edited. */
function withProfile(address: string, { profile }: Preview, chosen: ChosenProfiles) {
  // Without a profile both names are undefined and the address returns unchanged, as it does when
  // nothing is chosen in that list.
  const [list, parameter] = profile ?? [];
  const id = list && chosen[list];
  // The address must already have a query, since `&` is appended: `/?a=1` with parameter `p` and
  // id `x y` gives `/?a=1&p=x%20y`.
  return id ? `${address}&${parameter}=${encodeURIComponent(id)}` : address;
}

const PARTS = { chat: ChatPreview, speech: SpeechPreview };

export interface StageProps {
  tab: string;
  preview: Preview;
  pageShown: boolean;
  onTogglePage: () => void;
}

/** The live preview beside the pages that shape an overlay. */
export default function Stage({ tab, preview, pageShown, onTogglePage }: StageProps) {
  const stage = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  // An index into BACKGROUNDS; the button steps it 0, 1, 2 and back to 0. It lives in the
  // component, so a new mount starts transparent.
  const [background, setBackground] = useState(0);
  const zoom = useZoom({ tab, stage, content });
  const look = useLook();
  const chosen = useLive('profiles');
  const onlySamples = useLive('chat', chat => chat.length === 0);

  const words = useStreamAppWords();
  // Defaults run left to right: with only `link` given, all three are the same address, and
  // showing all tips changes nothing.
  const { link, shows = link, whole = shows } = preview;
  const showsAllTips = useLive('showsAllTips');
  const Part = shows === 'chat' || shows === 'speech' ? PARTS[shows] : null;
  const isTransparent = BACKGROUNDS[background] === 'transparent';
  const caption =
    words.id === 'other' ? t('transparent preview') : t('{app} transparent preview', { app: words.name });
  return (
    <section
      ref={stage}
      className="stage"
      aria-label={caption}
      data-background={BACKGROUNDS[background]}
      style={{ '--stage-color': look.bgColor, '--top': `${BAR_HEIGHT}px` }}
    >
      {isTransparent && (
        <PreviewCaption
          text={
            shows === 'chat' && onlySamples ? t('Sample chat · {preview}', { preview: caption }) : caption
          }
          layout={`${tab} ${pageShown}`}
        />
      )}
      {Part ? (
        <>
          <div
            translate="no"
            className="stage-alerts"
            style={{
              transform: `scale(${zoom.zoom * look.overlayScale})`,
              fontFamily: fontStack(look.fontFamily),
            }}
          >
            <ChatAlerts />
          </div>
          <div className="stage-room">
            <Part ref={content} zoom={zoom.zoom} />
          </div>
        </>
      ) : (
        <iframe
          className="stage-overlay"
          title={caption}
          src={withProfile(showsAllTips ? whole : shows, preview, chosen)}
          style={{
            // Drawn smaller it has more room, as in OBS.
            '--part': Math.min(1, zoom.zoom),
            transform: `scale(${zoom.zoom})`,
          }}
        />
      )}
      <ZoomBar
        zoom={zoom}
        link={PC_ORIGIN + withProfile(link, preview, chosen)}
        pageShown={pageShown}
        onTogglePage={onTogglePage}
        onNextBackground={() => setBackground((background + 1) % BACKGROUNDS.length)}
      />
    </section>
  );
}
