export { CloudAccountCheck, CloudSignInCard } from './CloudSignInCard.tsx';
export { askCloudLink, useCloudLink } from './cloudLink.ts';
