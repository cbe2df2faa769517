/*
 * Draws the playing song as a page of its own for OBS. The live source supplies settings and song,
 * the address may name a profile, and both meet in Music, which places the stack in a corner and
 * scales it. A song is passed on only while the section is enabled.
 */
import { DEFAULTS } from '#shared/settings/index.ts';
import '../../overlay/page.css';
import type { CSSProperties } from 'react';
import type { NowPlaying } from '#shared/settings/nowPlaying.ts';
import { PageProvider, useLive } from '../../live/index.tsx';
import { createSource } from '../../live/source.ts';
import { profileSection, queryValue } from '../../live/sourceAddress.ts';
import { isPreview } from '../../overlay/useOverlay.ts';
import { NowPlayingStack } from './nowPlaying/NowPlayingStack.tsx';
import { SAMPLE } from './nowPlaying/sample.ts';

const source = createSource({ uses: ['nowplaying'] });
/**
 * Read once as the module loads. MusicSource.tsx writes this parameter into the address, so the
 * name must stay the same in both.
 */
const profile = queryValue(new URLSearchParams(location.search), 'musicProfile');

/**
 * Anything but a finite number becomes 24, while 0 stays 0. The width below leaves this distance
 * free on both sides: 24 gives 100% - 48px.
 */
const distance = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : 24);

/** The corner of the page, and how far from its edges: in a narrow one, from both sides. */
const placeOf = ({ position, edgeX, edgeY }: NowPlaying): CSSProperties => ({
  [position.startsWith('top') ? 'top' : 'bottom']: distance(edgeY),
  [position.endsWith('right') ? 'right' : 'left']: distance(edgeX),
  maxWidth: `calc(100% - ${2 * distance(edgeX)}px)`,
});

function Music() {
  // Later spreads win: the defaults fill only what the profile lacks.
  const settings = useLive('settings');
  // A profile is older than some of the settings.
  const section = { ...DEFAULTS.settings.nowPlaying, ...profileSection(settings, 'nowPlaying', profile) };
  const playing = useLive('nowPlaying');
  // The sample stands in only in a preview with no current song, so a real stream doesn't show it.
  const state = isPreview && !playing?.current ? SAMPLE : playing;
  // Nothing is drawn before the live values have arrived. This hook comes after the others and
  // ahead of any return, so that each drawing calls the same hooks in the same order.
  if (!useLive('loaded')) return null;
  return (
    <div className="overlay-page" style={{ zoom: section.scale || 1 }}>
      <div className="overlay-corner" style={placeOf(section)}>
        <NowPlayingStack settings={section} state={section.enabled ? state : null} chat={settings} />
      </div>
    </div>
  );
}

/** The music that plays, in OBS. */
export default function NowPlayingPage() {
  return (
    <PageProvider page={source}>
      <Music />
    </PageProvider>
  );
}
