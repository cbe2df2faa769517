/*
 * Draws an event as a pill of two halves: the platform's sign and a word for what happened, then
 * the name and, if there is one, a value. `PillHalves` decides whether the colours come from the
 * settings or from the chat style's classes. `EventPill` wraps it all in a memo, so a pill is
 * drawn again only when its settings object, id or `bumpSeq` changes.
 */
import './pills.css';
import { type CSSProperties, memo, type ReactNode } from 'react';
import { platformVars } from '../chatStyles/StyledRow.tsx';
import { chatStyleOf } from '../chatStyles/styles.ts';
import { useCjkLanguage } from '../cjk.ts';
import type { ChatLook } from '../look.ts';
import { ChatPlatformIcon, PlatformDot } from '../message/platforms.tsx';
import { keepJoined } from '../message/text.ts';
import { eventName, eventValue, eventWord, type PillEvent } from './words.ts';

interface PillHalvesProps {
  settings: ChatLook;
  className: string;
  lang?: string;
  /** Sizes and colours; what the style's sheet reads are custom properties. */
  style: CSSProperties;
  first: ReactNode;
  second: ReactNode;
}

export const pillPadding = (vertical: number, horizontal: number) =>
  ({ '--py': `${vertical}px`, '--px': `${horizontal}px` }) as CSSProperties;

/** Two halves side by side, in the chat's style. */
export function PillHalves({ settings, className, lang, style, first, second }: PillHalvesProps) {
  const { id, row } = chatStyleOf(settings);
  // The name's size plus one pixel is only a default: `style` is spread after it, so a `fontSize`
  // in there wins.
  const { usernameFontSize, eventPillBg, eventPillFg, eventPillAltBg, eventPillAltFg } = settings;
  // Inline colours would override the style's sheet, so a style with a `row` gets none.
  const look = (background: string, color: string) => (row ? undefined : { background, color });
  return (
    <div
      lang={lang}
      className={`pill ${className} ${row ? `cs-ev cs-ev-${id}` : 'pill-plain'}`}
      style={{ fontSize: usernameFontSize + 1, ...style }}
    >
      <span className="cs-ev-a" style={look(eventPillBg, eventPillFg)}>
        {first}
      </span>
      <span className="cs-ev-b" style={look(eventPillAltBg, eventPillAltFg)}>
        {second}
      </span>
    </div>
  );
}

interface EventPillProps {
  /** `bumpSeq` rises with every gift that joins the pill. */
  alert: PillEvent & { id: string | number; bumpSeq?: number };
  settings: ChatLook;
}

/** An event in the chat: what happened, and who did it. */
function Pill({ alert, settings }: EventPillProps) {
  // `bumpSeq` is also the key of the value's element: each rise mounts it anew, which lets its
  // animation start over. At 0 it has no `bumps` class.
  const { platform, bumpSeq = 0 } = alert;
  // The gap is 0.7 of the dot's size but at least 6 pixels: a dot of 20 gives 14, one of 8 would
  // give 5.6 and gets 6.
  const { platformDotSize, platformDotGlow: glow, platformLogoSize, bubblePadding, borderRadius } = settings;
  const name = eventName(alert);
  const value = eventValue(alert);
  const lang = useCjkLanguage(`${alert.user} ${value}`);
  return (
    <PillHalves
      settings={settings}
      className="event-pill"
      lang={lang}
      style={{
        ...platformVars(platform),
        ...pillPadding(bubblePadding, bubblePadding + 4),
        ...({
          '--gap': `${Math.max(6, platformDotSize * 0.7)}px`,
          '--radius': `${borderRadius}px`,
        } as object),
      }}
      first={
        <>
          {settings.platformShowLogo ? (
            <ChatPlatformIcon platform={platform} size={platformLogoSize} glow={glow} />
          ) : (
            <PlatformDot platform={platform} size={platformDotSize} glow={glow} />
          )}
          <span aria-hidden="true">→</span>
          <span>{eventWord(alert)}</span>
        </>
      }
      second={
        <>
          <bdi className="pill-name" style={keepJoined(name)}>
            {name}
          </bdi>
          {value && (
            <span key={bumpSeq} className={bumpSeq > 0 ? 'pill-value bumps' : 'pill-value'}>
              _ {value}
            </span>
          )}
        </>
      }
    />
  );
}

/**
 * Settings are compared by identity, so they must stay the same object while nothing in them
 * changes. Any other change to an alert stays unseen unless `bumpSeq` changes with it.
 */
export const EventPill = memo(
  Pill,
  (before, after) =>
    before.settings === after.settings &&
    before.alert.id === after.alert.id &&
    (before.alert.bumpSeq ?? 0) === (after.alert.bumpSeq ?? 0),
);
