import { useEffect, useRef, useState } from 'react';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { keepSame } from '../app/state/same.ts';
import { type FrameHandlers, type LiveOptions, startLiveConnection } from '../services/liveConnection.ts';

/** What the streamer's preview shows: "1" asks for examples where an overlay would be empty. */
export const previewMode = new URLSearchParams(globalThis.location?.search).get('preview');
export const isPreview = previewMode === '1';

type Handlers<Section> = {
  [Type in FrameType]?: (frame: Frame<Type>, section: Section) => void;
};

interface Options<Section> extends Pick<LiveOptions, 'retryMs' | 'isReplaced'> {
  /**
   * What the overlay does with each type of frame, and with the settings as they are at that moment. `hello` opens
   * every connection: whatever isn't in it is asked for there, since a lost connection may have missed anything.
   */
  frames?: Handlers<Section>;
  /** A setting that isn't sent stays as it was. Otherwise it goes back to its default. */
  keepsMissing?: boolean;
}

/**
 * What a widget is drawn from, for as long as it is on the page: `useOverlay(({ goals }) => goals, { frames })`. Null
 * until the app has spoken: defaults would flash on stream. It is the same object until something in it changes.
 */
export function useOverlay<Section extends object>(
  pick: (settings: Settings, old: Section | null) => Section | undefined,
  options: Options<Section> = {},
): Section | null {
  const [shown, setShown] = useState<Section | null>(null);
  const latest = useRef({ pick, options });
  useEffect(() => {
    latest.current = { pick, options };
  });

  useEffect(() => {
    const { frames = {}, keepsMissing, ...connection } = latest.current.options;
    const defaults = latest.current.pick(DEFAULTS.settings, null)!;
    let section = defaults;

    function take(settings: Settings | null | undefined) {
      const sent = settings && latest.current.pick(settings, section);
      if (sent) section = keepSame(section, { ...(keepsMissing ? section : defaults), ...sent });
      setShown(section);
    }

    const handlers = Object.fromEntries(
      Object.keys(frames).map(type => [
        type,
        (frame: Frame) => {
          const handle = latest.current.options.frames?.[frame.type];
          (handle as ((frame: Frame, section: Section) => void) | undefined)?.(frame, section);
        },
      ]),
    ) as FrameHandlers;

    return startLiveConnection({
      ...connection,
      handlers: {
        ...handlers,
        hello(frame) {
          take(frame.config.settings);
          handlers.hello?.(frame);
        },
        settings(frame) {
          take(frame.settings);
          handlers.settings?.(frame);
        },
      },
    });
  }, []);

  return shown;
}
