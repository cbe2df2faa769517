/*
 * Gathers the state of the services that actions depend on, from settings, live data and requests,
 * into one object for the panel. `ready` boils each service down to a yes, a no or not known yet,
 * while the fuller objects go to the cards. `show` lets other parts of the page open a card
 * through ServicesContext.
 */
import { createContext, useRef, useState } from 'react';
import { looksLikeWebhookUrl } from '#shared/discordLink.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import { useLive, useSetting } from '../../../live/index.tsx';
import { withoutOldTrouble } from '../../../live/obsLink.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiRead } from '../../../services/api.ts';
import type { Obs } from '../useObs.ts';
import { useHue } from './HueCard.tsx';
import { useVrchat } from './VrchatCard.tsx';

export type ServiceKey = 'obs' | 'sb' | 'twitch' | 'discord' | 'vrchat' | 'hue';

/** A saved link comes back hidden; it was one when it was saved. */
const isSetUp = ({ url }: { url: string }) => url === SECRET_MASK || looksLikeWebhookUrl(url);

/** The services that actions use, and whose card is open. */
export function useServices(obs: Obs) {
  // The empty string means that no card is open.
  const [open, setOpen] = useState<ServiceKey | ''>('');
  const panel = useRef<HTMLElement>(null);
  const isSignedIn = useLive('twitchAuth', ({ connected }) => connected);
  const { webhooks } = useSetting('actions').discord;
  const hue = useHue();
  const vrchat = useVrchat();
  // The value arrives in two ways, by request and through the `speakerBotStatus` event. Both must
  // give the same shape, since `ready` and the card read `state` and `error` from either.
  const speakerBot = usePanel(
    async () => {
      const { connected, error } = await apiRead('GET /api/speakerbot/status');
      return { state: connected ? 'connected' : 'idle', error };
    },
    { speakerBotStatus: (_, { status }) => withoutOldTrouble(status) },
  );
  /** Missing while nobody knows yet. */
  const ready: Partial<Record<ServiceKey, boolean>> = {
    obs: obs.isConnected,
    sb: speakerBot.value ? speakerBot.value.state === 'connected' : undefined,
    twitch: isSignedIn,
    discord: webhooks.some(isSetUp),
    vrchat: vrchat.status?.connected,
    hue: hue.status?.paired,
  };
  // One webhook that is set up makes Discord ready. With 1 of 3 filled in, the dot is already
  // green while the count still says 1 of 3.
  return {
    open,
    setOpen,
    panel,
    ready,
    obs,
    hue,
    vrchat,
    speakerBot: speakerBot.value,
    webhooks: { count: webhooks.length, setUp: webhooks.filter(isSetUp).length },
    /** From a step further down the page. */
    show(key: ServiceKey) {
      setOpen(key);
      // 'nearest' scrolls no further than needed, and not at all when the panel is already in
      // view.
      panel.current?.scrollIntoView({ block: 'nearest' });
    },
  };
}
export type Services = ReturnType<typeof useServices>;

/**
 * Without a provider, no service counts as known and `show` does nothing.
 */
export const ServicesContext = createContext<Pick<Services, 'ready' | 'show'>>({ ready: {}, show() {} });
