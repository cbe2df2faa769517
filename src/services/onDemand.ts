import { type ComponentType, lazy } from 'react';
import { retryChunkLoad } from './chunks.ts';

export type LoadPage = () => Promise<{ default: ComponentType }>;

/**
 * Answers a component whose script is loaded when it is first drawn, inside a `Suspense`. Ask at each drawing: React
 * would remember for as long as the page lives that a script didn't arrive, and a new component is asked for anew.
 */
export function onDemand<Props extends object>(
  name: string,
  load: () => Promise<{ default: ComponentType<Props> }>,
) {
  let part: ComponentType<Props> | null = null;
  const start = () =>
    lazy(() =>
      retryChunkLoad(name, load).catch(error => {
        part = null;
        throw error;
      }),
    ) as unknown as ComponentType<Props>;
  return () => {
    part ??= start();
    return part;
  };
}
