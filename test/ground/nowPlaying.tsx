/*
 * Draws the same four music cards over every scene, one column per scene. Every card plays the
 * same long track, so differences between cards come from the look, the paused state and the
 * queue. All data is fixed and the cover is an inline image, so the picture needs no music
 * service.
 */
import '../../src/styles/index.css';
import { createRoot } from 'react-dom/client';
import type { Track } from '#shared/contract/music.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { NowPlayingStack } from '../../src/features/music/nowPlaying/NowPlayingStack.tsx';
import { SCENE_NAMES, Scene } from './chat/scenes.tsx';

// The music card in its two layouts and every place of the requester, over every scene.

const COVER = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 60 60"><path d="M0 0h60v60H0z" fill="#ff7a59"/><circle cx="30" cy="34" r="18" fill="#ffe08a"/><path d="M0 44q15-12 30 0t30 0v16H0z" fill="#6b2d73"/></svg>',
)}`;

/**
 * Without a requester both requester and platform are absent, not undefined. The artist fills the
 * single-entry artists list too.
 */
const track = (id: string, name: string, artist: string, requester?: string): Track => ({
  id,
  uri: '',
  name,
  artist,
  artists: [artist],
  albumArt: COVER,
  durationMs: 200_000,
  explicit: false,
  ...(requester ? { requester, platform: 'twitch' } : {}),
});

/**
 * One queued track has a requester and one has none.
 */
const QUEUE = [track('b', '夜に駆ける', '夜の歌', 'さくら'), track('c', 'Short', 'Somebody')];
const LONG = track(
  'a',
  'A title that is far too long for one line of the card',
  'The Band, Somebody Else',
  'luna',
);

/**
 * Here paused belongs to the playback state and not to the settings, so it is split off below
 * before the rest is laid over the defaults. Order matters as well: cards at odd indexes, 1 and 3,
 * get an empty queue, and they are also the paused ones.
 */
const CARDS = [
  { theme: 'capsule', requesterPosition: 'above' },
  { theme: 'capsule', requesterPosition: 'overlap', paused: true },
  { theme: 'card', requesterPosition: 'overlap' },
  { theme: 'card', requesterPosition: 'titleCycle', paused: true },
] as const;

// Progress stands at 70,000 of 200,000 ms, so the cards show a track 35 % through.
createRoot(document.getElementById('root')!).render(
  <main style={{ display: 'flex', width: 1920 }}>
    {SCENE_NAMES.map(scene => (
      <section key={scene} style={{ position: 'relative', overflow: 'hidden', width: 640, height: 1080 }}>
        <Scene name={scene} />
        <div style={{ position: 'relative', display: 'grid', gap: 26, padding: 24 }}>
          {CARDS.map(({ paused, ...look }: (typeof CARDS)[number] & { paused?: boolean }, index) => (
            <NowPlayingStack
              key={index}
              settings={{ ...DEFAULTS.settings.nowPlaying, ...look }}
              state={{
                current: { ...LONG, isPlaying: !paused, progressMs: 70_000 },
                queue: index % 2 ? [] : QUEUE,
              }}
              chat={DEFAULTS.settings}
            />
          ))}
        </div>
      </section>
    ))}
  </main>,
);
