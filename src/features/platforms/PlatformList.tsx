import { ChevronRight, Plus } from 'lucide-react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { PlatformIcon, Switch } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { AccountFooter, MoveToAccountBanner } from './account/sections.tsx';
import type { Panel } from './panel.ts';
import { PANEL_KEYS, PANEL_PLATFORMS, standingOf, statusWords } from './rows.ts';
import { useSwitch } from './useSwitch.ts';

interface RowProps {
  panel: Panel;
  platform: PlatformId;
  onOpen: () => void;
}

/** Turns chat and alerts on and off. */
export function PlatformSwitch({ panel, platform }: Omit<RowProps, 'onOpen'>) {
  const flip = useSwitch(panel);
  const { isOn } = standingOf(platform, panel.facts);
  const label = { platform: t(PANEL_PLATFORMS[platform]) };
  return (
    <Switch
      checked={isOn}
      ariaLabel={t('{platform} connection', label)}
      title={
        isOn
          ? t('Turn off {platform} chat and alerts', label)
          : t('Turn on {platform} chat and alerts', label)
      }
      onChange={on => flip(platform, on)}
    />
  );
}

function Row({ panel, platform, onOpen }: RowProps) {
  const label = t(PANEL_PLATFORMS[platform]);
  const standing = standingOf(platform, panel.facts);
  const words = t(statusWords(platform, standing));
  return (
    <li className="platforms-row">
      <button
        type="button"
        className="platforms-open"
        data-to={platform}
        title={t('Open {platform}', { platform: label })}
        aria-label={words ? `${label}, ${words}` : label}
        onClick={onOpen}
      >
        <PlatformIcon platform={platform} size={28} isNamed />
        <span>
          <b>{label}</b>
          {words && (
            <span className="platforms-words" data-warning={standing.trouble !== null || undefined}>
              {words}
            </span>
          )}
        </span>
      </button>
      {standing.isSetUp ? (
        <PlatformSwitch panel={panel} platform={platform} />
      ) : (
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          aria-label={t('Set up {platform}', { platform: label })}
          onClick={onOpen}
        >
          {t('Set up')}
        </button>
      )}
    </li>
  );
}

interface PlatformListProps {
  panel: Panel;
  onOpen: (platform: PlatformId) => void;
  onMore: () => void;
}

export function PlatformList({ panel, onOpen, onMore }: PlatformListProps) {
  const isSetUp = (platform: PlatformId) => standingOf(platform, panel.facts).isSetUp;
  const mine = PANEL_KEYS.filter(isSetUp);
  const others = PANEL_KEYS.filter(platform => !isSetUp(platform));
  const group = (title: string, platforms: readonly PlatformId[]) =>
    platforms.length > 0 && (
      <section>
        <h3>{title}</h3>
        <ul className="platforms-rows">
          {platforms.map(platform => (
            <Row key={platform} panel={panel} platform={platform} onOpen={() => onOpen(platform)} />
          ))}
        </ul>
      </section>
    );
  return (
    <>
      <MoveToAccountBanner account={panel.account} />
      {group(t('Your platforms'), mine)}
      {group(mine.length > 0 ? t('Not set up yet') : t('Pick the platforms you stream on'), others)}
      <button type="button" className="platforms-more" onClick={onMore}>
        <span className="platforms-plus">
          <Plus size={16} aria-hidden="true" />
        </span>
        <span>
          <b>{t('More platforms')}</b>
          <span className="platforms-words">{t('Tips from Streamlabs, StreamElements and others')}</span>
        </span>
        <ChevronRight size={16} aria-hidden="true" />
      </button>
      <AccountFooter account={panel.account} />
    </>
  );
}
