import { EVENTS_ONLY } from '#shared/contract/hub.ts';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import { keepSame } from '#shared/settings/edits.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { sanitizeChatItem } from '../live/chat/sanitize.ts';
import { type FrameHandlers, type LiveOptions, startLiveConnection } from '../services/liveConnection.ts';

/** The part of the settings that an overlay draws, out of all that the app sends. `old` is what it had before. */
export type Pick<Section> = (settings: Settings, old: Section | null) => Section | undefined;

export interface FollowOptions<Section> {
  /**
   * What the overlay does with each type of frame, and with its settings as they are at that moment. `hello` opens
   * every connection: whatever isn't in it is asked for there, since a lost connection may have missed anything.
   */
  frames?: { [Type in FrameType]?: (frame: Frame<Type>, section: Section) => void };
  /** Of `chat` frames only those with an event: most of what comes in is chat. */
  onlyEvents?: true;
  /** A setting that isn't sent stays as it was. Otherwise it goes back to its default. */
  keepsMissing?: boolean;
  retryMs?: LiveOptions['retryMs'];
  isReplaced?: LiveOptions['isReplaced'];
}

interface Deps<Section> extends FollowOptions<Section> {
  pick: Pick<Section>;
  /** With every connection and every save; the same object until something in it changes. */
  onSection: (section: Section) => void;
}

/** Connects an overlay to the app. Nothing is told before the app has spoken. Answers what ends it. */
export function followApp<Section extends object>({
  pick,
  onSection,
  frames = {},
  keepsMissing = false,
  onlyEvents,
  ...connection
}: Deps<Section>) {
  const defaults = pick(DEFAULTS.settings, null)!;
  let section = defaults;

  function followSettings(settings: Settings | null) {
    const sent = settings && pick(settings, section);
    if (sent) section = keepSame(section, { ...(keepsMissing ? section : defaults), ...sent });
    onSection(section);
  }

  /** One odd name would otherwise take the whole overlay off the stream. */
  const clean = (frame: Frame): Frame =>
    frame.type === 'chat' || frame.type === 'previewChat'
      ? { ...frame, message: sanitizeChatItem(frame.message) }
      : frame;
  const own = Object.entries(frames).map(([type, handle]) => [
    type,
    (frame: Frame) => (handle as (frame: Frame, section: Section) => void)(clean(frame), section),
  ]);
  const handlers: FrameHandlers = Object.fromEntries(own);
  return startLiveConnection({
    ...connection,
    uses: (Object.keys(frames) as FrameType[]).map(type =>
      onlyEvents && type === 'chat' ? EVENTS_ONLY : type,
    ),
    handlers: {
      ...handlers,
      hello(frame) {
        followSettings(frame.config.settings);
        handlers.hello?.(frame);
      },
      settings(frame) {
        followSettings(frame.settings);
        handlers.settings?.(frame);
      },
    },
  });
}
