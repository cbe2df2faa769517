import { ChevronDown } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { looksLikeWebhookUrl } from '#shared/discordLink.ts';
import { msg, verbatim } from '#shared/msg.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { useLive, useSetting } from '../../../live/index.tsx';
import { withoutOldTrouble } from '../../../live/obsLink.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiRead } from '../../../services/api.ts';
import type { Obs } from '../useObs.ts';
import { DiscordCard } from './DiscordCard.tsx';
import { HueCard, useHue } from './HueCard.tsx';
import { ObsCard } from './ObsCard.tsx';
import { SpeakerBotCard } from './SpeakerBotCard.tsx';
import { TwitchCard } from './TwitchCard.tsx';
import { useVrchat, VrchatCard } from './VrchatCard.tsx';

interface Service {
  key: string;
  label: string;
  isReady: boolean;
  detail?: string;
  card: ReactNode;
}

/** A saved link comes back hidden; it was one when it was saved. */
const isSetUp = ({ url }: { url: string }) => url === SECRET_MASK || looksLikeWebhookUrl(url);

/** Whether each service that actions use is ready, and how it is set up. */
export function ServicesPanel({ obs }: { obs: Obs }) {
  const [open, setOpen] = useState('');
  const isSignedIn = useLive('twitchAuth', ({ connected }) => connected);
  const { webhooks } = useSetting('actions').discord;
  const hue = useHue();
  const vrchat = useVrchat();
  const speakerBot = usePanel(
    async () => {
      const { connected, error } = await apiRead('GET /api/speakerbot/status');
      return { state: connected ? 'connected' : 'idle', error };
    },
    { speakerBotStatus: (_, { status }) => withoutOldTrouble(status) },
  );
  const setUp = webhooks.filter(isSetUp).length;

  const services: Service[] = [
    { key: 'obs', label: verbatim('OBS'), isReady: obs.isConnected, card: <ObsCard obs={obs} /> },
    {
      key: 'sb',
      label: verbatim('Speaker.bot'),
      isReady: speakerBot.value?.state === 'connected',
      card: <SpeakerBotCard link={speakerBot.value} />,
    },
    { key: 'twitch', label: verbatim('Twitch'), isReady: isSignedIn, card: <TwitchCard /> },
    {
      key: 'discord',
      label: verbatim('Discord'),
      isReady: setUp > 0,
      detail: tp(webhooks.length, '{n} of {count} webhook set up', '{n} of {count} webhooks set up', {
        n: setUp,
      }),
      card: <DiscordCard />,
    },
    {
      key: 'vrchat',
      label: verbatim('VRChat'),
      isReady: vrchat.status?.connected === true,
      card: <VrchatCard vrchat={vrchat} />,
    },
    {
      key: 'hue',
      label: msg('Hue lights'),
      isReady: hue.status?.paired === true,
      detail: hue.status?.paired ? t('paired') : t('not paired'),
      card: <HueCard hue={hue} />,
    },
  ];

  return (
    <section aria-label={t('Services')}>
      <div className="sd-line">
        <span className="ui-label">{t('Services')}</span>
        {services.map(({ key, label, isReady, detail }) => (
          <button
            key={key}
            type="button"
            className="sd-chip"
            aria-expanded={key === open}
            title={t('{label}: {detail}. Click for settings.', {
              label: t(label),
              detail: detail ?? (isReady ? t('connected') : t('not connected')),
            })}
            onClick={() => setOpen(key === open ? '' : key)}
          >
            <span className="sd-dot" data-tone={isReady ? 'success' : 'neutral'} />
            {t(label)}
            <ChevronDown className="sd-chevron" size={13} aria-hidden="true" />
          </button>
        ))}
      </div>
      {services.map(({ key, card }) => (
        <Collapse key={key} show={key === open} gap={12}>
          <div className="ui-card sd-stack service-card">{card}</div>
        </Collapse>
      ))}
    </section>
  );
}
