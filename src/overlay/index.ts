/** The chat overlay as other pages draw it. */
export { ChatStylePreviewTile } from './chatStyles/ChatStylePreviewTile.tsx';
export {
  CHAT_STYLE_IDS,
  CHAT_STYLES,
  type ChatStyle,
  type ChatStyleId,
  chatStyleOf,
} from './chatStyles/styles.ts';
export { defaultSettings } from './defaultSettings.ts';
export { fontStack, OVERLAY_FONTS } from './fonts.ts';
export type { ChatLook } from './look.ts';
export { ChatMessageView } from './message/ChatMessageView.tsx';
export { PlatformLogoStack } from './message/platforms.tsx';
export { easingCurve } from './motion.ts';
export { NowPlayingStack } from './nowPlaying/NowPlayingStack.tsx';
export { EventPill } from './pills/EventPill.tsx';
export { PillFontSelect } from './pills/PillFontSelect.tsx';
export { applyPillPreset, matchPillPreset, PILL_COLOR_PRESETS, type ThemeKeys } from './pills/presets.ts';
export { TtsPill } from './pills/TtsPill.tsx';
export { ChatRows } from './rows/ChatRows.tsx';
