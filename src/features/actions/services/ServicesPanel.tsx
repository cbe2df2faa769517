/*
 * Renders a row of chips, one per service, with a collapsible card for each below it. It keeps no
 * state of its own: `ready` from useServices colours the dots, `open` names the one unfolded card,
 * and a click writes back through `setOpen`. Because `open` holds a single key, unfolding one card
 * folds the one before it.
 */
import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { msg, verbatim } from '#shared/msg.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { DiscordCard } from './DiscordCard.tsx';
import { HueCard } from './HueCard.tsx';
import { ObsCard } from './ObsCard.tsx';
import { SpeakerBotCard } from './SpeakerBotCard.tsx';
import { TwitchCard } from './TwitchCard.tsx';
import type { ServiceKey, Services } from './useServices.ts';
import { VrchatCard } from './VrchatCard.tsx';

interface Service {
  key: ServiceKey;
  label: string;
  /**
   * Replaces the plain "connected" or "not connected" in the chip's tooltip. With three webhooks
   * of which two are filled in, Discord's reads "2 of 3 webhooks set up".
   */
  detail?: string;
  card: ReactNode;
}

/** Whether each service that actions use is ready, and how it is set up. */
export function ServicesPanel({ services: state }: { services: Services }) {
  const { open, setOpen, panel, ready, obs, webhooks, hue, vrchat, speakerBot } = state;

  // The order here is the order of both the chips and the cards. Each `key` also looks up `ready`
  // and is compared with `open`, so the two lists can't drift apart.
  const services: Service[] = [
    { key: 'obs', label: verbatim('OBS'), card: <ObsCard obs={obs} /> },
    {
      key: 'sb',
      label: verbatim('Speaker.bot'),
      card: <SpeakerBotCard link={speakerBot} />,
    },
    { key: 'twitch', label: verbatim('Twitch'), card: <TwitchCard /> },
    {
      key: 'discord',
      label: verbatim('Discord'),
      detail: tp(webhooks.count, '{n} of {count} webhook set up', '{n} of {count} webhooks set up', {
        n: webhooks.setUp,
      }),
      card: <DiscordCard />,
    },
    {
      key: 'vrchat',
      label: verbatim('VRChat'),
      card: <VrchatCard vrchat={vrchat} />,
    },
    {
      key: 'hue',
      label: msg('Hue lights'),
      detail: hue.status?.paired ? t('paired') : t('not paired'),
      card: <HueCard hue={hue} />,
    },
  ];

  // The ref on the section is what `show` in useServices scrolls to. A click on the open chip sets
  // '', which matches no key and so folds the last card. A service still missing from `ready` gets
  // the neutral dot, the same as one that isn't ready.
  return (
    <section ref={panel} aria-label={t('Services')}>
      <div className="sd-line">
        <span className="ui-label">{t('Services')}</span>
        {services.map(({ key, label, detail }) => (
          <button
            key={key}
            type="button"
            className="sd-chip"
            aria-expanded={key === open}
            title={t('{label}: {detail}. Click for settings.', {
              label: t(label),
              detail: detail ?? (ready[key] ? t('connected') : t('not connected')),
            })}
            onClick={() => setOpen(key === open ? '' : key)}
          >
            <span className="sd-dot" data-tone={ready[key] ? 'success' : 'neutral'} />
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
