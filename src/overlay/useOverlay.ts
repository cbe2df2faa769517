import { useEffect, useState } from 'react';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import { useLatest } from '../services/useLatest.ts';
import { type FollowOptions, followApp, type Pick } from './followApp.ts';

/** "1" in the streamer's preview, which shows examples where an overlay would be empty. */
export const previewMode = new URLSearchParams(globalThis.location?.search).get('preview');
export const isPreview = previewMode === '1';

/**
 * What a widget is drawn from, for as long as it is on the page: `useOverlay(({ goals }) => goals, { frames })`. Null
 * until the app has spoken: defaults would flash on stream.
 */
export function useOverlay<Section extends object>(
  pick: Pick<Section>,
  options: FollowOptions<Section> = {},
): Section | null {
  const [section, onSection] = useState<Section | null>(null);
  const latest = useLatest({ pick, options });

  useEffect(() => {
    const first = latest.current.options;
    const types = Object.keys(first.frames ?? {}) as FrameType[];
    return followApp<Section>({
      ...first,
      pick: (settings, old) => latest.current.pick(settings, old),
      // Each drawing brings new functions, which know what is on the page by then.
      frames: Object.fromEntries(
        types.map(type => [
          type,
          (frame: Frame, now: Section) =>
            (latest.current.options.frames![type] as (frame: Frame, now: Section) => void)(frame, now),
        ]),
      ),
      onSection,
    });
  }, []);

  return section;
}
