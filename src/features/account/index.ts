export { CloudSignInCard } from './CloudSignInCard.tsx';
export {
  askCloudLink,
  didCloudSend,
  noteCloudSends,
  readCloudLink,
  signOutOfCloud,
  useCloudLink,
} from './cloudLink.ts';
export { clearTeamCookie } from './team/helpedTeam.ts';
export { readTeamCookie } from './team/teamCookie.ts';
