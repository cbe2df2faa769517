/*
 * Puts everything that a stream depends on to the test and collects the answers in one report. A
 * run gathers shared facts once, hands them with the caller's options to the groups side by side,
 * and counts the results at the end. Two variables live as long as the object that createPreflight
 * returns: the run under way, which later callers join, and the last report that was finished.
 */
import type { PreflightGroup, PreflightReport } from '#shared/contract/preflight.ts';
import { msg } from '#shared/msg.ts';
import { type ActionsDeps, checkActions } from './actions/index.ts';
import { type Add, createChecks, summaryOf } from './check.ts';
import { type AudioDeps, checkAudio } from './checks/audio.ts';
import { checkSending, type SendingDeps } from './checks/chatSending.ts';
import { type ConnectionsDeps, checkConnections } from './checks/connections.ts';
import { checkObsStream, type ObsStreamDeps } from './checks/obsStream.ts';
import { checkOverlays, type OverlaysDeps } from './checks/overlays.ts';
import { checkPrograms } from './checks/programs.ts';
import { checkRewards, type RewardsDeps } from './checks/rewards.ts';
import { checkSimulcast, type SimulcastDeps } from './checks/simulcast.ts';
import { checkSpeech, type SpeechDeps } from './checks/speech.ts';
import { checkSystem, type SystemDeps } from './checks/system.ts';
import { checkTips, type TipsDeps } from './checks/tips.ts';
import { type Facts, type FactsDeps, gatherFacts } from './facts/index.ts';

export { createAudioProbe } from './audioProbe/index.ts';
export { createRequiredApps, type RequiredApps } from './requiredApps/index.ts';
export { createOverlayWaker } from './wakeOverlays.ts';

/**
 * `isOnAir` is left out because the speech group fills it from `isLive`, so callers pass that
 * dependency once.
 */
type Deps = FactsDeps &
  ConnectionsDeps &
  TipsDeps &
  SendingDeps &
  Omit<SpeechDeps, 'isOnAir'> &
  RewardsDeps &
  OverlaysDeps &
  AudioDeps &
  ObsStreamDeps &
  SimulcastDeps &
  ActionsDeps &
  SystemDeps;

interface Options {
  /** Speaks a test line, unless the streamer is live. */
  audible: boolean;
  /** How long OBS's frames are counted. */
  lagMs?: number;
}

/** Goes through all that a stream depends on. It reads, and changes nothing. */
export function createPreflight(deps: Deps) {
  /** In the order of the report. */
  const GROUPS: readonly [id: string, title: string, check: (facts: Facts & Options, add: Add) => unknown][] =
    [
      [
        'connections',
        msg('Platform connections'),
        (facts, add) => {
          // The block returns nothing, so the run can't wait for these two: a check that they add
          // later could miss the summary.
          checkConnections(deps, facts, add);
          checkTips(deps, add);
        },
      ],
      ['bot', msg('Sendaro Bot chat sending'), (...run) => checkSending(deps, ...run)],
      ['tts', msg('Text to speech'), (...run) => checkSpeech({ ...deps, isOnAir: deps.isLive }, ...run)],
      ['rewards', msg('Channel points & song requests'), (...run) => checkRewards(deps, ...run)],
      ['programs', msg('Required programs'), (...run) => checkPrograms(deps, ...run)],
      ['overlays', msg('OBS & overlays'), (...run) => checkOverlays(deps, ...run)],
      ['audio', msg('Audio & sounds'), (...run) => checkAudio(deps, ...run)],
      ['obsstream', msg('Sound and picture in OBS'), (...run) => checkObsStream(deps, ...run)],
      ['simulcast', msg('Sending your stream'), (...run) => checkSimulcast(deps, ...run)],
      ['actions', msg('Actions'), (...run) => checkActions(deps, ...run)],
      ['system', msg('System'), (...run) => checkSystem(deps, ...run)],
    ];

  async function check(options: Options): Promise<PreflightReport> {
    const startedAt = Date.now();
    const facts = { ...(await gatherFacts(deps)), ...options };
    // Without `obs.has` this group is missing from the report altogether, rather than there and
    // empty.
    const asked = GROUPS.filter(([id]) => id !== 'obsstream' || facts.obs.has);
    // The groups run in parallel, yet Promise.all keeps their order. One check that throws fails
    // the whole run.
    const groups = await Promise.all(
      asked.map(async ([id, title, look]): Promise<PreflightGroup> => {
        // Each group has a list of its own, so parallel checks can't mix their lines.
        const { checks, add } = createChecks();
        await look(facts, add);
        return { id, title, checks };
      }),
    );
    const ranAt = Date.now();
    return { ranAt, durationMs: ranAt - startedAt, live: facts.live, summary: summaryOf(groups), groups };
  }

  let running: Promise<PreflightReport> | null = null;
  let last: PreflightReport | null = null;

  return {
    /** Whoever asks while one runs gets the answer of that one. */
    run(options: Options) {
      // The options of whoever joins are dropped: a silent request during an audible run gets the
      // audible report.
      running ??= check(options)
        .then(report => {
          last = report;
          return report;
        })
        .finally(() => {
          // Also after a failure, or later calls would get the same rejected promise again. `last`
          // then keeps the earlier report.
          running = null;
        });
      return running;
    },
    // Null until a first run has succeeded.
    last: () => last,
  };
}
export type Preflight = ReturnType<typeof createPreflight>;
