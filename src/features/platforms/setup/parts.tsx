import './setup.css';
import { type ReactNode, useState } from 'react';
import { Notice } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { orToast } from '../orToast.ts';

// What the platforms' setups have in common.

interface PressProps {
  run: () => Promise<unknown>;
  children: ReactNode;
  /** Instead of the children while it runs. */
  busyLabel?: string;
  className?: string;
  disabled?: boolean;
  title?: string;
  /** Enter in a box of its form presses it too. */
  submits?: boolean;
}

/** A button that waits for what it started, and says why that failed. */
export function Press({
  run,
  children,
  busyLabel,
  className = 'ui-btn',
  disabled = false,
  title,
  submits,
}: PressProps) {
  const [isBusy, setBusy] = useState(false);
  async function press() {
    if (isBusy) return;
    setBusy(true);
    await orToast(run());
    setBusy(false);
  }
  return (
    <button
      type={submits ? 'submit' : 'button'}
      className={className}
      disabled={disabled}
      aria-busy={isBusy || undefined}
      title={title}
      onClick={press}
    >
      {(isBusy && busyLabel) || children}
    </button>
  );
}

/** Boxes with a button that `submits`. */
export const PressForm = ({ className, children }: { className: string; children: ReactNode }) => (
  <form className={className} onSubmit={event => event.preventDefault()}>
    {children}
  </form>
);

/** A login that only the streamer can bring back. */
export const ReconnectNotice = ({ start, children }: { start: () => Promise<unknown>; children: string }) => (
  <Notice
    tone="warning"
    action={
      <Press className="ui-btn ui-btn-sm" run={start}>
        {t('Reconnect')}
      </Press>
    }
  >
    {children}
  </Notice>
);

/** Who is signed in, and the way out. */
export const SignedIn = ({ label, name, children }: { label: string; name: string; children: ReactNode }) => (
  <div className="platforms-account">
    <span>
      <span className="sd-hint">{label}</span> <b>{name}</b>
    </span>
    {children}
  </div>
);

export type Tone = 'off' | 'ready' | 'busy' | 'good' | 'warning';

/** What a reader is doing right now. */
export const StateLine = ({ tone, children }: { tone: Tone; children: ReactNode }) => (
  <p className="platforms-state" data-tone={tone} role={tone === 'warning' ? 'alert' : undefined}>
    {children}
  </p>
);
