import type { ObsLinkStatus, ObsStreamStatus } from '#shared/contract/obs.ts';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import type { ReportSummary } from '#shared/contract/relayReport.ts';
import type { StreamPhase } from '#shared/live.ts';
import type { HomeConnectionRow } from '../../connectionRows.ts';

export type Named = Pick<HomeConnectionRow, 'key' | 'label'> &
  Partial<Pick<HomeConnectionRow, 'on' | 'state'>>;

export type ObsView = ObsStreamStatus & { running: boolean | null; kind: ObsLinkStatus['kind'] };

/** What is known of the stream, its programs and its platforms. */
export interface StreamFacts {
  /** How the stream stands, as the hub's record has it. */
  phase: StreamPhase;
  /** The system has a network. */
  online: boolean;
  relayOn: boolean;
  relay: FullRelayStatus | null;
  /** OBS is on another PC, and what it sends to this one's address stays there. */
  isOutOfReach: boolean;
  /** A stream runs, and nothing of it comes in here. */
  isPassedBy: boolean;
  /** A phone's stream goes to the cloud alone, and that is switched off. */
  isPhoneKeptOut: boolean;
  /** What the streamer streams with sends to the relay. */
  isFed: boolean;
  /** Questions in a row that the relay left unanswered. */
  relayFails: number;
  /** When the PC last answered, once the website gets no word from it any more; else 0. */
  silentSince: number;
  /** The relay in the cloud wants a sign-in. */
  signedOut: boolean;
  /** Null before the first answer, and while OBS isn't to be seen here. */
  obs: ObsView | null;
  /** It was closed in the middle of the stream, and sends nothing since. */
  isObsLost: boolean;
  /** Only the link to it broke then. */
  isLinkLost: boolean;
  broken: readonly Named[];
  refused: readonly Named[];
  readyChat: readonly Named[];
  onAir: readonly Named[];
  phone: boolean;
  /** The streamer streams with OBS, the one program that can be opened and steered from here. */
  isObsApp: boolean;
  /** What sends the stream, as a sentence names it. */
  who: string;
  /** What is written on that program's own button. */
  startWord: string;
  /** From how many lost frames on the connection counts as unsteady. */
  dropWarnPct: number;
  /**
   * The cloud ends the stream, whatever sends it there. Null where a program on this PC is asked, and false where none
   * can be: on the service's website.
   */
  endsInCloud: boolean | null;
  /** Nobody has written anything yet. */
  quiet: boolean;
}

/** One look at all that the card knows. */
export interface MomentInputs extends StreamFacts {
  now: number;
  liveMs: number;
  /** Of the last stream; 0 when there was none. */
  endedAt: number;
  endedMs: number;
  /** It broke off, and nobody ended it. */
  brokeOff: boolean;
  /** Only where nobody here saw the end. */
  lastReport: ReportSummary | null;
  /** Nothing of what a stream needs is left to do. */
  isAllClear: boolean;
}

/** What a button does. */
export type MomentAct =
  | { act: 'start' | 'stop' | 'openObs' | 'retryTools' | 'setup' | 'recap' | 'forgetEnd' }
  /** Of a private test: it becomes a stream for everybody, or won't begin. */
  | { act: 'endTest' | 'cancelTest' }
  /** The box that takes it, beside that of the address. */
  | { act: 'obsPassword' }
  /** Presses YouTube's own button for one broadcast. */
  | { act: 'youtube'; id: string }
  /** The list, or one view of it. */
  | { act: 'platforms'; view?: string };

export type MomentAction = MomentAct & {
  label: string;
  /** Asks for a second click. */
  confirm?: string;
  disabled?: boolean;
};

/** Of a stream that runs. */
export interface Trouble {
  sub: string;
  /** The same in a few words. */
  pill: string;
  primary?: MomentAction;
}

export type MomentKey =
  | 'loading'
  | 'offline'
  | 'test'
  | 'unseen'
  | 'starting'
  | 'live'
  | 'livetrouble'
  | 'notstarted'
  | 'signedout'
  | 'unreachable'
  | 'ended'
  | 'toolsfailed'
  | 'new'
  | 'signin'
  | 'refused'
  | 'obsunreached'
  | 'obs'
  | 'needskey'
  | 'tools'
  | 'relayoff'
  | 'unfed'
  | 'nowhere'
  | 'nothing'
  | 'ready';

export interface MomentView {
  key: MomentKey;
  /** Looks like a stream that is on air. */
  on?: true;
  title?: string;
  sub?: string;
  dot?: 'starting' | 'live' | 'warn';
  timer?: string;
  pill?: string;
  /** The sentence is read out. */
  warn?: boolean;
  primary?: MomentAction;
  secondary?: MomentAction;
  /** Ends the moment itself. */
  dismiss?: MomentAction;
  note?: string;
  /** The platforms to go live on can be chosen. */
  dest?: boolean;
  /** What stands below: the stream's numbers, nothing, or else what is still missing. */
  box?: 'stats' | 'nothing';
  /** The community may know more. */
  help?: true;
  /** Where OBS's own stream goes. */
  whereKey?: string;
}
