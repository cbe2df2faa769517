import './profiles.css';
import { PLATFORM_IDS } from '#shared/platforms/ids.ts';
import { PlatformIcon } from '../../../components/controls/index.ts';
import { platformDescriptors } from '../../../theme/platforms.ts';

const WITH_EVENTS = { kind: 'streaming', feature: 'events', order: 'chat' } as const;

/** What the main overlay shows: also the platforms without a chip, such as Ko-fi for tips. */
export const allPlatforms = (): string[] => [...PLATFORM_IDS];

interface PlatformChipsProps {
  value: readonly string[];
  onChange: (platforms: string[]) => void;
}

/** The platforms whose chat a profile shows, as chips that are in or out. */
export const PlatformChips = ({ value, onChange }: PlatformChipsProps) => (
  <div className="platform-chips">
    {platformDescriptors(WITH_EVENTS).map(({ id, label, color }) => {
      const isShown = value.includes(id);
      return (
        <button
          key={id}
          type="button"
          aria-pressed={isShown}
          // TikTok's red is lighter than its brand colour here, which is hard to see on a dark ground.
          style={{ '--tint': id === 'tiktok' ? '#ff0050' : color }}
          onClick={() => onChange(isShown ? value.filter(one => one !== id) : [...value, id])}
        >
          <PlatformIcon platform={id} size={16} isNamed />
          {label}
        </button>
      );
    })}
  </div>
);
