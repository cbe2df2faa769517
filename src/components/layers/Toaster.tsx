import { CircleCheck, Info, TriangleAlert, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { t } from '../../i18n/index.ts';
import { sayIn } from '../../services/say.ts';
import { showToastsWith, type ToastText, takeKeptToasts, toast } from '../../services/toast.ts';
import { IconButton } from '../controls/IconButton.tsx';
import { Collapse, MOTION } from '../motion/index.ts';

interface Shown extends ToastText {
  id: number;
  gone?: boolean;
}

const MOST = 3;
const LIFE = { info: 4000, success: 4000, error: 8000 };
const SIGN = { info: Info, success: CircleCheck, error: TriangleAlert };

/** A window's alert box would stop the page, chat included: its text becomes a toast. */
function replaceAlert() {
  const before = window.alert;
  try {
    window.alert = text => toast(String(text ?? ''));
  } catch {
    return () => {};
  }
  return () => {
    window.alert = before;
  };
}

/** Shows the toasts of its window; stands once in each. */
export function Toaster() {
  const [toasts, setToasts] = useState<readonly Shown[]>([]);

  const leave = (id: number) =>
    setToasts(list => list.map(one => (one.id === id ? { ...one, gone: true } : one)));
  const remove = (id: number) => setToasts(list => list.filter(one => one.id !== id));

  const lastId = useRef(0);

  useEffect(() => {
    const show = (one: ToastText) => {
      lastId.current += 1;
      const id = lastId.current;
      // The same words twice would only cover more of the page.
      setToasts(list => [...list.filter(({ text }) => text !== one.text), { ...one, id }].slice(-MOST));
    };
    const stopShowing = showToastsWith(show);
    const restoreAlert = replaceAlert();
    for (const kept of takeKeptToasts()) show(kept);
    return () => {
      stopShowing();
      restoreAlert();
    };
  }, []);

  return createPortal(
    <>
      <div className="sd-toasts" aria-live="polite">
        {toasts.map(one => (
          <Toast key={one.id} {...one} onLeave={() => leave(one.id)} onGone={() => remove(one.id)} />
        ))}
      </div>
      <div ref={sayIn} className="sd-unseen sd-heard" aria-live="polite" />
    </>,
    document.body,
  );
}

function Toast({ text, tone, gone, onLeave, onGone }: Shown & { onLeave: () => void; onGone: () => void }) {
  const Sign = SIGN[tone];
  // biome-ignore lint/correctness/useExhaustiveDependencies: the clock starts once for each step of its life.
  useEffect(() => {
    const timer = setTimeout(gone ? onGone : onLeave, gone ? MOTION.MOVE + 40 : LIFE[tone]);
    return () => clearTimeout(timer);
  }, [gone]);

  return (
    <Collapse show={!gone} gap={8}>
      {/* An alert by itself would break off what is just being read, and nothing says that again. */}
      <div
        className="ui-toast"
        data-tone={tone}
        role={tone === 'error' ? 'alert' : 'status'}
        aria-live="polite"
      >
        <Sign size={16} aria-hidden="true" />
        <span>{text}</span>
        <IconButton small icon={X} ariaLabel={t('Dismiss')} onClick={onLeave} />
      </div>
    </Collapse>
  );
}
