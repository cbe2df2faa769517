/*
 * Lists the platforms in two groups, those in use and those still to set up, each row with its
 * state and a switch or a set-up button. Chat platforms get their state from standingOf and the
 * panel's facts, places to stream to from the relay's destinations, and statusWords joins both.
 * Rows only report which view to open; the parent decides what to show. The two switches are
 * separate: PlatformSwitch is for chat and alerts, StreamSwitch for the video.
 */
import { ChevronRight, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { relayPlatformLabel } from '#shared/relay/presets.ts';
import { PlatformIcon, Switch } from '../../components/controls/index.ts';
import { PlatformMark } from '../../components/widgets/index.ts';
import { t } from '../../i18n/index.ts';
import { type RelayState, StreamStrip, sentOn } from '../relay/index.ts';
import { AccountFooter, MoveToAccountBanner } from './account/sections.tsx';
import type { View } from './PlatformsPanel.tsx';
import type { Panel } from './panel.ts';
import { PANEL_KEYS, PANEL_PLATFORMS, standingOf, statusWords, streamOnly } from './standing.ts';
import { useSwitch } from './useSwitch.ts';

/** Turns chat and alerts on and off. */
export function PlatformSwitch({ panel, platform }: { panel: Panel; platform: PlatformId }) {
  // The change goes through useSwitch; isOn is read from the panel's facts, so the switch shows
  // what the panel knows and not what was clicked.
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

/** Sends the stream to all accounts of one platform, or to none. */
function StreamSwitch({ relay, sent, label }: StreamSwitchProps) {
  // Only accounts that differ are toggled. With one of two accounts on, the switch shows on, so
  // the next click turns off that one and leaves the other alone.
  async function flip(enabled: boolean) {
    // One after the other: each answer brings the whole state.
    for (const { id } of sent.filter(one => one.enabled !== enabled)) {
      // Stops at the first that fails. Those already toggled stay so, and the switch then shows
      // whatever the relay reports.
      if (!(await relay.toggleDestination(id, enabled))) return;
    }
  }
  return (
    <Switch
      checked={sent.some(({ enabled }) => enabled)}
      disabled={relay.stands !== 'ready' || relay.isBusy}
      ariaLabel={t('Stream to {platform}', { platform: label })}
      title={t('Send your stream to {platform}', { platform: label })}
      onChange={flip}
    />
  );
}
interface StreamSwitchProps {
  relay: RelayState;
  /**
   * All destinations of one platform, whether enabled or not.
   */
  sent: readonly RelayDestinationStatus[];
  label: string;
}

interface RowProps {
  /**
   * The platform, also put on the button as data-to.
   */
  id: string;
  icon: ReactNode;
  label: string;
  status: ReturnType<typeof statusWords>;
  onOpen: () => void;
  /** At the end of the line. */
  children: ReactNode;
}

/**
 * The switch or button in children sits beside the opening button and not inside it, since buttons
 * can't be nested and a click on the switch must not open the platform.
 */
function Row({ id, icon, label, status, onOpen, children }: RowProps) {
  // statusWords gives untranslated words; they are translated here, and an empty list leaves out
  // the line and shortens the label for screen readers.
  const words = status.words.map(word => t(word)).join(' · ');
  return (
    <li className="platforms-row">
      <button
        type="button"
        className="platforms-open"
        data-to={id}
        title={t('Open {platform}', { platform: label })}
        aria-label={words ? `${label}, ${words}` : label}
        onClick={onOpen}
      >
        {icon}
        <span>
          <b>{label}</b>
          {words && (
            <span className="platforms-words" data-warning={status.isTrouble || undefined}>
              {words}
            </span>
          )}
        </span>
      </button>
      {children}
    </li>
  );
}

interface PlatformListProps {
  panel: Panel;
  relay: RelayState;
  /**
   * Gets a platform, or 'stream' from the strip above the lists.
   */
  onOpen: (view: View) => void;
  onMore: () => void;
}

export function PlatformList({ panel, relay, onOpen, onMore }: PlatformListProps) {
  // Before the first status there are no destinations, so the groups rest on the panel's facts
  // alone.
  const destinations = relay.status?.destinations ?? [];
  const sentTo = (platform: string) => sentOn(relay.status, platform);
  // Either chat or a stream destination is enough. A platform that is only streamed to is
  // therefore listed as yours, but keeps its set-up button for chat.
  const isMine = (platform: PlatformId) =>
    standingOf(platform, panel.facts).isSetUp || sentTo(platform).length > 0;

  // Without a set-up, the row and its button lead to the same view; the switch comes only once
  // there is something to turn on.
  function chatRow(platform: PlatformId) {
    const label = t(PANEL_PLATFORMS[platform]);
    const standing = standingOf(platform, panel.facts);
    const onRow = () => onOpen(platform);
    return (
      <Row
        key={platform}
        id={platform}
        icon={<PlatformIcon platform={platform} size={28} isNamed />}
        label={label}
        status={statusWords(platform, standing, sentTo(platform))}
        onOpen={onRow}
      >
        {standing.isSetUp ? (
          <PlatformSwitch panel={panel} platform={platform} />
        ) : (
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            aria-label={t('Set up {platform}', { platform: label })}
            onClick={onRow}
          >
            {t('Set up')}
          </button>
        )}
      </Row>
    );
  }
  // One row stands for all accounts on that platform. The platform is also the key, so streamOnly
  // must not bring the same one twice.
  function streamRow({ platform }: RelayDestinationStatus) {
    const label = t(relayPlatformLabel(platform));
    const sent = sentTo(platform);
    return (
      <Row
        key={platform}
        id={platform}
        icon={<PlatformMark platform={platform} label={label} size={28} />}
        label={label}
        status={statusWords(null, null, sent)}
        onOpen={() => onOpen(platform)}
      >
        <StreamSwitch relay={relay} sent={sent} label={label} />
      </Row>
    );
  }
  // An empty group gives false, which React leaves out, heading included.
  const group = (title: string, rows: readonly ReactNode[]) =>
    rows.length > 0 && (
      <section>
        <h3>{title}</h3>
        <ul className="platforms-rows">{rows}</ul>
      </section>
    );

  // Chat platforms come first in the order of PANEL_KEYS, then the places that only take the
  // stream.
  const mine = [...PANEL_KEYS.filter(isMine).map(chatRow), ...streamOnly(destinations).map(streamRow)];
  // The exact opposite of the filter above, so each chat platform appears in one group and never
  // in both.
  const others = PANEL_KEYS.filter(platform => !isMine(platform)).map(chatRow);
  return (
    <>
      <MoveToAccountBanner account={panel.account} />
      <StreamStrip relay={relay} onOpen={() => onOpen('stream')} />
      {group(t('Your platforms'), mine)}
      {group(mine.length > 0 ? t('Not set up yet') : t('Pick the platforms you stream on'), others)}
      <button type="button" className="platforms-more" onClick={onMore}>
        <span className="platforms-plus">
          <Plus size={16} aria-hidden="true" />
        </span>
        <span>
          <b>{t('More platforms')}</b>
          <span className="platforms-words">{t('X, LinkedIn, Steam, Streamlabs tips and more')}</span>
        </span>
        <ChevronRight size={16} aria-hidden="true" />
      </button>
      <AccountFooter account={panel.account} />
    </>
  );
}
