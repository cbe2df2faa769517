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

/** A number that beats when it rises. */
export function RisingCount({ value, sign, title }: { value: number; sign: ReactNode; title?: string }) {
  const box = useRef<HTMLSpanElement>(null);
  const last = useRef(value);
  useLayoutEffect(() => {
    if (value > last.current) box.current?.animate(BEAT, { duration: BEAT_MS, easing: 'ease-out' });
    last.current = value;
  }, [value]);
  return (
    <span ref={box} className="panel-count" title={title}>
      {sign}
      {formatNumber(value)}
    </span>
  );
}
