import './message.css';

/** What every chat row is made of, for chats with a look of their own. */
export { ChatAvatar } from './Avatar.tsx';
export { EmoteImage } from './emotes.tsx';
export { messagePlatforms, PlatformLogoStack } from './platforms.tsx';
export { TranslationMark, WithEmotes } from './TranslatedBody.tsx';
