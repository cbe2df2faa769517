import './pills.css';
import { type CSSProperties, memo, type ReactNode } from 'react';
import { platformVars } from '../chatStyles/StyledRow.tsx';
import { chatStyleOf } from '../chatStyles/styles.ts';
import type { ChatLook } from '../look.ts';
import { ChatPlatformIcon, PlatformDot } from '../message/platforms.tsx';
import { eventName, eventValue, eventWord, type PillEvent } from './words.ts';

interface PillHalvesProps {
  settings: ChatLook;
  className: string;
  /** Colours that the style's sheet uses. */
  vars: CSSProperties;
  /** Of both halves, in whatever style. */
  shape: CSSProperties;
  /** Only in the look that the streamer shapes. */
  radius: number | string;
  first: ReactNode;
  second: ReactNode;
}

/** Two halves side by side, in the chat's style. */
export function PillHalves({ settings, className, vars, shape, radius, first, second }: PillHalvesProps) {
  const { id, row } = chatStyleOf(settings);
  const { eventPillBg, eventPillFg, eventPillAltBg, eventPillAltFg } = settings;
  const look = (background: string, color: string) =>
    row ? shape : { ...shape, background, color, borderRadius: radius };
  return (
    <div className={`pill ${className} ${row ? `cs-ev cs-ev-${id}` : 'pill-plain'}`} style={vars}>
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
  const { platform, bumpSeq = 0 } = alert;
  const { platformDotSize, platformDotGlow: glow, platformLogoSize, bubblePadding } = settings;
  const value = eventValue(alert);
  return (
    <PillHalves
      settings={settings}
      className="event-pill"
      vars={platformVars(platform)}
      radius={settings.borderRadius}
      shape={{
        padding: `${bubblePadding}px ${bubblePadding + 4}px`,
        fontSize: settings.usernameFontSize + 1,
        gap: Math.max(6, platformDotSize * 0.7),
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
          <bdi className="pill-name">{eventName(alert)}</bdi>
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

export const EventPill = memo(
  Pill,
  (before, after) =>
    before.settings === after.settings &&
    before.alert.id === after.alert.id &&
    (before.alert.bumpSeq ?? 0) === (after.alert.bumpSeq ?? 0),
);
