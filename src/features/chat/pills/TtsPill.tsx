/*
 * Tells viewers whether chat is read aloud and for whom. `TtsPill` derives on or off from the
 * rules, `useVisible` turns that into a visibility that outlasts the switch to off, and
 * `usePresence` keeps the pill mounted while it closes. Inside, `EventPillLabel` spells out the
 * word and follows its width, so that a change from one word to another moves smoothly.
 */
import { Volume2 } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { clamp } from '#shared/settings/rules.ts';
import { usePresence } from '../../../components/motion/index.ts';
import { viewerWords } from '../../../i18n/index.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import { easingCurve } from '../../../overlay/motion.ts';
import { keepJoined, wordUnits } from '../message/text.ts';
import { PillHalves } from './PillHalves.tsx';
import { audienceWord } from './pillWords.ts';

type TtsPillSettings = Pick<Settings['ttsPill'], 'offDelayMs' | 'showWhenOff'>;

/** "OFF" stays for a moment, so that viewers notice. */
function useVisible(isOn: boolean, { offDelayMs, showWhenOff }: TtsPillSettings) {
  // The first render already has the right value, so a pill that starts out on doesn't wait for
  // the effect.
  const [isVisible, setVisible] = useState(isOn || showWhenOff);
  const wasOn = useRef(isOn);
  useEffect(() => {
    // Must be read before the next line overwrites `wasOn`. Off lingers if the pill was on at the
    // last run, or in any case with `showWhenOff`; a pill that was off from the start otherwise
    // stays hidden.
    const lingers = !isOn && (wasOn.current || showWhenOff);
    wasOn.current = isOn;
    setVisible(isOn || lingers);
    if (!lingers) return;
    const timer = setTimeout(() => setVisible(false), offDelayMs);
    // If reading aloud is switched on again during the delay, the old timer has to go, or it would
    // hide a pill that is on.
    return () => clearTimeout(timer);
  }, [isOn, offDelayMs, showWhenOff]);
  return isVisible;
}

interface EventPillLabelProps {
  label: string;
  settings: ChatLook;
  /** Of the way from one width to the next. */
  transition: string;
}

/** A word that is spelled out, in a box that grows and shrinks with it. */
function EventPillLabel({ label, settings, transition }: EventPillLabelProps) {
  // Undefined until the word has been measured, so the box starts at its natural width.
  const [width, setWidth] = useState<number>();
  const word = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    // Also when its font arrives late.
    const observer = new ResizeObserver(() => setWidth(word.current?.offsetWidth));
    // The inner word is observed and not the box, whose width is set from this very measurement.
    // Observing also reports once at the start, which gives the first width.
    observer.observe(word.current!);
    return () => observer.disconnect();
  }, []);

  const units = wordUnits(label);
  // The whole word shares the reveal time, within 40 to 80 ms a letter. With 400 ms, the 8 letters
  // of EVERYONE take 50 ms each, while the 3 of OFF would take 133 and are held to 80.
  const stepMs = clamp(settings.textRevealDuration / units.length, 40, 80);
  // The label is part of each letter's key, so a new word mounts new letters and they appear
  // afresh. A space becomes a no-break space, because a plain one alone in its span could
  // collapse, as in FANS CLUB.
  return (
    <span className="pill-label" style={{ width, transition }}>
      <span ref={word} style={keepJoined(label)}>
        {units.map((unit, index) => (
          <span
            key={`${label}-${index}`}
            className="chat-unit"
            style={{ animationDelay: `${index * stepMs}ms` }}
          >
            {unit === ' ' ? '\u00a0' : unit}
          </span>
        ))}
      </span>
    </span>
  );
}

interface TtsPillProps {
  settings: ChatLook & { ttsPill: TtsPillSettings };
  /** How chat is read aloud on the pill's platform. */
  tts: ReadAloudRules | undefined;
}

/** Tells viewers whether chat is being read aloud, and whose. */
export function TtsPill({ settings, tts }: TtsPillProps) {
  // A platform without any rules counts as off.
  const isOn = Boolean(tts?.enabled);
  const { ttsPill, bubblePadding, usernameFontSize, messageSpacing, appearEasing } = settings;
  // A duration of 0 falls back to 420 ms too.
  const duration = settings.appearDuration || 420;
  const curve = easingCurve(appearEasing);
  // Closing takes 0.7 of the duration, 294 ms of 420, which ends well within the 470 ms handed
  // over here.
  const { mounted, closing } = usePresence(useVisible(isOn, ttsPill), duration + 50);
  // Has to stay below the hooks above, which must run on each render.
  if (!mounted) return null;

  return (
    <PillHalves
      settings={settings}
      className="tts-pill"
      padding={[bubblePadding - 2, bubblePadding + 6]}
      style={{
        '--c': '#9147ff',
        '--ink': '#ffffff',
        '--gap': '6px',
        '--grow': closing ? `growOut ${duration * 0.7}ms ${curve} reverse` : `growIn ${duration}ms ${curve}`,
        marginBottom: messageSpacing,
      }}
      first={
        <>
          <Volume2 size={usernameFontSize + 1} strokeWidth={2.5} />
          <span>{viewerWords.t('TTS')}</span>
        </>
      }
      second={
        <EventPillLabel
          label={isOn ? audienceWord(tts?.audience ?? '') : viewerWords.t('OFF')}
          settings={settings}
          transition={`width ${duration}ms ${curve}`}
        />
      }
    />
  );
}
