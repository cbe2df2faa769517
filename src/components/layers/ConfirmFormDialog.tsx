import { type FormEvent, type ReactNode, useId } from 'react';
import { t } from '../../i18n/index.ts';
import { Collapse, LogoMark } from '../motion/index.ts';
import { Modal } from './Modal.tsx';

interface ConfirmFormDialogProps {
  open: boolean;
  title: ReactNode;
  body?: ReactNode;
  confirmLabel?: string;
  busyLabel?: string;
  cancelLabel?: string;
  danger?: boolean;
  busy?: boolean;
  error?: ReactNode;
  disabled?: boolean;
  onConfirm: () => void;
  onClose: () => void;
  /** Fields of its own, between the text and the buttons. */
  children?: ReactNode;
}

/** A question whose answer takes a moment, or a few fields, to carry out. */
export function ConfirmFormDialog({
  open,
  title,
  body,
  confirmLabel = t('Confirm'),
  busyLabel = t('One moment…'),
  cancelLabel = t('Cancel'),
  danger,
  busy,
  error,
  disabled,
  onConfirm,
  onClose,
  children,
}: ConfirmFormDialogProps) {
  const heading = useId();

  function submit(event: FormEvent) {
    event.preventDefault();
    if (!busy && !disabled) onConfirm();
  }

  return (
    <Modal open={open} onClose={() => !busy && onClose()} labelledBy={heading} width={480}>
      <form className="sd-dialog" onSubmit={submit}>
        <h2 id={heading}>{title}</h2>
        {body && <p>{body}</p>}
        {children}
        <Collapse show={Boolean(error)} gap={16}>
          <p className="sd-dialog-error" role="alert">
            {error}
          </p>
        </Collapse>
        <div className="sd-dialog-buttons">
          <button type="button" className="ui-btn-secondary" disabled={busy} onClick={onClose}>
            {cancelLabel}
          </button>
          <button
            type="submit"
            className={danger ? 'ui-btn-danger' : 'ui-btn'}
            disabled={disabled && !busy}
            // It keeps the focus: an error that comes back finds the reader where they were.
            aria-disabled={busy}
            aria-busy={busy}
          >
            {busy && <LogoMark />}
            {busy ? busyLabel : confirmLabel}
          </button>
        </div>
      </form>
    </Modal>
  );
}
