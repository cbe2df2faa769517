/*
 * Draws one action of the moment as a plain button, or as one that asks first when the action
 * brings a confirm text. Without an action it renders nothing, so the card can pass optional ones
 * as they are.
 */
import { Square } from 'lucide-react';
import { ConfirmButton } from '../../../components/controls/index.ts';
import type { MomentAction } from './moment/index.ts';

interface MomentButtonProps {
  action: MomentAction | undefined;
  isMain?: boolean;
  isBusy: boolean;
  onRun: (action: MomentAction) => void;
}

export function MomentButton({ action, isMain = false, isBusy, onRun }: MomentButtonProps) {
  if (!action) return null;
  const { label, confirm, disabled = false, act } = action;
  const shared = {
    className: isMain ? 'ui-btn golive-main' : 'ui-btn-secondary',
    disabled: disabled || isBusy,
  };
  if (!confirm) {
    return (
      <button type="button" {...shared} onClick={() => onRun(action)}>
        {label}
      </button>
    );
  }
  // Only this branch knows the stop look; a stop without a confirm text is drawn like other
  // buttons.
  return (
    <ConfirmButton
      {...shared}
      className={act === 'stop' ? `${shared.className} golive-stop` : shared.className}
      ariaLabel={label}
      confirmContent={confirm}
      confirmTitle={confirm}
      onConfirm={() => onRun(action)}
    >
      {act === 'stop' && <Square size={11} fill="currentColor" aria-hidden="true" />}
      {label}
    </ConfirmButton>
  );
}
