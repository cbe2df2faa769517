/*
 * Runs the setup checklist: it keeps a record in the browser, works out the steps from that record
 * and the current facts, and returns both the state and the operations on it. Changes to the
 * record go through `merge`, which saves and redraws. Until a first record is made, shortly after
 * the settings load, `ready` is false and the overlay watch rests. From then on effects add what
 * can be learnt without a press, such as loaded overlays or a late sign-in, and report progress
 * once it has settled.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { OverlayClient } from '#shared/contract/preflight.ts';
import { trackSetupStep } from '../../services/usageReports.ts';
import { useLatest } from '../../services/useLatest.ts';
import { type OnboardingRecord, readOnboarding, saveOnboarding } from './record.ts';
import {
  coreSteps,
  OPTIONAL_SETUP_ITEMS,
  type OptionalKey,
  optionalSteps,
  type SetupFacts,
  usageLine,
} from './steps.ts';

interface Inputs extends SetupFacts {
  /** The settings are there. */
  loaded: boolean;
  /** The window's chat holds real lines. */
  hasChat: boolean;
  /** Null when the app can't tell. */
  loadOverlays: () => Promise<readonly OverlayClient[] | null>;
}

const ALERT_OVERLAY_KINDS = new Set(['alerts', 'alertbox', 'giftalert']);

const FIRST_LOOK_MS = 1500;
/** A sign-in from before may take so long to show at the first start. */
const LATE_PLATFORM_MS = 10_000;
/**
 * Often while the overlay step is open, seldom once it is done or the checklist was skipped.
 */
const WATCH_MS = { waiting: 2500, resting: 20_000 };
const REPORT_AFTER_MS = 5000;
const REPORT_AGAIN_MS = 7 * 86_400_000;

/**
 * Each optional step's key mapped to true, so a step added to the list is covered as well.
 */
const ALL_WAVED = Object.fromEntries(OPTIONAL_SETUP_ITEMS.map(({ key }) => [key, true]));
/** Whoever had a platform already needs no first steps. */
const EXISTING = { existing: true, overlaySeen: true, tested: true, waved: ALL_WAVED };

function useOverlayWatch(
  { loadOverlays }: Pick<Inputs, 'loadOverlays'>,
  every: number,
  learn: (part: { chat: boolean; alerts: boolean }) => void,
) {
  const [overlays, setOverlays] = useState({ supported: false, chat: false, inObs: false });
  // The effect below depends on `every` alone. Through this ref it still calls the newest
  // functions, without starting the timer anew at each drawing.
  const latest = useLatest({ loadOverlays, learn });

  useEffect(() => {
    // An interval of 0 turns the watch off.
    if (!every) return;
    let stopped = false;
    async function look() {
      if (document.hidden) return;
      // A failed request counts like an app that can't tell: `supported` becomes false and nothing
      // is learnt.
      const clients = await latest.current.loadOverlays().catch(() => null);
      // The effect may have ended while the request ran; its late answer must not overwrite newer
      // state.
      if (stopped) return;
      const chats = clients?.filter(({ kind }) => kind === 'chat') ?? [];
      const found = {
        supported: clients !== null,
        chat: chats.length > 0,
        inObs: chats.some(({ obs }) => obs),
      };
      // The top bar and Home hang on it: they are drawn for news only.
      setOverlays(old => (JSON.stringify(old) === JSON.stringify(found) ? old : found));
      // An alert page opened inside the app proves nothing about the stream, so it counts only if
      // it is in OBS. Outside the app, any of these kinds will do.
      const isAlert = ({ kind, obs, inApp }: OverlayClient) =>
        ALERT_OVERLAY_KINDS.has(kind) && (obs || !inApp);
      latest.current.learn({ chat: chats.length > 0, alerts: clients?.some(isAlert) ?? false });
    }
    look();
    const timer = setInterval(look, every);
    return () => {
      stopped = true;
      clearInterval(timer);
    };
  }, [every]);
  return overlays;
}

