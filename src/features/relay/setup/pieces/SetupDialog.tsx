/*
 * Frames its children in a modal with a title and a close button, while the parent holds whether
 * it is open. The generated id names the modal after its heading without clashing with other
 * dialogs on the page.
 */
import { type ReactNode, useId } from 'react';
import { CloseButton, Modal } from '../../../../components/layers/index.ts';

interface SetupDialogProps {
  open: boolean;
  onClose: () => void;
  title: string;
  children: ReactNode;
}

/** What only some need, off the way of everybody else. */
export function SetupDialog({ open, onClose, title, children }: SetupDialogProps) {
  const heading = useId();
  return (
    <Modal open={open} onClose={onClose} labelledBy={heading} width={620}>
      <header className="relay-dialog-head">
        <h2 id={heading}>{title}</h2>
        <CloseButton onClose={onClose} />
      </header>
      <div className="sd-stack guide-dialog">{children}</div>
    </Modal>
  );
}
