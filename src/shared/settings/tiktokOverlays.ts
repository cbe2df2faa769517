/** The standalone TikTok overlays: who joins, and hearts for likes. */
export const tiktokJoinsOverlay = {
  /** "slide", "fade" or "stack". */
  animation: 'slide',
  duration: 4000,
  maxVisible: 5,
  showAvatar: true,
  showUsername: true,
  soundEnabled: false,
  bg: '#0f0c29',
  fg: '#ffffff',
  accentColor: '#25f4ee',
  borderRadius: 18,
  size: 1,
  fontFamily: 'Nunito',
};

export const tiktokLikesOverlay = {
  randomColor: true,
  color1: '#ff859d',
  color2: '#8f81fc',
  showAvatar: true,
  randomX: true,
  randomSize: true,
  maxParticles: 80,
  heartSize: 48,
  /** How far sizes may differ from `heartSize`, as a fraction. */
  sizeJitter: 0.4,
  durationMs: 4000,
  /** Where hearts start when `randomX` is off, as a fraction of the width. */
  spawnX: 0.5,
  growIn: true,
  /** How likely a heart shows the viewer's picture. */
  avatarChance: 0.35,
  driftX: 60,
  /** How far hearts rise, as a fraction of the height. */
  riseDistance: 0.9,
};
export type TiktokLikesOverlay = typeof tiktokLikesOverlay;
