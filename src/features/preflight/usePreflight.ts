/*
 * Runs the pre-stream check for a page and holds its report, its error and whether it is open or
 * running. A report comes from a run started here, from the last one fetched on mount, or from a
 * page event. The button of a check goes through mend, which acts on the fix and, where that can
 * change the outcome, runs the check again at once or after a delay. Timers and listeners reach
 * the current functions through a shared ref.
 */
import { useEffect, useState } from 'react';
import type { PreflightFix, PreflightReport } from '#shared/contract/preflight.ts';
import { t } from '../../i18n/index.ts';
import { usePage } from '../../live/index.tsx';
import { apiRequest, postJson } from '../../services/api.ts';
import { listen, openTab, tell } from '../../services/pageEvents.ts';
import { sayAgain } from '../../services/say.ts';
import { keep, recall } from '../../services/stored.ts';
import { useLatest } from '../../services/useLatest.ts';
import { playChime } from '../chat/sounds/index.ts';
import { hideReminder, useRelay } from '../relay/index.ts';
import { judge } from './report.ts';
import { verdictText } from './words.ts';

const SPEAKS = 'sendaro.preflight.audible';

/** How long what was mended takes to show. */
const REFRESHED_MS = 2500;
/**
 * Waits, in milliseconds, before the check runs again after OBS or another program was told to
 * open.
 */
const OPENED_MS = { obs: 10_000, program: 8000 };
/**
 * Floor for the test chime: a volume of 0.05 is played at 0.2, while 0.7 stays 0.7.
 */
const QUIETEST_TEST = 0.2;

/**
 * The pre-stream check as a page holds it. It listens as long as the page is open, drawn or not: whoever asks for the
 * check finds it `isOpen`, and the page has to show it then.
 */
export function usePreflight({ onReport }: { onReport?: (report: PreflightReport) => void } = {}) {
  const { live } = usePage();
  const relay = useRelay({ isWatched: false });
  const [report, setReport] = useState<PreflightReport | null>(null);
  const [isRunning, setRunning] = useState(false);
  const [error, setError] = useState('');
  const [isOpen, setOpen] = useState(false);
  // Anything but a stored '0' counts as on, so speech is on until it is switched off.
  const [speaks, setSpeaks] = useState(() => recall(SPEAKS) !== '0');
  /** Where the window is to scroll to once the check is drawn. */
  const [scrollTo, setScrollTo] = useState<ScrollLogicalPosition | null>(null);

  // For reports this page asked for itself. Those that arrive by page event go straight to
  // setReport, so onReport is not told of them.
  function take(next: PreflightReport) {
    setReport(next);
    onReport?.(next);
  }

  // Failures end up in the error state and are not thrown, so callers need not await or catch
  // this. An earlier report stays in place when a run fails.
  async function run() {
    setOpen(true);
    setRunning(true);
    setError('');
    try {
      const found = await apiRequest('POST /api/preflight/run', { body: { audible: speaks } });
      take(found);
      sayAgain(verdictText(judge(found)).short);
    } catch (failure) {
      setError((failure as Error).message || t('Check failed to run'));
    }
    setRunning(false);
  }
  // The effect below runs once and the timers fire later. Without this ref they would call the
  // functions of an old render, with an outdated choice of speech.
  const latest = useLatest({ run, take, isRunning });
  const runIn = (ms: number) => setTimeout(() => latest.current.run(), ms);

  /** Does what the button of a check says, and looks again whether it helped. */
  async function mend(fix: PreflightFix) {
    // A fix without an action only leads to a tab, so there is nothing to wait for or to check
    // again.
    if (fix.action === undefined) return openTab(fix.tab, fix.section);
    setError('');
    try {
      switch (fix.action) {
        case 'obsRefresh':
          await postJson('POST /api/preflight/obs-refresh', { body: { source: fix.source } });
          return void runIn(REFRESHED_MS);
        case 'obsSound':
          await apiRequest('POST /api/preflight/obs-sound', { body: { items: fix.items } });
          return void run();
        case 'openSending':
          return tell('sendaro:open-connections', { platform: 'stream' });
        case 'openObs':
          await apiRequest('POST /api/preflight/open-obs');
          return void runIn(OPENED_MS.obs);
        case 'launchApp':
          await apiRequest('POST /api/preflight/launch', { body: { id: fix.id } });
          return void runIn(OPENED_MS.program);
        case 'hideReminder':
          // The check is run again only if the reminder was really hidden.
          if (await hideReminder(relay, fix.id)) void run();
          return;
        case 'openSoundSettings':
          return void (await apiRequest('POST /api/preflight/open-sound-settings'));
        case 'testChime': {
          const { preset, volume, custom } = live.settings.now().chatSounds.chimes.event;
          return void playChime(preset, Math.max(QUIETEST_TEST, volume), custom);
        }
      }
    } catch (failure) {
      setError((failure as Error).message);
    }
  }

  useEffect(() => {
    // A failed request is dropped without a message: the user asked for nothing yet, and the
    // report stays as it was.
    apiRequest('GET /api/preflight/last').then(
      last => last.groups && latest.current.take(last),
      () => {},
    );
    const stops = [
      listen('sendaro:run-preflight', () => {
        setOpen(true);
        setScrollTo('center');
        // A request during a run opens and scrolls to the check but does not start a second run.
        if (!latest.current.isRunning) latest.current.run();
      }),
      listen('sendaro:preflight-report', next => next?.groups && setReport(next)),
      listen('sendaro:show-preflight', () => {
        setOpen(true);
        setScrollTo('start');
      }),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);

  return {
    report,
    isRunning,
    error,
    isOpen,
    setOpen,
    speaks,
    // Kept for later visits too. A run that is already under way has sent its own choice and is
    // not affected.
    setSpeaks(next: boolean) {
      setSpeaks(next);
      keep(SPEAKS, next ? '1' : '0');
    },
    run,
    mend,
    scrollTo,
    // To be called once the page has scrolled, so that later renders do not ask for it again.
    scrolled: () => setScrollTo(null),
  };
}
export type PreflightState = ReturnType<typeof usePreflight>;
