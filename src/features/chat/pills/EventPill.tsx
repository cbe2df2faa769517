/*
 * Draws one chat event as a pill in two halves: platform, arrow and kind of event in the first,
 * the viewer's name and the amount in the second. The words come from `pillWords.ts` and the event
 * marks, the frame and colours from `PillHalves`. The exported component wraps this in `memo`, so
 * a pill is drawn again only when its settings, its id or its bump count change.
 */
import { ArrowRight } from 'lucide-react';
import { memo } from 'react';
import { viewerWords } from '../../../i18n/index.ts';
import { nameForViewers } from '../../../overlay/chatCensor.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { eventMark } from '../../../overlay/eventMarks.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import { ChatPlatformIcon, PlatformDot, platformVars } from '../message/platforms.tsx';
import { keepJoined } from '../message/text.ts';
import { PillHalves } from './PillHalves.tsx';
import { eventName, eventValue, type PillEvent } from './pillWords.ts';

interface EventPillProps {
  /** `bumpSeq` rises with every gift that joins the pill. */
  alert: PillEvent & { id: string | number; bumpSeq?: number };
  settings: ChatLook;
}

/** An event in the chat: what happened, and who did it. */
function Pill({ alert, settings }: EventPillProps) {
  // At 0 no gift has joined yet and the amount has no `bumps` class. From 1 on the number is also
  // the key of the span, so each further gift mounts a new span and an animation on it starts
  // over.
  const { platform, bumpSeq = 0 } = alert;
  const { platformDotSize, platformDotGlow: glow, platformLogoSize } = settings;
  const { bubblePadding, borderRadius, usernameFontSize } = settings;
  // The name is censored after `eventName` has put it in capitals or replaced it with the word for
  // an unnamed viewer.
  const name = nameForViewers(settings.censor, eventName(alert));
  const value = eventValue(alert);
  // Name and value are judged together, since either may hold the letters that decide the language
  // of the whole pill.
  const lang = useCjkLanguage(`${name} ${value}`);
  // The gap follows the size of the dot but stays at 6 px or more: a dot of 8 gives 5.6 and so 6,
  // a dot of 20 gives 14.
  return (
    <PillHalves
      settings={settings}
      className="event-pill"
      lang={lang}
      padding={[bubblePadding, bubblePadding + 4]}
      style={{
        ...platformVars(platform),
        '--gap': `${Math.max(6, platformDotSize * 0.7)}px`,
        '--radius': `${borderRadius}px`,
      }}
      first={
        <>
          {settings.platformShowLogo ? (
            <ChatPlatformIcon platform={platform} size={platformLogoSize} glow={glow} />
          ) : (
            <PlatformDot platform={platform} size={platformDotSize} glow={glow} />
          )}
          {/* Few fonts have the letter, so it would look different on every PC. */}
          <ArrowRight size={usernameFontSize + 2} strokeWidth={2.5} aria-hidden="true" />
          <span>{eventMark(alert, viewerWords)}</span>
        </>
      }
      second={
        <>
          <bdi className="viewer-name" style={keepJoined(name)}>
            {name}
          </bdi>
          {value && (
            <span key={bumpSeq} className={bumpSeq > 0 ? 'amount bumps' : 'amount'}>
              _ {value}
            </span>
          )}
        </>
      }
    />
  );
}

/**
 * Settings are compared by identity, so a caller that builds a new object on each render defeats
 * this; `EventRow` keeps its copy in `useMemo`. Other fields of the alert aren't compared: a new
 * amount under the same id shows up only if `bumpSeq` changes with it.
 */
export const EventPill = memo(
  Pill,
  (before, after) =>
    before.settings === after.settings &&
    before.alert.id === after.alert.id &&
    before.alert.bumpSeq === after.alert.bumpSeq,
);
