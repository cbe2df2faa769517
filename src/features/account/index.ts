export { CloudSignInCard } from './CloudSignInCard.tsx';
export { askCloudLink, useCloudLink } from './cloudLink.ts';
export { readTeamCookie } from './team/teamCookie.ts';
