/*
 * Sends hearts up a canvas for TikTok likes, on a page made for OBS. Messages from useOverlay
 * reach showLikes, which makes one flyer per heart and adds it to the sky through a ref, so no
 * heart causes a React drawing. A heart that carries a viewer's picture waits for it to load. The
 * preview also feeds itself a sample like at a steady pace.
 */
import '../../../overlay/page.css';
import { useState } from 'react';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { verbatim } from '#shared/msg.ts';
import { isText } from '#shared/settings/rules.ts';
import type { TiktokLikesOverlay as Look } from '#shared/settings/tiktokOverlays.ts';
import { profileSection, queryValue } from '../../../live/sourceAddress.ts';
import { createPictures } from '../../../overlay/flyingPicture.ts';
import { SampleTag } from '../../../overlay/SampleTag.tsx';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { useSky } from '../../../overlay/useSky.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { createHeartPictures } from './heartPictures.ts';
import { createHeart, heartColor, likesOf, takeOff } from './hearts.ts';

const SAMPLE_MS = 700;
/**
 * Has no avatarUrl, so the sample hearts are plain even when avatars are on.
 */
const SAMPLE: ShownMessage = { kind: 'event', type: 'like', platform: 'tiktok', user: verbatim('Liker') };

/**
 * Read once at load from the page's own address; it chooses which profile's likes section applies.
 */
const profile = queryValue(new URLSearchParams(location.search), 'likesProfile');

/** Hearts for the likes of TikTok viewers, in OBS. */
export default function TiktokLikesOverlay() {
  const { canvas, sky } = useSky();
  // Both makers run once per mount, so loaded pictures and painted hearts are shared by all later
  // likes.
  const [load] = useState(createPictures);
  const [pictureOf] = useState(createHeartPictures);

  function showLikes({ message }: { message: ShownMessage }, look: Look) {
    // Paints or finds the picture when the heart is added, not before. A stored maximum of 0
    // counts as 80.
    const rise = (delayMs: number, ...picture: Parameters<typeof pictureOf>) =>
      sky.current?.add([createHeart(look, pictureOf(...picture), delayMs)], look.maxParticles || 80);
    const { avatarUrl } = message;
    for (let heart = 0; heart < likesOf(message); heart++) {
      const color = heartColor(look);
      // Spreads a burst: heart 0 starts at once, heart 3 after 270 to 360 ms.
      const delay = takeOff(heart);
      // avatarChance is a part of 1: at 0.3 about three hearts in ten carry the picture, at 0 none
      // do.
      const carries = look.showAvatar && isText(avatarUrl) && avatarUrl && Math.random() < look.avatarChance;
      // If the picture can't be loaded the heart still rises, without it. The delay counts from
      // when the heart is added, so loading time comes on top.
      if (!carries) rise(delay, color);
      else
        load(avatarUrl).then(
          avatar => rise(delay, color, avatarUrl, avatar(0)),
          () => rise(delay, color),
        );
    }
  }
  const section = useOverlay<Look>(settings => profileSection(settings, 'tiktokLikesOverlay', profile), {
    onlyEvents: true,
    frames: {
      chat: showLikes,
      ...(isPreview && { previewChat: showLikes }),
      // The sky may not be there yet, hence the "?.".
      clear: () => sky.current?.clear(),
    },
  });
  // A null interval stands for no samples: outside the preview, or before the settings have come.
  usePoll(() => section && showLikes({ message: SAMPLE }, section), isPreview && section ? SAMPLE_MS : null);

  return (
    <div className="overlay-page">
      <canvas ref={canvas} className="overlay-sky" />
      <SampleTag show={isPreview} />
    </div>
  );
}
