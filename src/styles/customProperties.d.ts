import 'react';

declare module 'react' {
  /** What style sheets read of a component: `style={{ '--tint': color }}`. */
  interface CSSProperties {
    [name: `--${string}`]: string | number | null | undefined;
  }
}
