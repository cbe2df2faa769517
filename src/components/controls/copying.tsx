/*
 * Copies a text on a click and confirms it on the button for a moment. `CopyButton` gets the text,
 * waits for the clipboard, and only then starts the timed flag from `useMoment`, announces the
 * copy and calls `onCopied`; a failure ends in a toast instead. The other components wrap that
 * button for URLs. `useMoment` stands apart from copying and works for any state that should end
 * by itself.
 */
import { Check } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { sayAgain } from '../../services/say.ts';
import { toast } from '../../services/toast.ts';
import { SwapLabel } from '../motion/index.ts';
import { copyToClipboard } from './clipboard.ts';
import { withName } from './withName.ts';

/** True for a while after each call. */
export function useMoment(ms: number) {
  const [on, setOn] = useState(false);
  // Kept in a ref, so that a new timer id causes no render and `start` and `stop` reach the same
  // timer.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Clears a timer that is still running when the component goes away.
  useEffect(() => () => clearTimeout(timer.current), []);

  function start() {
    // Without this, the timer of an earlier call would end the new moment too soon: a second call
    // after 1000 of 1500 ms would last only 500.
    clearTimeout(timer.current);
    setOn(true);
    timer.current = setTimeout(() => setOn(false), ms);
  }
  function stop() {
    clearTimeout(timer.current);
    setOn(false);
  }
  return [on, start, stop] as const;
}

interface CopyButtonProps {
  /** A long text is better made when it is copied. */
  value: string | (() => string | Promise<string>);
  label?: string;
  /** What is copied, where there is one for each row. */
  name?: string;
  title?: string;
  className?: string;
  onCopied?: () => void;
}

export function CopyButton({
  value,
  onCopied,
  className = 'ui-btn-secondary',
  label = t('Copy'),
  name,
  title,
}: CopyButtonProps) {
  const [copied, showCopied] = useMoment(1500);

  async function copy() {
    try {
      // A function is called anew on each click, so the text is as fresh as the click. If it
      // throws or rejects, that ends in the same toast as a failed copy.
      await copyToClipboard(typeof value === 'function' ? await value() : value);
      showCopied();
      sayAgain(t('Copied'));
      onCopied?.();
    } catch {
      toast.error(t("Couldn't copy. Select the text and press Ctrl+C."));
    }
  }

  const done = (
    <>
      <Check size={14} aria-hidden="true" />
      {t('Copied')}
    </>
  );
  return (
    <button
      type="button"
      className={`${className} sd-copy`}
      data-done={copied || undefined}
      title={title}
      aria-label={name && (copied ? t('Copied') : withName(label, name))}
      onClick={copy}
    >
      <SwapLabel active={copied ? 1 : 0} labels={[label, done]} />
    </button>
  );
}

interface DockCopyButtonProps {
  url: string;
}

export const DockCopyButton = ({ url }: DockCopyButtonProps) => (
  <CopyButton value={url} className="ui-btn-secondary ui-btn-sm" />
);

interface CopyableUrlProps {
  url: string;
  children?: ReactNode;
}

export const CopyableUrl = ({ url, children }: CopyableUrlProps) => (
  <div className="sd-copyable">
    <span>
      <code title={url}>{url}</code>
      <DockCopyButton url={url} />
    </span>
    {children}
  </div>
);
