import { createContext, type ReactNode, useContext } from 'react';
import { type OnboardingChecklist, useOnboardingChecklist } from '../../components/onboarding/index.ts';
import { useLive } from '../../live/index.tsx';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { apiRequest } from '../../services/api.ts';

const ChecklistContext = createContext<OnboardingChecklist | null>(null);

/** The way of a new streamer to chat on stream, as the whole window sees it. */
export function useSetupChecklist(): OnboardingChecklist {
  const checklist = useContext(ChecklistContext);
  if (!checklist) throw new Error('This component is drawn outside of the setup checklist.');
  return checklist;
}

const loadOverlays = () =>
  apiRequest('GET /api/preflight/overlays').then(
    ({ clients }) => clients,
    () => null,
  );

/** A platform that is ready, and whether all of them are names that nobody has. */
function usePlatformsReady() {
  const isSignedIn = [
    useLive('twitchAuth', ({ connected }) => connected),
    useLive('youtubeAuth', ({ connected }) => connected),
    useLive('instagramAuth', ({ connected }) => connected),
  ].includes(true);
  const names = [
    [useLive('connections', ({ tiktok }) => tiktok.username), useLive('statuses', all => all.tiktok?.reason)],
    [useLive('connections', ({ kick }) => kick.channel), useLive('statuses', all => all.kick?.reason)],
  ].filter(([name]) => name);
  return {
    platformReady: isSignedIn || names.length > 0,
    onlyTypoed: !isSignedIn && names.length > 0 && names.every(([, reason]) => reason === 'not_found'),
  };
}

/** One checklist for all that show it: two wouldn't hear of each other's changes. */
export function SetupChecklist({ children }: { children: ReactNode }) {
  const checklist = useOnboardingChecklist({
    ...usePlatformsReady(),
    loaded: useLive('loaded'),
    settings: useLive('settings'),
    hasChat: useLive('chat', rows => rows.some(({ simulated }) => !simulated)),
    spotifyConnected: useLive('spotifyAuth', ({ connected }) => connected),
    appName: useStreamAppWords().name,
    loadOverlays,
  });
  return <ChecklistContext value={checklist}>{children}</ChecklistContext>;
}
