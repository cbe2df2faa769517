export { NotesLink } from './NotesLink.tsx';
export { UpdateCard, UpdateRailButton } from './UpdateCard.tsx';
export { useUpdateCheck, useUpdates, useUpdatesFeed } from './useUpdates.ts';
export { useNewsBadges, WhatsNew } from './WhatsNew.tsx';
export { isWhatsNewFresh } from './whatsNew.ts';
