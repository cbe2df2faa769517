/*
 * Turns chat into pictures that fly over a canvas filling the page. picturesOf decides what a
 * message may send, fly loads those pictures and adds an emote to the sky for each one that
 * arrives, and a clear frame empties the sky. In the preview, a timer sends samples down the same
 * path.
 */
import '../../../overlay/page.css';
import { useEffect, useState } from 'react';
import { createPictures } from '../../../overlay/flyingPicture.ts';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { useSky } from '../../../overlay/useSky.ts';
import { createEmote, takeOffs } from './particles.ts';
import { type EmoteWall, picturesOf } from './pictures.ts';

const SAMPLE_MS = 700;
const SAMPLES = ['25', '1902', '354', '41', '425618', '30259', '305954156'];
const sampleUrl = () =>
  `https://static-cdn.jtvnw.net/emoticons/v2/${SAMPLES[Math.floor(Math.random() * SAMPLES.length)]}/default/dark/3.0`;

/** Emotes, emoji and gifts from chat that fly across the screen, in OBS. */
export default function EmoteWallOverlay() {
  const { canvas, sky } = useSky();
  // Handed over uncalled, so React makes the loader for the first render and keeps it for later
  // ones.
  const [load] = useState(createPictures);

  function fly(urls: readonly string[], wall: EmoteWall) {
    // Times are drawn for the whole burst before loading, so each picture keeps its own delay in
    // whatever order the loads finish.
    const times = takeOffs(urls.length, wall.staggerMs);
    urls.forEach((url, index) => {
      load(url).then(
        picture => sky.current?.add([createEmote(picture, wall, times[index])], wall.maxParticles || 60),
        // An emote that can't be had is not missed among the others.
        () => {},
      );
    });
  }
  const wall = useOverlay(({ emoteWall }) => emoteWall, {
    frames: {
      chat: ({ message }, now) => fly(picturesOf(message, now), now),
      clear: () => sky.current?.clear(),
    },
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: the samples change with the wall alone.
  useEffect(() => {
    if (!isPreview || !wall?.enabled || !wall.previewSamples) return;
    // The timer goes on while the page is hidden, but its ticks send nothing.
    const start = () => document.hidden || fly([sampleUrl()], wall);
    start();
    const timer = setInterval(start, SAMPLE_MS);
    return () => clearInterval(timer);
  }, [wall]);

  return (
    <div className="overlay-page">
      <canvas ref={canvas} className="overlay-sky" />
    </div>
  );
}
