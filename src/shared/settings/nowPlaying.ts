/** The card that shows the playing track and what comes next. */
export const nowPlaying = {
  enabled: true,
  /** Independent of the chat overlay's scale. */
  scale: 1,
  /** "top-left", "top-right", "bottom-left" or "bottom-right"; the playing track stays nearest the edge. */
  position: 'bottom-left',
  edgeX: 24,
  edgeY: 24,
  theme: 'capsule',
  showAlbumArt: true,
  showProgress: true,
  showArtist: true,
  showRequester: true,
  bg: '#ffffff',
  fg: '#0f0c29',
  subFg: '#64748b',
  accentColor: '#1db954',
  cornerRadius: 28,
  padding: 10,
  size: 1,
  fontFamily: 'Nunito',
  titleMaxWidthCh: 22,
  queueDisplayCount: 3,
  stackSpacing: 10,
  /** "above", "overlap" or "titleCycle". */
  requesterPosition: 'above',
  requesterColor: '#1db954',
  hideWhenPaused: true,
  hideWhenPausedDelayMs: 20_000,
};
export type NowPlaying = typeof nowPlaying;
