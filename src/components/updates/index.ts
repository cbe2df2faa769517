export { NotesLink } from './NotesLink.tsx';
export { UpdateCard, UpdateRailButton } from './UpdateCard.tsx';
export { useUpdateCheck, useUpdates, useUpdatesFeed } from './useUpdates.ts';
export { useNewsBadges, useNewsState, WhatsNew } from './WhatsNew.tsx';
export { isWhatsNewFresh, markWhatsNewSeen, whatsNewForPage } from './whatsNew.ts';
