import { type ComponentType, Profiler } from 'react';

/** The same component, which also counts how often it is drawn. */
export const counted =
  <Props extends object>(name: string, Plain: ComponentType<Props>) =>
  (props: Props) => (
    <Profiler
      id={name}
      onRender={() => {
        globalThis.drawn ??= {};
        globalThis.drawn[name] = (globalThis.drawn[name] ?? 0) + 1;
      }}
    >
      <Plain {...props} />
    </Profiler>
  );
