/*
 * Wires the video feature to the relay, OBS and the stream info, and passes its messages to the
 * streamer. Messages left while no app window is open wait in `words` and are told once a window
 * has been open for a moment. Stopping runs in order: timers, then video, then the programs.
 */
import { createVideo } from '../../features/video/index.ts';
import { createPrograms } from '../../lib/programs.ts';
import { createTimers } from '../../lib/timers.ts';
import { mountVideoRoutes } from '../routes/videos.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireObs } from './obs.ts';
import type { wireRelay } from './relay.ts';
import type { wireStreamInfo } from './streamInfo.ts';

/** A window that has just connected is drawn a moment later. */
const DRAWN_MS = 2000;

interface Others {
  relay: ReturnType<typeof wireRelay>;
  obs: ReturnType<typeof wireObs>;
  streamInfo: ReturnType<typeof wireStreamInfo>;
}

/** Recorded videos and songs that stream in place of OBS. */
export function wireVideo(ground: Ground, { relay: { relay, tools }, obs, streamInfo }: Others) {
  const { shell, store, hub, language, t } = ground;
  const { notify } = relay.forVideo;
  const programs = createPrograms();
  const timers = createTimers();

  let isWindowOpen = false;
  // Messages not yet told, oldest first. `tellWords` empties the list, so none is told twice.
  let words: string[] = [];
  function tellWords() {
    for (const text of words) notify(text, 'error');
    words = [];
  }

  const video = createVideo({
    userDataDir: shell.paths.userData(),
    tools: { programs, ffmpeg: tools.ffmpeg },
    store,
    relay: relay.forVideo,
    obsOutput: obs.output.known,
    isProtected: relay.forVideo.isProtected,
    streamInfo: streamInfo.streamInfo,
    // The hub learns of a session as a sender: the edge 'start' gives `on: true`, and another edge
    // gives `on: false`.
    onSession: edge => hub.live.noteSender('video', { on: edge === 'start' }),
    emit: hub.emit,
    // Queued even when the window is open, so a new message can't overtake those still waiting.
    leaveWord(text) {
      words.push(text);
      if (isWindowOpen) tellWords();
    },
    say: at => new Date(at).toLocaleString(language(), { dateStyle: 'medium', timeStyle: 'short' }),
    t,
  });
  // The relay exists before the video and was used to make it, so it can learn of the video only
  // now.
  relay.forVideo.introduce(video);

  const wired: Wired = {
    on: {
      pageOpened(kind) {
        if (kind !== 'app') return;
        timers.after(DRAWN_MS, () => {
          isWindowOpen = true;
          tellWords();
        });
      },
      pageClosed(kind) {
        if (kind === 'app') isWindowOpen = false;
      },
    },
    routes: ({ route }) => mountVideoRoutes(route, { relay, video, shell, t }),
    start: video.open,
    // Timers end first, so no delayed message is told during the shutdown. The programs are
    // stopped only after the video has shut down, because it was given them as a tool and may
    // still need them until then.
    async stop() {
      timers.stop();
      await video.shutdown();
      await programs.stopAll();
    },
    // Titles are put back where they were.
    stopsWithinMs: 5000,
  };
  return { ...wired, video };
}
