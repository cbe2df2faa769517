/*
 * Lets any code await a yes or no from one shared dialog. `askConfirm` hands its question to the
 * module variable `ask`, which the mounted `ConfirmDialog` fills with its handler. Each question
 * travels with the resolver of its promise, and `settle` calls that resolver when a button, a
 * close or a newer question ends it.
 */
import { useEffect, useId, useRef, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { useLatest } from '../../services/useLatest.ts';
import { useLastShown } from '../motion/index.ts';
import { Backdrop } from './Modal.tsx';

export interface Question {
  title: string;
  /** Blank lines part it into paragraphs. */
  body?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  danger?: boolean;
}
interface Asked extends Question {
  answer: (yes: boolean) => void;
}

/**
 * Null while no dialog is mounted; `askConfirm` then falls back on the browser's own prompt.
 */
let ask: ((asked: Asked) => void) | null = null;

/** Asks the streamer; true when they confirmed. */
export function askConfirm(question: Question): Promise<boolean> {
  const handler = ask;
  if (!handler)
    return Promise.resolve(window.confirm([question.title, question.body].filter(Boolean).join('\n\n')));
  return new Promise(answer => handler({ ...question, answer }));
}

/** Answers `askConfirm`; stands once in each window. */
export function ConfirmDialog() {
  const [asked, setAsked] = useState<Asked | null>(null);
  // The same question as in `asked`, but readable at once: `settle` may run again before React has
  // drawn the new state.
  const current = useRef<Asked | null>(null);
  const box = useRef<HTMLDivElement>(null);
  const cancel = useRef<HTMLButtonElement>(null);
  const heading = useId();

  // Ends the open question and puts `next` in its place, or closes the dialog when there is none.
  // If B is asked while A is open, A resolves to false and B is shown.
  function settle(yes: boolean, next: Asked | null = null) {
    current.current?.answer(yes);
    current.current = next;
    setAsked(next);
  }

  const latest = useLatest(settle);
  useEffect(() => {
    const handler = (next: Asked) => latest.current(false, next);
    ask = handler;
    return () => {
      // A dialog mounted later may have put its own handler here, which must stay.
      if (ask === handler) ask = null;
      // Nobody is left to answer: whoever waits goes on as if cancelled.
      latest.current(false);
    };
  }, []);

  // Also for a question that takes the place of another.
  useEffect(() => {
    // Cancel gets the focus, so that a stray Enter does not confirm.
    if (asked) cancel.current?.focus({ preventScroll: true });
  }, [asked]);

  const shown = useLastShown(asked !== null, asked);
  return (
    <Backdrop open={asked !== null} onClose={() => settle(false)} box={box} className="over-all">
      {closing =>
        shown && (
          <div
            ref={box}
            className="sd-modal sd-dialog"
            style={{ maxWidth: 440 }}
            role="alertdialog"
            aria-modal="true"
            aria-labelledby={heading}
            aria-describedby={`${heading}body`}
            tabIndex={-1}
            data-closing={closing || undefined}
          >
            <h2 id={heading}>{shown.title}</h2>
            <div id={`${heading}body`}>
              {shown.body?.split(/\n{2,}/).map((paragraph, index) => (
                <p key={index}>{paragraph}</p>
              ))}
            </div>
            <div className="sd-dialog-buttons">
              <button ref={cancel} type="button" className="ui-btn-secondary" onClick={() => settle(false)}>
                {shown.cancelLabel || t('Cancel')}
              </button>
              <button
                type="button"
                className={shown.danger ? 'ui-btn-danger' : 'ui-btn'}
                onClick={() => settle(true)}
              >
                {shown.confirmLabel || t('Confirm')}
              </button>
            </div>
          </div>
        )
      }
    </Backdrop>
  );
}
