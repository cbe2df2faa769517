import { platformLabel } from '#shared/platforms/list.ts';
import { useControlName } from './fieldLabel.tsx';
import type { PlatformTogglePillsProps } from './props.ts';
import { TogglePill } from './switches.tsx';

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
