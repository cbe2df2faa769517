/** The chat as viewers see it, for pages that show a picture of it. With every style it is heavy: load it on demand. */
export { ChatStylePreviewTile } from './chatStyles/ChatStylePreviewTile.tsx';
export { chatStyleOf } from './chatStyles/styles.ts';
export { ChatMessageView } from './message/ChatMessageView.tsx';
export { CHAT_ADDRESS } from './sources/links.ts';
