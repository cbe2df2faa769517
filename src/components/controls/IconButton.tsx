import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';

interface IconButtonProps extends Omit<ComponentProps<'button'>, 'type' | 'className' | 'children'> {
  icon: LucideIcon;
  iconSize?: number;
  small?: boolean;
  /** Where a screen reader says something else than the tooltip. */
  ariaLabel?: string;
}

/** A button without words: its tooltip names it. */
export const IconButton = ({
  icon: Icon,
  iconSize = 14,
  small = false,
  title,
  ariaLabel = title,
  ...rest
}: IconButtonProps) => (
  <button
    {...rest}
    type="button"
    className={small ? 'ui-btn-icon ui-btn-sm' : 'ui-btn-icon'}
    title={title}
    aria-label={ariaLabel}
  >
    <Icon size={iconSize} aria-hidden="true" />
  </button>
);
