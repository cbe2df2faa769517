import { useState } from 'react';
import { shownKind } from '#shared/shownKind.ts';
import { useFrame, usePage } from '../../live/index.tsx';
import { useYoutubeChat } from '../relay/index.ts';
import { useAccountConnections } from './account/useAccountConnections.ts';
import { useFacebookStatus, useRumbleStatus } from './readers.ts';
import type { Facts } from './standing.ts';
import { useSignInFacts } from './usePlatformFacts.ts';
import { useTroubles } from './useTroubles.ts';

/** All that the dialog shows and its button knows. It outlives the dialog, which draws at once when it opens again. */
export function usePlatformsPanel(open: boolean, close: () => void) {
  const expectYoutube = useYoutubeChat();
  const account = useAccountConnections(open, expectYoutube);
  const facebook = useFacebookStatus(open);
  const rumble = useRumbleStatus(open);
  const { live } = usePage();
  useFrame('chat', ({ message }) => {
    if (shownKind(message) === 'kofi_tip' && !message.simulated)
      live.kofi.change(kofi => ({ ...kofi, reached: true }));
  });
  const facts: Facts = {
    ...useSignInFacts(),
    troubles: useTroubles(),
    isAccountSignedIn: account.view?.signedIn ?? null,
    facebook: facebook.value,
    rumble: rumble.value,
  };
  /** What the streamer has typed and not saved yet. */
  const [kofiToken, setKofiToken] = useState('');
  return {
    ...facts,
    facts,
    account,
    expectYoutube,
    askFacebook: facebook.ask,
    rumbleAnswer: rumble,
    kofiToken,
    setKofiToken,
    /** For what leads elsewhere. */
    close,
  };
}
export type Panel = ReturnType<typeof usePlatformsPanel>;

/** What a platform's own part of the dialog gets. */
export interface SetupProps {
  panel: Panel;
}
