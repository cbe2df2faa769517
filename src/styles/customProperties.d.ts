import 'react';

declare module 'react' {
  interface CSSProperties {
    /** What style sheets read of a component: `style={{ '--tint': color }}`. */
    [name: `--${string}`]: string | number | null | undefined;
    /** OBS 28 to 30 knows `transform` alone. In sheets the build writes it for these three. */
    rotate?: never;
    scale?: never;
    translate?: never;
  }
}
