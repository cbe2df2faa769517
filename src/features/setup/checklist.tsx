import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { platformIds } from '#shared/platforms/list.ts';
import { type OnboardingChecklist, useOnboardingChecklist } from '../../components/onboarding/index.ts';
import { useLive, usePage } from '../../live/index.tsx';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { apiRequest } from '../../services/api.ts';
import { standingOf, usePlatformFacts } from '../platforms/index.ts';
import { usableOf } from './platforms.ts';

const CHATS = platformIds({ kind: 'streaming' });

const ChecklistContext = createContext<OnboardingChecklist | null>(null);

/** The way of a new streamer to chat on stream, as the whole window sees it. */
export function useSetupChecklist(): OnboardingChecklist {
  const checklist = useContext(ChecklistContext);
  if (!checklist) throw new Error(verbatim('This component is drawn outside of the setup checklist.'));
  return checklist;
}

const loadOverlays = () =>
  apiRequest('GET /api/preflight/overlays').then(
    ({ clients }) => clients,
    () => null,
  );

/** By the same rule as the steps themselves. */
function usePlatformsReady() {
  const facts = usePlatformFacts();
  const ready = CHATS.filter(key => standingOf(key, facts).isSetUp).map(key => ({
    key,
    ready: true,
    rejected: facts.statuses[key]?.reason === 'not_found',
  }));
  return { platformReady: ready.length > 0, onlyTypoed: ready.length > 0 && usableOf(ready).length === 0 };
}

/** Whether a viewer has written. From then on it listens no more: each line would cost the window a display frame. */
function useHasChat() {
  const { chat } = usePage().live;
  const [hasChat, setHasChat] = useState(false);
  useEffect(() => {
    if (hasChat) return;
    const look = () => setHasChat(chat.shown().some(({ simulated }) => !simulated));
    look();
    return chat.subscribe(look);
  }, [chat, hasChat]);
  return hasChat;
}

/** One checklist for all that show it: two wouldn't hear of each other's changes. */
export function SetupChecklist({ children }: { children: ReactNode }) {
  const checklist = useOnboardingChecklist({
    ...usePlatformsReady(),
    loaded: useLive('loaded'),
    settings: useLive('settings'),
    hasChat: useHasChat(),
    spotifyConnected: useLive('spotifyAuth', ({ connected }) => connected),
    appName: useStreamAppWords().name,
    loadOverlays,
  });
  return <ChecklistContext value={checklist}>{children}</ChecklistContext>;
}
