import type { Feed } from '#shared/relay/destinations.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { inTime } from '../../../lib/inTime.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { createLauncher } from '../../../lib/processes.ts';
import { createGrabber, type Grabber } from './grabber.ts';

const FRESH_MS = 1500;
const TIMEOUT_MS = 1500;
/** For all that one picture takes. */
const PATIENCE_MS = 3000;
const ASK_AGAIN_MS = 5 * 60_000;
const WIDTH = 320;

interface Deps {
  obs: Pick<ObsWs, 'isConnected' | 'request' | 'vendorRequest' | 'getCurrentScene'>;
  /** The stream doesn't touch this PC. */
  onCloud: () => boolean;
  feedOnline: (feed: Feed) => boolean;
  /** How FFmpeg reads it. */
  inputOf: (feed: Feed) => readonly string[];
  ffmpeg: () => string;
}

/** From a data address, or the mere Base64. */
function jpegOf(text: unknown) {
  const bytes = Buffer.from(toText(text).replace(/^data:[^,]*;base64,/, ''), 'base64');
  return bytes.length > 4 && bytes[0] === 0xff && bytes[1] === 0xd8 ? bytes : null;
}

/** A small picture of what OBS sends, for a page that looks every two seconds. Nothing runs while none does. */
export function createStills({ obs, onCloud, feedOnline, inputOf, ffmpeg }: Deps) {
  const launcher = createLauncher();
  const grabbers = new Map<Feed, Grabber>();
  const drawn = new Map<Feed, { at: number; picture: Promise<Buffer | null> }>();
  /** An older plugin, or none, draws nothing. */
  let askPluginAt = Number.NEGATIVE_INFINITY;

  async function fromScene() {
    const sourceName = await obs.getCurrentScene();
    const wish = { sourceName, imageFormat: 'jpg', imageWidth: WIDTH, imageCompressionQuality: 70 };
    return jpegOf((await obs.request('GetSourceScreenshot', wish, TIMEOUT_MS)).imageData);
  }
  async function fromPlugin(feed: Feed) {
    if (performance.now() < askPluginAt) return null;
    try {
      const answer = await obs.vendorRequest('sendaro-vertical', 'program_still', { feed, width: WIDTH });
      return jpegOf(own(answer, 'image'));
    } catch (error) {
      if (/vendor|not found|no request|unknown|request type|by that name/i.test(messageOf(error))) {
        askPluginAt = performance.now() + ASK_AGAIN_MS;
      }
      return null;
    }
  }
  async function draw(feed: Feed) {
    // Only the plugin sees the upright picture.
    const scene = feed === 'main' ? await fromScene().catch(() => null) : null;
    return scene ?? fromPlugin(feed);
  }

  /** Two pages that look share one. */
  function fromObs(feed: Feed) {
    if (!obs.isConnected()) return null;
    const known = drawn.get(feed);
    if (known && performance.now() - known.at < FRESH_MS) return known.picture;
    // Nobody asks again before this one has answered.
    const drawing = { at: Number.POSITIVE_INFINITY, picture: inTime(PATIENCE_MS, draw(feed), 'late') };
    drawing.picture = drawing.picture
      .catch(() => null)
      .finally(() => {
        drawing.at = performance.now();
      });
    drawn.set(feed, drawing);
    return drawing.picture;
  }

  return {
    /** Null when there is none right now. */
    async get(feed: Feed) {
      if (onCloud()) return fromObs(feed);
      if (!feedOnline(feed)) {
        void grabbers.get(feed)?.stop();
        return null;
      }
      let grabber = grabbers.get(feed);
      if (!grabber) {
        grabber = createGrabber({ name: feed, launcher, ffmpeg, input: () => inputOf(feed) });
        grabbers.set(feed, grabber);
      }
      // Its first picture takes a few seconds.
      return grabber.get() ?? fromObs(feed);
    },
    stop: () => Promise.all([...grabbers.values()].map(grabber => grabber.stop())),
  };
}
export type Stills = ReturnType<typeof createStills>;
