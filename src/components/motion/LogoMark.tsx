import { type ComponentType, type CSSProperties, useId } from 'react';

interface MarkProps {
  size?: number;
  className?: string;
  style?: CSSProperties;
}

/** Each outline twice: a faint one that stands, and a bright one that comes and goes. */
function Outlines({ at, width, faint }: { at: readonly [number, number]; width: number; faint: number }) {
  return at.map((corner, index) => {
    const square = { x: corner, y: corner, width: 62, height: 62, rx: 18, strokeWidth: width };
    return (
      <g key={corner} fill="none">
        <rect {...square} opacity={faint} />
        <rect {...square} className={index ? 'lm-run lm-trace lm-trace-2' : 'lm-run lm-trace'} />
      </g>
    );
  });
}

function LargeMark() {
  return (
    <>
      <g stroke="#a99cff">
        <Outlines at={[14, 29]} width={5} faint={0.3} />
      </g>
      <g className="lm-run lm-front">
        <rect x="44" y="44" width="62" height="62" rx="18" fill="#6c5cf0" />
        <path
          d="M67 62v26l21-13z"
          fill="#fff"
          stroke="#fff"
          strokeWidth="5"
          strokeLinejoin="round"
          strokeLinecap="round"
        />
      </g>
    </>
  );
}

/** In one colour: what stands in front is cut out of what stands behind. */
function SmallMark() {
  const id = useId();
  return (
    <>
      <mask id={`${id}back`} maskUnits="userSpaceOnUse" x="0" y="0" width="120" height="120">
        <rect width="120" height="120" fill="#fff" />
        <rect x="48" y="48" width="68" height="68" rx="22" fill="#000" />
      </mask>
      <mask id={`${id}play`} maskUnits="userSpaceOnUse" x="0" y="0" width="120" height="120">
        <rect width="120" height="120" fill="#fff" />
        <path d="M73 67v30l25-15z" fill="#000" />
      </mask>
      <g stroke="currentColor" mask={`url(#${id}back)`}>
        <Outlines at={[8, 30]} width={9} faint={0.5} />
      </g>
      <g className="lm-run lm-front">
        <rect x="54" y="54" width="56" height="56" rx="16" fill="currentColor" mask={`url(#${id}play)`} />
      </g>
    </>
  );
}

/** The app's mark, always in motion: also the sign that something is busy. */
export function LogoMark({ size = 14, className = '', style }: MarkProps) {
  const small = size < 20;
  // Under 16 pixels its lines would blur: it is drawn larger and still takes the space asked for.
  const drawn = Math.max(size, 16);
  return (
    <svg
      className={`lm ${className}`.trim()}
      width={drawn}
      height={drawn}
      viewBox={small ? '3 3 112 112' : '0 0 120 120'}
      style={{ margin: (size - drawn) / 2 || undefined, ...style }}
      aria-hidden="true"
    >
      {small ? <SmallMark /> : <LargeMark />}
    </svg>
  );
}

/** The mark on a tile, as the app's face in a conversation. */
export function LogoTile({ size = 28, className = '', style }: MarkProps) {
  return (
    <span
      className={`lm-tile ${className}`.trim()}
      style={{ width: size, height: size, borderRadius: size / 4, ...style }}
    >
      <LogoMark size={Math.round(size * 0.72)} />
    </span>
  );
}

type BusyIconProps<Props extends MarkProps> = Props & { icon: ComponentType<Props>; busy?: boolean };

/** An icon whose place the running mark takes while something is busy. */
export function BusyIcon<Props extends MarkProps>({ icon: Icon, busy, ...props }: BusyIconProps<Props>) {
  const { size, className, style } = props;
  if (busy) return <LogoMark size={size} className={className} style={style} />;
  return <Icon {...(props as unknown as Props)} />;
}