/** The way of a new streamer to chat on stream. */
export function useOnboardingChecklist(inputs: Inputs) {
  const { loaded, platformReady, hasChat, settings } = inputs;
  const [record, setRecord] = useState(readOnboarding);

  // Holds the record as of the last merge, ahead of the state, which changes with the next
  // drawing. Two merges in a row, as when chat and alerts are found in one look, therefore add up.
  const newest = useRef(record);
  const merge = useCallback(
    (part: Partial<OnboardingRecord> | ((old: OnboardingRecord | null) => Partial<OnboardingRecord>)) => {
      const old = newest.current;
      const change = typeof part === 'function' ? part(old) : part;
      // Later parts win: defaults for a first record, then what was there, then the change. `at`
      // thus stays as it was unless the change names it.
      newest.current = { existing: false, at: Date.now(), ...old, ...change, v: 1 };
      saveOnboarding(newest.current);
      setRecord(newest.current);
    },
    [],
  );

  const ready = record !== null;
  const hadPlatform = useLatest(platformReady);
  // Makes the first record after 1.5 seconds. The platform is read through the ref when the timer
  // fires, so a sign-in that shows within that time counts as existing.
  useEffect(() => {
    if (!loaded || ready) return;
    const timer = setTimeout(
      () => merge({ at: Date.now(), ...(hadPlatform.current ? EXISTING : { existing: false }) }),
      FIRST_LOOK_MS,
    );
    return () => clearTimeout(timer);
  }, [loaded, ready, merge]);

  // Makes up for a slower sign-in: one that shows 9 seconds after the record was made turns it
  // into an existing one, one after 11 seconds doesn't. Once the streamer has touched the
  // checklist, it is left alone.
  const isFresh = record && !record.existing && !record.touched && Date.now() - record.at < LATE_PLATFORM_MS;
  useEffect(() => {
    if (isFresh && platformReady) merge(EXISTING);
  }, [isFresh, platformReady, merge]);

  const core = coreSteps(record, inputs);
  const optional = optionalSteps(record, inputs);
  const isDone = (key: string) => core.some(step => step.key === key && step.done);
  const coreLeft = core.filter(({ done }) => !done).length;
  const skipped = Boolean(record?.skipped);

  const wantsAlerts = !record?.seen?.alerts && !record?.waved?.alerts;
  const showStage = ready && !record.existing && !skipped && coreLeft > 0;
  // Stops when there is nothing left to learn: the overlay was seen, alerts are seen or put off,
  // and the stage is hidden. An existing user's record meets all of this from the start.
  const watching = ready && (!record.overlaySeen || wantsAlerts || showStage);
  const every = !isDone('overlay') && !skipped ? WATCH_MS.waiting : WATCH_MS.resting;
  const overlays = useOverlayWatch(inputs, watching ? every : 0, ({ chat, alerts }) => {
    // Merged only if it is news, otherwise each look would save and redraw.
    if (chat && !record?.overlaySeen) merge({ overlaySeen: true, touched: true });
    if (alerts && !record?.seen?.alerts) merge(old => ({ seen: { ...old?.seen, alerts: true } }));
  });

  // Whoever skipped the checklist but has an overlay and real chat has seen it work. Setting
  // `tested` makes this false again, so it runs once.
  const sawItWork = record && !record.existing && skipped && record.overlaySeen && hasChat && !record.tested;
  useEffect(() => {
    if (sawItWork) merge({ tested: true });
  }, [sawItWork, merge]);

  const line = record && loaded ? usageLine(record, core, optional, settings) : '';
  // Each change of the line starts the five seconds anew, so several quick steps make one report.
  useEffect(() => {
    if (!line) return;
    const timer = setTimeout(() => {
      // Read from storage when the timer fires. The same line is sent again only after seven days.
      // Saving `sent` doesn't alter the line, so the report can't set itself off.
      const { sent, sentAt = 0 } = readOnboarding() ?? {};
      if (sent === line && Date.now() - sentAt < REPORT_AGAIN_MS) return;
      trackSetupStep(line);
      merge({ sent: line, sentAt: Date.now() });
    }, REPORT_AFTER_MS);
    return () => clearTimeout(timer);
  }, [line, merge]);

  const operations = useMemo(() => {
    // Copies the old list first, so the other keys survive: with tts put off, putting off songs
    // leaves both at true.
    const put = (list: 'seen' | 'waved', key: string, on: boolean) =>
      merge(old => ({ [list]: { ...old?.[list], [key]: on } }));
    return {
      chooseSource: () => merge({ sourceChosen: true, touched: true }),
      changeSource: () => merge({ sourceChosen: false, touched: true }),
      touch: () => merge({ touched: true }),
      skip: () => merge({ skipped: true, touched: true }),
      resume: () => merge({ skipped: false, touched: true }),
      markOverlaySeen: () => merge({ overlaySeen: true, touched: true }),
      markPhoneGuide: () => merge({ phoneGuideOpened: true, touched: true }),
      markTested: () => merge({ tested: true, touched: true }),
      markSeen: (key: OptionalKey) => put('seen', key, true),
      wave: (key: OptionalKey) => put('waved', key, true),
      unwave: (key: OptionalKey) => put('waved', key, false),
      // Clears the core progress and what was put off; fields not named here, such as `seen`,
      // remain. As `touched` is set, a platform that is signed in can't turn the record back into
      // an existing one.
      restart: () =>
        merge({
          existing: false,
          skipped: false,
          touched: true,
          waved: {},
          overlaySeen: false,
          tested: false,
          at: Date.now(),
        }),
    };
  }, [merge]);

  // Steps put off no longer count in `optionalLeft`, yet they keep `pillVisible` true until they
  // are done.
  return {
    ...operations,
    core,
    optional,
    coreLeft,
    optionalLeft: optional.filter(({ done, waved }) => !done && !waved).length,
    overlays,
    ready,
    configLoaded: loaded,
    sourceChosen: Boolean(record?.sourceChosen),
    phone: settings.relay.ingestSource === 'phone',
    phoneGuideOpened: Boolean(record?.phoneGuideOpened),
    skipped,
    showStage,
    pillVisible: ready && (coreLeft > 0 || optional.some(({ done }) => !done)),
  };
}
export type OnboardingChecklist = ReturnType<typeof useOnboardingChecklist>;
