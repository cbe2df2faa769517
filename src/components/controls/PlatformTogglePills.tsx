import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { useControlName } from './fieldLabel.tsx';
import { TogglePill } from './switches.tsx';

interface PlatformTogglePillsProps {
  /** By platform; only true is on. */
  value: Readonly<Partial<Record<string, boolean>>> | null | undefined;
  /** In the order to show. */
  keys: readonly PlatformId[];
  /** The flipped platform alone, to be laid over the caller's own record. */
  onChange: (patch: Record<string, boolean>) => void;
  disabledKeys?: readonly string[];
}

/** On or off for each platform, such as where the bot answers. */
export const PlatformTogglePills = ({
  value,
  keys,
  onChange,
  disabledKeys = [],
}: PlatformTogglePillsProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a look of its own.
  <div role="group" className="sd-toggle-pills" {...useControlName()}>
    {keys.map(key => (
      <TogglePill
        key={key}
        platform={key}
        label={platformLabel(key)}
        checked={value?.[key] === true}
        disabled={disabledKeys.includes(key)}
        onChange={on => onChange({ [key]: on })}
      />
    ))}
  </div>
);
