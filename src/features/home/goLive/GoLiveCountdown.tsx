/*
 * Holds a start back while a quick check runs and a few seconds pass. The phase goes from checking
 * to counting, with a stop at problems when the verdict has fails; both the check and the problems
 * can be skipped by hand. One effect asks for the check, one hands the findings of the current
 * phase to the parent, and one runs the seconds and calls onStart at zero. The parent has to
 * unmount the component then, which also takes the findings back.
 */
import { TriangleAlert } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useLayer } from '../../../components/layers/index.ts';
import { LogoMark } from '../../../components/motion/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { postJson } from '../../../services/api.ts';
import { tell } from '../../../services/pageEvents.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { judge, type Verdict } from '../../preflight/index.ts';

const COUNTDOWN_START = 3;

interface GoLiveCountdownProps {
  /** Where the stream goes; empty when only OBS knows. */
  where: string;
  /** What the check has found: what has to be mended first, then what is worth a look while the seconds run. */
  onFound: (found: Found | null) => void;
  /**
   * Comes from an effect and not from a click, also after 'Go live now', which only sets the
   * seconds to zero.
   */
  onStart: () => void;
  onClose: () => void;
}

/**
 * Holds one kind at a time: the fails under 'bad', the warns under 'warn'.
 */
export interface Found {
  tone: 'bad' | 'warn';
  checks: Verdict['fails'];
}

/**
 * 'problems' has no way out by itself: it waits until somebody goes on or closes the countdown.
 */
type Phase = 'checking' | 'problems' | 'counting';

/** A quick check and three seconds to think again. A check that can't run keeps nobody from going live. */
export function GoLiveCountdown({ where, onFound, onStart, onClose }: GoLiveCountdownProps) {
  const [phase, setPhase] = useState<Phase>('checking');
  const [left, setLeft] = useState(COUNTDOWN_START);
  const [found, setFound] = useState<Verdict | null>(null);
  const box = useRef<HTMLDivElement>(null);
  // The effects read the callbacks from here instead of listing them as dependencies. The card
  // passes new inline functions on each render, which would otherwise restart the check and the
  // running second.
  const latest = useLatest({ onFound, onStart, onClose });
  useLayer(true, { parts: () => [box.current], onEscape: onClose });

  useEffect(() => {
    // The request isn't aborted on unmount, so an answer that comes late has to be dropped here.
    let isHere = true;
    box.current?.focus({ preventScroll: true });
    void postJson('POST /api/preflight/run', { body: { audible: false } }).then(report => {
      if (!isHere) return;
      // No report, or one without groups, gives no verdict, and without fails the phase below
      // moves straight to counting.
      const verdict = report && 'groups' in report ? judge(report) : null;
      if (report && 'groups' in report) tell('sendaro:preflight-report', report);
      setFound(verdict);
      // Moves on only from 'checking'. After a skipped check the answer can arrive during the
      // count: its warns are still shown, but the count runs on.
      setPhase(now => (now !== 'checking' ? now : verdict?.fails.length ? 'problems' : 'counting'));
    });
    return () => {
      isHere = false;
    };
  }, []);

  useEffect(() => {
    const { fails = [], warns: others = [] } = found ?? {};
    // While there are problems only they are told; the warns have their turn once the count runs.
    if (phase === 'problems') latest.current.onFound({ tone: 'bad', checks: fails });
    else if (phase === 'counting' && others.length > 0)
      latest.current.onFound({ tone: 'warn', checks: others });
    // Runs before each new report as well as on unmount, so a list never outlives the phase that
    // it belongs to.
    return () => latest.current.onFound(null);
  }, [phase, found]);

  useEffect(() => {
    if (phase !== 'counting') return;
    // `left` stays at zero from here, so this effect has no reason to run again and call onStart
    // twice.
    if (left <= 0) {
      latest.current.onStart();
      return;
    }
    // One timeout for each second: 3 to 2, 2 to 1, 1 to 0, so the start comes about three seconds
    // after the count begins. The cleanup drops the pending one when the count is cut short or
    // cancelled.
    const timer = setTimeout(() => setLeft(left - 1), 1000);
    return () => clearTimeout(timer);
  }, [phase, left]);

  const cancel = (
    <button type="button" className="ui-btn-ghost" onClick={onClose}>
      {t('Cancel')}
    </button>
  );
  const warns = found?.warns.length ?? 0;
  return (
    <div ref={box} className="golive-countdown" tabIndex={-1}>
      {phase === 'checking' && (
        <>
          <LogoMark size={40} />
          <h2 role="status">{t('Checking your stream…')}</h2>
          <p>{t('A few seconds: OBS, your sign-ins and everything your stream uses.')}</p>
          <div className="sd-line">
            {cancel}
            <button type="button" className="ui-btn-secondary" onClick={() => setPhase('counting')}>
              {t('Skip the check')}
            </button>
          </div>
        </>
      )}
      {phase === 'problems' && (
        <>
          <h2 role="status">
            {tp(found?.fails.length ?? 0, '{count} thing to fix', '{count} things to fix')}
          </h2>
          <p>
            {tp(
              found?.fails.length ?? 0,
              'Fix it first, or go live anyway.',
              'Fix them first, or go live anyway.',
            )}
          </p>
          <div className="sd-line">
            <button
              type="button"
              className="ui-btn"
              onClick={() => {
                // The countdown goes away before the page is asked to show the check, and nothing
                // has been started by then.
                onClose();
                tell('sendaro:show-preflight');
              }}
            >
              {t('Fix first')}
            </button>
            <button type="button" className="ui-btn-secondary" onClick={() => setPhase('counting')}>
              {t('Go live anyway')}
            </button>
            {cancel}
          </div>
        </>
      )}
      {phase === 'counting' && (
        <>
          <b key={left} className="golive-number" aria-hidden="true">
            {left || ''}
          </b>
          <h2 role="alert">{t('Going live in {count}', { count: Math.max(0, left) })}</h2>
          <p>{where ? t('On {where}', { where }) : t('OBS starts your stream.')}</p>
          {warns > 0 && (
            <p className="golive-warns">
              <TriangleAlert size={14} aria-hidden="true" />
              {tp(warns, '{count} thing worth a look', '{count} things worth a look')}
            </p>
          )}
          <div className="sd-line">
            {cancel}
            <button type="button" className="ui-btn" onClick={() => setLeft(0)}>
              {t('Go live now')}
            </button>
          </div>
        </>
      )}
    </div>
  );
}
