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
export { ChatMessageView } from './message/ChatMessageView.tsx';
export { PlatformLogoStack } from './message/platforms.tsx';
export { appearAnimation, easingCurve } from './motion.ts';
