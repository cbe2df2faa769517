import { fetchFile } from '../services/fileAddresses.ts';

/** What a canvas draws of a picture at a moment: emotes may move by themselves. */
export type FlyingPicture = (ms: number) => CanvasImageSource;

const MOST_KEPT = 40;
const MOST_FRAMES = 60;
/** No emote is drawn larger, however large it was sent. */
const EDGE = 128;

function still(url: string): Promise<FlyingPicture> {
  const image = new Image();
  image.referrerPolicy = 'no-referrer';
  image.src = url;
  return image.decode().then(() => () => image);
}

/** The frames of a moving picture; null for one that stands still, or that its server doesn't hand out to scripts. */
async function moving(url: string): Promise<FlyingPicture | null> {
  if (url.endsWith('.png')) return null;
  const response = await fetchFile(url, 'image');
  const type = response.headers.get('content-type') ?? '';
  if (!response.ok || !/^image\/(gif|webp|avif)/.test(type)) return null;
  const decoder = new ImageDecoder({ data: await response.arrayBuffer(), type });
  try {
    await Promise.all([decoder.tracks.ready, decoder.completed]);
    const count = Math.min(decoder.tracks.selectedTrack?.frameCount ?? 1, MOST_FRAMES);
    if (count < 2) return null;
    const frames: { until: number; bitmap: ImageBitmap }[] = [];
    for (let frameIndex = 0, until = 0; frameIndex < count; frameIndex++) {
      const { image } = await decoder.decode({ frameIndex });
      until += (image.duration ?? 0) / 1000 || 100;
      const edge = Math.min(EDGE, image.displayWidth);
      frames.push({ until, bitmap: await createImageBitmap(image, { resizeWidth: edge }) });
      image.close();
    }
    const length = frames.at(-1)!.until;
    return ms => frames.find(({ until }) => ms % length < until)!.bitmap;
  } finally {
    decoder.close();
  }
}

/** Shows the picture as soon as it is there, and lets it move once its frames are. */
async function open(url: string): Promise<FlyingPicture> {
  let picture = await still(url);
  moving(url).then(
    found => {
      picture = found ?? picture;
    },
    () => {},
  );
  return ms => picture(ms);
}

/** Loads each picture once. One that can't be had throws, and is asked for again the next time. */
export function createPictures() {
  const kept = new Map<string, Promise<FlyingPicture>>();
  return function load(url: string): Promise<FlyingPicture> {
    const known = kept.get(url);
    if (known) return known;
    const loading = open(url);
    kept.set(url, loading);
    if (kept.size > MOST_KEPT) kept.delete(kept.keys().next().value!);
    loading.catch(() => kept.delete(url));
    return loading;
  };
}
