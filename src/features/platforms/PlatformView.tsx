/*
 * Shows one platform in full: its name and state, its chat and alerts, and where its stream goes.
 * The platform arrives as a plain string, and isChatPlatform decides whether it has a chat side;
 * only then are the panel's facts and a set-up form used. Tip services get no stream part. The
 * state line is built with statusWords, as in the list, so both show the same words.
 */
import type { ComponentType } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { isTipService } from '#shared/platforms/list.ts';
import { relayPlatformLabel } from '#shared/relay/presets.ts';
import { PlatformIcon } from '../../components/controls/index.ts';
import { PlatformMark } from '../../components/widgets/index.ts';
import { t } from '../../i18n/index.ts';
import { PlatformStream, type RelayState, sentOn } from '../relay/index.ts';
import { PlatformSwitch } from './PlatformList.tsx';
import type { Panel, SetupProps } from './panel.ts';
import { ConnectionLine } from './setup/Connection.tsx';
import { FacebookSetup } from './setup/FacebookSetup.tsx';
import { InstagramSetup } from './setup/InstagramSetup.tsx';
import { KickSetup } from './setup/KickSetup.tsx';
import { KofiSetup } from './setup/KofiSetup.tsx';
import { RumbleSetup } from './setup/RumbleSetup.tsx';
import { TiktokSetup } from './setup/TiktokSetup.tsx';
import { TwitchSetup } from './setup/TwitchSetup.tsx';
import { YoutubeSetup } from './setup/YoutubeSetup.tsx';
import { PANEL_PLATFORMS, standingOf, statusWords } from './standing.ts';

/**
 * The Record type makes a missing form a type error when a PlatformId is added.
 */
const SETUPS: Record<PlatformId, ComponentType<SetupProps>> = {
  twitch: TwitchSetup,
  youtube: YoutubeSetup,
  tiktok: TiktokSetup,
  kick: KickSetup,
  instagram: InstagramSetup,
  facebook: FacebookSetup,
  rumble: RumbleSetup,
  kofi: KofiSetup,
};

/** These say themselves what they are doing. */
const OWN_STATE: readonly PlatformId[] = ['facebook', 'rumble', 'kofi'];

interface PlatformViewProps {
  panel: Panel;
  relay: RelayState;
  /** One that the app has chat with, or a place to stream to alone. */
  platform: string;
  /**
   * Called with this view's platform, so PlatformStream needn't pass it on.
   */
  onAdd: (platform: string) => void;
  onOpenStream: () => void;
}

/**
 * Narrows the type, so that PANEL_PLATFORMS and SETUPS can be indexed afterwards. hasOwn keeps
 * inherited names such as toString from passing as platforms.
 */
export const isChatPlatform = (platform: string): platform is PlatformId =>
  Object.hasOwn(PANEL_PLATFORMS, platform);

/** Its chat, alerts and tips. */
function ChatSection({ panel, platform }: { panel: Panel; platform: PlatformId }) {
  // The capital letter matters: JSX would take a lower-case name for an HTML element.
  const Setup = SETUPS[platform];
  // The connection line needs a platform that is set up and on, and either no trouble or the
  // trouble 'broken'. Other kinds of trouble leave it out, as do the platforms in OWN_STATE. The
  // form below is there in any case, since it is also the way to set the platform up.
  const { isSetUp, isOn, trouble } = standingOf(platform, panel.facts);
  return (
    <section className="ui-card sd-stack platforms-setup">
      <header>
        <h4 className="ui-section-title">{isTipService(platform) ? t('Tips') : t('Chat and alerts')}</h4>
        {isSetUp && <PlatformSwitch panel={panel} platform={platform} />}
      </header>
      {isSetUp && isOn && (!trouble || trouble === 'broken') && !OWN_STATE.includes(platform) && (
        <ConnectionLine panel={panel} platform={platform} />
      )}
      <Setup panel={panel} />
    </section>
  );
}

export function PlatformView({ panel, relay, platform, onAdd, onOpenStream }: PlatformViewProps) {
  // Null marks a place to stream to alone. The label, the icon, the state and the chat section all
  // follow from it.
  const chat = isChatPlatform(platform) ? platform : null;
  const label = t(chat ? PANEL_PLATFORMS[chat] : relayPlatformLabel(platform));
  // Empty when nothing is sent there, or before the relay's status is known to hold a destination
  // for it.
  const sent = sentOn(relay.status, platform);
  // For a place without chat both first arguments are null, the same call that the list makes for
  // its stream rows. The words still need t, as they come untranslated.
  const { words, isTrouble } = statusWords(chat, chat && standingOf(chat, panel.facts), sent);
  return (
    <>
      <div className="platforms-title">
        {chat ? (
          <PlatformIcon platform={chat} size={36} isNamed />
        ) : (
          <PlatformMark platform={platform} label={label} size={36} />
        )}
        <span>
          <h3>{label}</h3>
          {words.length > 0 && (
            <span className="platforms-words" data-warning={isTrouble || undefined}>
              {words.map(word => t(word)).join(' · ')}
            </span>
          )}
        </span>
      </div>
      {chat && <ChatSection panel={panel} platform={chat} />}
      {!isTipService(platform) && (
        <PlatformStream
          relay={relay}
          platform={platform}
          label={label}
          onAdd={() => onAdd(platform)}
          onOpenStream={onOpenStream}
        />
      )}
    </>
  );
}
