/*
 * Draws a row of platform buttons that ends with one for everything else. The well-known ids come
 * first, then the platforms of the destinations, and an id without a preset drops out. The
 * destinations of a platform decide its badge, its tooltip and whether it looks switched off. A
 * click only reports the id through onPick; adding the account is left to the parent.
 */
import './pieces.css';
import { Check, Plus } from 'lucide-react';
import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import type { PublicPreset } from '#shared/relay/presets.ts';
import { PlatformMark } from '../../../../components/widgets/index.ts';
import { comma, t } from '../../../../i18n/index.ts';

/** Those that most viewers know. */
const FRONT = ['twitch', 'youtube', 'tiktok', 'kick', 'facebook', 'instagram'];

/**
 * Narrowed to the fields that the row reads, so that a caller needn't hold a full status.
 */
type Place = Pick<RelayDestinationStatus, 'platform' | 'name' | 'label' | 'enabled' | 'state'>;

interface PlatformAppRowProps {
  presets: readonly PublicPreset[];
  destinations: readonly Place[];
  disabled?: boolean;
  /** Called with "" for the whole list. */
  onPick: (platform: string) => void;
}

/** Where viewers watch, as the apps on their phones. */
export function PlatformAppRow({ presets, destinations, disabled, onPick }: PlatformAppRowProps) {
  // Each id needs a preset, so without them only the button for more would be left. Nothing is
  // drawn instead.
  if (presets.length === 0) return null;
  const places = destinations.filter(({ state }) => state !== 'retired');
  // A Set keeps the order of first insertion: a destination on kick leaves kick in fourth place,
  // and one on a platform outside FRONT comes seventh.
  const ids = [...new Set([...FRONT, ...places.map(({ platform }) => platform)])];
  return (
    <ul className="guide-apps">
      {ids.flatMap(id => {
        const preset = presets.find(one => one.id === id);
        if (!preset) return [];
        // The accounts on this platform. One gives a check mark, two or more give their count. The
        // switched-off look needs the length check as well, because every() is true for an empty
        // list.
        const own = places.filter(({ platform }) => platform === id);
        const label = t(preset.label);
        const names = own.map(({ name, label: named }) => name || t(named) || label).join(comma());
        return (
          <li key={id}>
            <button
              type="button"
              disabled={disabled}
              data-off={(own.length > 0 && own.every(({ enabled }) => !enabled)) || undefined}
              title={
                own.length > 0
                  ? t('Added: {names}. Click to add another {label} account.', { names, label })
                  : t('Add {label}', { label })
              }
              onClick={() => onPick(id)}
            >
              <PlatformMark platform={id} label={label} size={56} />
              {own.length > 0 && (
                <span className="guide-app-badge">
                  {own.length > 1 ? own.length : <Check size={12} role="img" aria-label={t('Added')} />}
                </span>
              )}
              {label}
            </button>
          </li>
        );
      })}
      <li>
        <button
          type="button"
          disabled={disabled}
          title={t('Every other platform, or your own stream server')}
          onClick={() => onPick('')}
        >
          <span className="sd-mark guide-app-more">
            <Plus size={22} aria-hidden="true" />
          </span>
          {t('More')}
        </button>
      </li>
    </ul>
  );
}
