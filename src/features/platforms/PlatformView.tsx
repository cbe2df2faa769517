import type { ComponentType } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { PlatformIcon } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { PlatformSwitch } from './PlatformList.tsx';
import type { Panel, SetupProps } from './panel.ts';
import { PANEL_PLATFORMS, standingOf, statusWords } from './rows.ts';
import { ConnectionLine } from './setup/Connection.tsx';
import { FacebookSetup } from './setup/FacebookSetup.tsx';
import { InstagramSetup } from './setup/InstagramSetup.tsx';
import { KickSetup } from './setup/KickSetup.tsx';
import { KofiSetup } from './setup/KofiSetup.tsx';
import { RumbleSetup } from './setup/RumbleSetup.tsx';
import { TiktokSetup } from './setup/TiktokSetup.tsx';
import { TwitchSetup } from './setup/TwitchSetup.tsx';
import { YoutubeSetup } from './setup/YoutubeSetup.tsx';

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
  platform: PlatformId;
}

export function PlatformView({ panel, platform }: PlatformViewProps) {
  const Setup = SETUPS[platform];
  const standing = standingOf(platform, panel.facts);
  const { isSetUp, isOn, trouble } = standing;
  const words = t(statusWords(platform, standing));
  return (
    <>
      <div className="platforms-title">
        <PlatformIcon platform={platform} size={36} isNamed />
        <span>
          <h3>{t(PANEL_PLATFORMS[platform])}</h3>
          {words && (
            <span className="platforms-words" data-warning={trouble !== null || undefined}>
              {words}
            </span>
          )}
        </span>
      </div>
      <section className="ui-card sd-stack platforms-setup">
        <header>
          <h4 className="ui-section-title">{platform === 'kofi' ? t('Tips') : t('Chat and alerts')}</h4>
          {isSetUp && <PlatformSwitch panel={panel} platform={platform} />}
        </header>
        {isSetUp && isOn && (!trouble || trouble === 'broken') && !OWN_STATE.includes(platform) && (
          <ConnectionLine panel={panel} platform={platform} />
        )}
        <Setup panel={panel} />
      </section>
    </>
  );
}
