/*
 * Draws the label lines on stream, kept current by two feeds, one for label values and one for
 * timers. Values from the feed are censored and made safe for right-to-left names, filled up with
 * samples in the preview, and then turned into lines by `labelLines`. Each line becomes a `Label`,
 * which fits its text to the look and replays its entrance when its news changes. Nothing is drawn
 * until the settings have arrived.
 */
import '../../../overlay/narrow.css';
import '../../../overlay/page.css';
import './labels.css';
import { useLayoutEffect, useRef } from 'react';
import type { StreamLabels } from '#shared/contract/labels.ts';
import type { StreamTimerView } from '#shared/contract/timers.ts';
import type { Settings } from '#shared/settings/index.ts';
import { isText } from '#shared/settings/rules.ts';
import { timer as timerRule } from '#shared/settings/timers.ts';
import { edgeFor } from '../../../components/controls/colors.ts';
import { t } from '../../../i18n/index.ts';
import { queryValue } from '../../../live/sourceAddress.ts';
import { nameForViewers } from '../../../overlay/chatCensor.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { SampleTag } from '../../../overlay/SampleTag.tsx';
import { useFeed } from '../../../overlay/useFeed.ts';
import { useFitted } from '../../../overlay/useFitted.ts';
import { useGlide } from '../../../overlay/useGlide.ts';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { useTick } from '../../../overlay/useTick.ts';
import { apiRequest } from '../../../services/api.ts';
import { askForTimers, timerChanges } from '../timer/feed.ts';
import { type LabelValues, type Line, labelLines, SAMPLE_LABELS, withAmountBehind } from './lines.ts';

/**
 * Read once as the module loads. Null means that the address names no label, so the switches in
 * the settings decide.
 */
const only = queryValue(new URLSearchParams(location.search), 'label') ?? null;
/**
 * Half a second between redraws keeps a shown second from lagging by much more than that.
 */
const TICK_MS = 500;
/** A counter that changes faster only counts: nobody could read it if it made its entrance each time. */
const REST_MS = 2000;

/**
 * Paused, so the preview shows a steady five minutes: 300,000 ms.
 */
const SAMPLE_TIMER: StreamTimerView = {
  ...timerRule.defaults,
  id: 'sample',
  state: 'paused',
  remainingMs: 300_000,
  serverNow: 0,
};

const askForLabels = (): Promise<Partial<StreamLabels>> =>
  apiRequest('GET /api/labels').then(({ labels }) => labels);
/**
 * Each update carries the full set and replaces the former one, so nothing is merged.
 */
const labelChanges = {
  labelsUpdate: (_: Partial<StreamLabels>, { labels }: { labels: StreamLabels }) => labels,
};

/** The values with examples in the place of the missing ones. */
function withSamples({ labels, timers, clockOffset }: LabelValues) {
  // Drops empty texts alone. A counter at 0 is a real value and stays, and known values are spread
  // after the samples so that they win.
  const known = Object.entries(labels).filter(([, value]) => value !== '');
  return {
    hasSamples:
      timers.length === 0 || Object.keys(SAMPLE_LABELS).some(key => !labels[key as keyof StreamLabels]),
    values: {
      labels: { ...SAMPLE_LABELS, ...Object.fromEntries(known) },
      timers: timers.length > 0 ? timers : [SAMPLE_TIMER],
      clockOffset,
    },
  };
}

interface LabelProps extends Pick<Line, 'parts' | 'news'> {
  look: Settings['labels']['overlay'];
}

function Label({ parts, news, look }: LabelProps) {
  const text = parts.join('');
  const [before, value, after] = parts;
  const { ref, size } = useFitted<HTMLDivElement>(text, { size: look.fontSize, family: look.fontFamily });
  // Infinity makes the first difference minus infinity, which is never above `REST_MS`, so a label
  // doesn't animate when it first appears.
  const changedAt = useRef(Number.POSITIVE_INFINITY);
  // biome-ignore lint/correctness/useExhaustiveDependencies: news moves the label.
  useLayoutEffect(() => {
    // The time is noted even when no entrance follows, so the rest is measured from the latest
    // change. With changes at 0, 1500 and 4000 ms, the second comes too soon (1500) and the third
    // animates (2500).
    const now = performance.now();
    const hasRested = now - changedAt.current > REST_MS;
    changedAt.current = now;
    if (!hasRested || document.hidden) return;
    const { style } = ref.current!;
    // A running or finished CSS animation doesn't restart by itself. Taking its name away, letting
    // the browser notice, and giving it back does that; without the step between, both writes
    // would merge into no change.
    style.animationName = 'none';
    // Whoever asks for them makes the browser see that it has ended.
    ref.current!.getAnimations();
    // An empty string removes the inline value, so the stylesheet's animation applies again.
    style.animationName = '';
  }, [news]);
  return (
    <div ref={ref} className="label fitted amount" dir="auto" lang={useCjkLanguage(text)} style={size}>
      {before && <small>{before}</small>}
      {value}
      {after && <small>{after}</small>}
    </div>
  );
}

/** Latest supporters, counters and the streamer's own lines in OBS, or the one that the address names. */
export default function LabelsOverlay() {
  const labels = useFeed(askForLabels, labelChanges);
  const timers = useFeed(askForTimers, timerChanges);
  const section = useOverlay(({ labels: sent, censor }) => sent && { ...sent, censor }, {
    frames: {
      ...labels.frames,
      ...timers.frames,
      // Both feeds have a `hello`, and the second spread would hide the first. This one calls
      // both, so that labels and timers each get it.
      hello() {
        labels.frames.hello();
        timers.frames.hello();
      },
    },
  });
  // The censor goes first and sees the plain name; the invisible direction marks are added
  // afterwards. Counters are numbers and pass through unchanged.
  const said = Object.entries(labels.value ?? {}).map(([key, value]) => [
    key,
    section && isText(value) ? withAmountBehind(nameForViewers(section.censor, value)) : value,
  ]);
  // The empty timers and zero offset hold until the timer feed has a value, which then overrides
  // them.
  const real = { labels: Object.fromEntries(said), timers: [], clockOffset: 0, ...timers.value };
  const { values, hasSamples } = isPreview ? withSamples(real) : { values: real, hasSamples: false };
  // Waits for the label feed as well, so counters don't flash up as 0 before their real values are
  // known.
  const lines = section && labels.value ? labelLines(section, values, only, t) : [];
  // Null when no line changes by itself, so a page without a countdown has no interval to redraw
  // for.
  useTick(lines.some(({ ticks }) => ticks) ? TICK_MS : null);
  const list = useGlide();
  // Has to stay below the last hook: React needs the same hooks in the same order on each render.
  if (!section) return null;

  const { overlay: look } = section;
  return (
    <div className="overlay-page">
      <div
        ref={list}
        className={look.shadow ? 'labels over-game' : 'labels'}
        data-animation={look.animation}
        style={{
          '--edge': edgeFor(look.textColor),
          color: look.textColor,
          fontFamily: fontStack(look.fontFamily),
        }}
      >
        {lines.map(({ key, ...line }) => (
          <Label key={key} {...line} look={look} />
        ))}
      </div>
      <SampleTag show={hasSamples} />
    </div>
  );
}
