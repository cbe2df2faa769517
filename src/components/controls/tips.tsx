import { Info } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { useLayer } from '../layers/stack.ts';
import { Tip } from '../layers/Tip.tsx';
import type { Align, Side } from './props.ts';

const REST = 150;
/** Going from one tip to the next shows it at once. */
const STILL_READING = 300;
let lastClosed = 0;

export const hasText = (node: ReactNode) =>
  node !== undefined && node !== null && node !== false && node !== '';

interface InfoTipProps {
  text: ReactNode;
  ariaLabel?: string;
  side?: Side;
  align?: Align;
}

function InfoSign({ text, side = 'top', align = 'center', ariaLabel = t('More info') }: InfoTipProps) {
  const [open, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** The pointer has come by itself. */
  const isMet = useRef(false);
  const id = useId();

  function show(wait: number) {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setOpen(true), Date.now() - lastClosed < STILL_READING ? 0 : wait);
  }
  function hide() {
    clearTimeout(timer.current);
    if (open) lastClosed = Date.now();
    setOpen(false);
  }
  useEffect(() => () => clearTimeout(timer.current), []);
  useEffect(() => {
    if (!open) return undefined;
    // On an iPhone, a button that was tapped has no focus to lose.
    const leave = ({ target }: PointerEvent) => setOpen(button.current?.contains(target as Node) === true);
    document.addEventListener('pointerdown', leave, true);
    return () => document.removeEventListener('pointerdown', leave, true);
  }, [open]);
  // In a dialog, Escape closes the tip and not the dialog.
  useLayer(open, { parts: () => [], onEscape: hide, isTip: true });

  return (
    <span className="sd-tip">
      <button
        ref={button}
        type="button"
        className="sd-info"
        aria-label={ariaLabel}
        aria-describedby={id}
        onPointerMove={({ movementX, movementY }) => {
          // A page that slides brings the sign under a pointer that rests: nobody asks for it then.
          if (isMet.current || (movementX === 0 && movementY === 0)) return;
          isMet.current = true;
          show(REST);
        }}
        onPointerLeave={() => {
          isMet.current = false;
          hide();
        }}
        onFocus={() => show(0)}
        onBlur={hide}
        onClick={() => show(0)}
      >
        <Info size={13} aria-hidden="true" />
      </button>
      {/* Read out with the sign, whether the tip is open or not. */}
      <span id={id} hidden>
        {ariaLabel !== text && text}
      </span>
      <Tip open={open} anchor={() => button.current} side={side} align={align} gap={6}>
        {text}
      </Tip>
    </span>
  );
}

/** A small info sign that explains itself when the pointer rests on it or it has the focus; none without a text. */
export const InfoTip = (props: InfoTipProps) => (hasText(props.text) ? <InfoSign {...props} /> : null);

interface HoverTipProps {
  side?: Side;
  align?: Align;
  children?: ReactNode;
}

export const HoverTip = ({ children, ...placing }: HoverTipProps) => <InfoTip text={children} {...placing} />;

interface HintTipProps {
  hint?: ReactNode;
}

/** Named by the hint itself. */
export const HintTip = ({ hint }: HintTipProps) => (
  <InfoTip text={hint} ariaLabel={typeof hint === 'string' ? hint : undefined} />
);
