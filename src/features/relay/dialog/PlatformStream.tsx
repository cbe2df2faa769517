/*
 * Shows one platform's part of the relay: its stream keys, the way to add one, and the YouTube
 * extras. What appears hangs first on relay.stands: "ready" gives the destinations, anything else
 * a hint and a button that leads to the cause. The limit helpers read the same relay state, and
 * StreamView uses isFull too, so both places close adding at the same count.
 */
import '../relay.css';
import { Plus } from 'lucide-react';
import { t } from '../../../i18n/index.ts';
import { DestinationList } from '../destinations/DestinationList.tsx';
import { PresetsLine } from '../PresetsLine.tsx';
import type { RelayState } from '../state/useRelay.ts';
import { YoutubeAutoLiveCard } from '../youtube/YoutubeAutoLiveCard.tsx';
import { YoutubeGoLiveNotice } from '../youtube/YoutubeGoLiveNotice.tsx';

/**
 * Stands in only until a status brings its own maxDestinations.
 */
const MOST = 20;
export const mostDestinations = ({ status }: RelayState) => status?.maxDestinations ?? MOST;
/**
 * Counts the destinations of all platforms together, not just of the one on view. Without a status
 * the count is 0 against 20, so the relay doesn't pass for full.
 */
export const isFull = (relay: RelayState) =>
  (relay.status?.destinations.length ?? 0) >= mostDestinations(relay);

interface PlatformStreamProps {
  relay: RelayState;
  platform: string;
  label: string;
  /** Opens the add dialog on this platform. */
  onAdd: () => void;
  /** Opens what stands in the way of the cloud. */
  onOpenStream: () => void;
}

function Blocked({ relay, onOpenStream }: Pick<PlatformStreamProps, 'relay' | 'onOpenStream'>) {
  // Every other state that isn't ready shares the waiting text.
  const isSignedOut = relay.stands === 'signedOut';
  return (
    <>
      <p className="sd-hint">
        {isSignedOut
          ? t('Sign in to Sendaro Cloud to send your stream here.')
          : t('Waiting for Sendaro Cloud.')}
      </p>
      <button type="button" className="ui-btn-secondary ui-btn-sm" data-to="stream" onClick={onOpenStream}>
        {isSignedOut ? t('Sign in') : t('See why')}
      </button>
    </>
  );
}

function Destinations({ relay, platform, label, onAdd }: Omit<PlatformStreamProps, 'onOpenStream'>) {
  const { presets, status } = relay;
  const own = status?.destinations.filter(one => one.platform === platform) ?? [];
  // Decides whether a key can be added at all. Destinations that exist are listed even without a
  // preset, but then no add button comes with them.
  const hasPreset = presets.some(({ id }) => id === platform);
  // Gives false without a preset, which React renders as nothing, so callers needn't check. A full
  // relay keeps the button visible but disabled, and the hint further down says why.
  const add = (text: string, look: string) =>
    hasPreset && (
      <button type="button" className={look} disabled={isFull(relay)} onClick={onAdd}>
        <Plus size={14} aria-hidden="true" />
        {text}
      </button>
    );
  // Three cases in order: keys exist, none exist but the platform can be added, or it can't be.
  // The last one speaks only once presets has entries; with an empty list it would call every
  // platform unsupported.
  return (
    <>
      {own.length > 0 ? (
        <>
          <DestinationList relay={relay} destinations={own} />
          {add(t('Add another {platform} stream key', { platform: label }), 'ui-btn-ghost ui-btn-sm')}
        </>
      ) : hasPreset ? (
        <>
          <p className="sd-hint">
            {t("Add {platform}'s stream key and Sendaro sends your stream there whenever you go live.", {
              platform: label,
            })}
          </p>
          {add(t('Add stream key'), 'ui-btn')}
        </>
      ) : (
        presets.length > 0 && (
          <p className="sd-hint">
            {t("Sendaro can't send your stream to {platform} yet. Its chat and alerts still work here.", {
              platform: label,
            })}
          </p>
        )
      )}
      {hasPreset && isFull(relay) && (
        <p className="sd-hint">
          {t('{count} platforms is the most the relay takes.', { count: mostDestinations(relay) })}
        </p>
      )}
      <PresetsLine relay={relay} />
    </>
  );
}

/** Where the stream goes on one platform. */
export function PlatformStream({ relay, platform, label, onAdd, onOpenStream }: PlatformStreamProps) {
  const isReady = relay.stands === 'ready';
  const isYoutube = platform === 'youtube' && isReady;
  // Undefined while there is no status, which hides the auto-live card just as false does. The
  // go-live notice doesn't depend on this and shows for YouTube even before a key is added.
  const sendsThere = relay.status?.destinations.some(one => one.platform === platform);
  return (
    <>
      <section className="ui-card sd-stack">
        <h4 className="ui-section-title">{t('Stream')}</h4>
        {isReady ? (
          <Destinations relay={relay} platform={platform} label={label} onAdd={onAdd} />
        ) : (
          <Blocked relay={relay} onOpenStream={onOpenStream} />
        )}
        {isYoutube && <YoutubeGoLiveNotice relay={relay} />}
      </section>
      {isYoutube && sendsThere && (
        <YoutubeAutoLiveCard
          relay={relay}
          connect={<p className="sd-hint">{t('Sign in to YouTube above first.')}</p>}
        />
      )}
    </>
  );
}
