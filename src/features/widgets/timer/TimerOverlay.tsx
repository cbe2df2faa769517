/*
 * Shows the countdowns as a page for the stream. Timers and the clock offset come from the feed,
 * while the look and the on/off switch come from the overlay settings; nothing is drawn until both
 * are there. `shownTimers` then picks what to show, and each `Timer` works out its own words from
 * the clock as it renders. A preview ignores the switch and falls back to a sample, so it isn't
 * empty.
 */
import '../../../overlay/page.css';
import '../../../overlay/narrow.css';
import './timer.css';
import type { StreamTimerView } from '#shared/contract/timers.ts';
import { timer as timerRule } from '#shared/settings/timers.ts';
import { edgeFor, hexToRgba } from '../../../components/controls/colors.ts';
import { t } from '../../../i18n/index.ts';
import { queryValue } from '../../../live/sourceAddress.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { SampleTag } from '../../../overlay/SampleTag.tsx';
import { useFeed } from '../../../overlay/useFeed.ts';
import { useFitted } from '../../../overlay/useFitted.ts';
import { useGlide } from '../../../overlay/useGlide.ts';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { useTick } from '../../../overlay/useTick.ts';
import { askForTimers, timerChanges } from './feed.ts';
import { shownTimers, type TimersLook, timerWords } from './rules.ts';

/**
 * Read once, as the page loads. `null` means that the address names no timer, and then each
 * timer's `showOnOverlay` decides.
 */
const only = queryValue(new URLSearchParams(location.search), 'timer') ?? null;
const TICK_MS = 200;

/**
 * 287 000 ms is 4 minutes 47 seconds. Being paused, the sample asks for no ticks.
 */
const sampleTimer = (): StreamTimerView => ({
  ...timerRule.defaults,
  id: 'sample',
  name: t('Starting soon'),
  state: 'paused',
  remainingMs: 287_000,
  serverNow: 0,
});

interface TimerProps {
  timer: StreamTimerView;
  look: TimersLook;
  clockOffset: number;
}

function Timer({ timer, look, clockOffset }: TimerProps) {
  // The words are worked out during render, so a running timer has to render again to count down:
  // five times a second. In other states the words change only with new props.
  useTick(timer.state === 'running' ? TICK_MS : null);
  // `timerWords` wants the app's time. With an offset of 3000, a local 10 000 is read as 13 000,
  // so a computer whose clock is off still shows the right time left.
  const words = timerWords(timer, Date.now() + clockOffset);
  const fitted = useFitted<HTMLSpanElement>(words, {
    size: look.fontSize,
    family: look.fontFamily,
    weight: look.fontWeight,
  });
  // `false` becomes `undefined` in the attributes below because React would write
  // `data-plate="false"`, which a `[data-plate]` selector still matches.
  const hasPlate = look.bgOpacity > 0;
  return (
    <div
      className="timer"
      lang={useCjkLanguage(`${timer.name} ${words}`)}
      data-plate={hasPlate || undefined}
      data-paused={timer.state === 'paused' || undefined}
      style={{
        borderRadius: look.borderRadius,
        background: hasPlate ? hexToRgba(look.bgColor, look.bgOpacity / 100) : undefined,
      }}
    >
      {look.showLabel && timer.name && (
        <span
          className="timer-name"
          dir="auto"
          style={{
            color: look.labelColor,
            WebkitTextStrokeColor: edgeFor(look.labelColor),
            fontSize: look.labelSize,
          }}
        >
          {timer.name}
        </span>
      )}
      <span
        ref={fitted.ref}
        className="timer-clock fitted amount"
        dir="auto"
        style={{ ...fitted.size, color: look.textColor, fontWeight: look.fontWeight }}
      >
        {words}
      </span>
    </div>
  );
}

/** The streamer's countdowns in OBS, or the one that the address names. */
export default function TimerOverlay() {
  const { value, frames } = useFeed(askForTimers, timerChanges);
  const section = useOverlay(({ timers }) => timers, { frames });
  const list = useGlide();
  // Stays below the hooks: React needs them called in the same order on every render, also while
  // data is awaited.
  if (!section || !value) return null;

  const { enabled, overlay: look } = section;
  const shown = enabled || isPreview ? shownTimers(value.timers, look, only, isPreview) : [];
  // Also true when the address names a timer that isn't in the list.
  const hasSample = isPreview && shown.length === 0;
  return (
    <div className="overlay-page">
      <div
        ref={list}
        className={look.shadow ? 'timers over-game' : 'timers'}
        data-align={look.align}
        style={{ '--edge': edgeFor(look.textColor), fontFamily: fontStack(look.fontFamily) }}
      >
        {(hasSample ? [sampleTimer()] : shown).map(timer => (
          <Timer key={timer.id} timer={timer} look={look} clockOffset={value.clockOffset} />
        ))}
      </div>
      <SampleTag show={hasSample} />
    </div>
  );
}
