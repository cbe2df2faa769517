import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { formatNumber } from '../../../i18n/index.ts';

const MEDALS = ['#fbbf24', '#d9d9ef', '#d97706'];

export const Medal = ({ place }: { place: number }) => (
  <b className="panel-medal" style={{ color: MEDALS[place] }}>
    #{place + 1}
  </b>
);

const BEAT_MS = 600;
const BEAT = [{}, { scale: 1.35, color: '#fde047', offset: 0.35 }, {}];

/** Beats once for a value that makes it, and never for the first one that it shows. */
function useBeat<Value>(value: Value, beats: (next: Value, last: Value) => boolean) {
  const box = useRef<HTMLSpanElement>(null);
  const last = useRef(value);
  useLayoutEffect(() => {
    if (beats(value, last.current)) box.current?.animate(BEAT, { duration: BEAT_MS, easing: 'ease-out' });
    last.current = value;
  });
  return box;
}
const rises = (next: number, last: number) => next > last;
const changes = (next: string, last: string) => next !== last;

/** A number that beats when it rises. */
export const RisingCount = ({ value, sign, title }: { value: number; sign: ReactNode; title?: string }) => (
  <span ref={useBeat(value, rises)} className="panel-count" title={title}>
    {sign}
    {formatNumber(value)}
  </span>
);

/** A sign that beats for each new one that it stands for. */
export const BeatingSign = ({ of, children }: { of: string; children: ReactNode }) => (
  <span ref={useBeat(of, changes)} className="panel-count">
    {children}
  </span>
);
