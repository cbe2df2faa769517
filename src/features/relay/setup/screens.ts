import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { msg } from '../../../i18n/index.ts';
import type { StepNumber } from './frame/index.ts';
import type { InstallState, SignInState } from './plugin/state.ts';

/**
 * How a stream gets to Sendaro. From OBS: to the cloud by the plugin or with a pasted server and key, or to this PC,
 * which takes none of another PC's. From any other program, and from a phone.
 */
export type Road = 'plugin' | 'paste' | 'here' | 'otherPc' | 'app' | 'phone';

/** What the guide goes by. */
export interface GuideFacts {
  /** Null for a phone that nobody takes a stream from on this PC. */
  road: Road | null;
  /** The guide was opened for a newer plugin. */
  isUpdate: boolean;
  places: readonly Pick<RelayDestinationStatus, 'enabled'>[];
  installState: InstallState;
  signInState: SignInState;
  /** How OBS sends to this PC; null until the streamer has picked. */
  mode: object | null;
  /** The one on the phone, once it is picked. */
  phoneApp: object | undefined;
  isConnected: boolean;
  /** Of the last test: "fixes", "passed", or "" without one. */
  outcome: string;
  isLive: boolean;
}

/** The button that leads on. */
export interface Onward {
  text: string;
  look: 'ui-btn' | 'ui-btn-secondary' | 'ui-btn-ghost';
  /** What is missing before it can be pressed. */
  why?: string;
  /** The next stream won't be a test. */
  skipsTest?: boolean;
}

interface GuideScreen {
  step: StepNumber;
  /** Missing for a screen that everybody sees. */
  roads?: readonly Road[];
  /** What is special about its button; null for none. */
  next?: (facts: GuideFacts) => Partial<Onward> | null;
}

/** All screens in their order. */
const SCREENS = {
  platforms: {
    step: 1,
    next({ places }) {
      if (places.length === 0) return { text: msg('Not ready? Test privately first'), look: 'ui-btn-ghost' };
      return places.some(({ enabled }) => enabled) ? {} : { look: 'ui-btn-secondary' };
    },
  },
  source: {
    step: 2,
    next: ({ road }) => (road ? {} : { why: msg('Pick what you stream with first.') }),
  },

  install: {
    step: 2,
    roads: ['plugin'],
    next({ installState }) {
      if (installState === 'ok') return {};
      return installState === 'old'
        ? { text: msg('Skip for now'), look: 'ui-btn-ghost' }
        : { text: msg("I've installed it"), look: 'ui-btn-secondary' };
    },
  },
  signin: {
    step: 2,
    roads: ['plugin'],
    next: ({ signInState }) =>
      signInState === 'other' ? { text: msg('Next anyway'), look: 'ui-btn-secondary' } : {},
  },

  open: { step: 2, roads: ['paste'] },
  paste: { step: 2, roads: ['paste'] },

  mode: {
    step: 2,
    roads: ['here'],
    next: ({ mode }) => (mode ? {} : { why: msg('Pick one of the three first.') }),
  },
  obs: { step: 2, roads: ['here'] },

  // Neither a test nor a stream gets here from another PC.
  otherPc: { step: 2, roads: ['otherPc'], next: () => null },

  form: { step: 2, roads: ['app'] },
  key: { step: 2, roads: ['app'] },

  phoneApp: {
    step: 2,
    roads: ['phone'],
    next: ({ phoneApp }) => (phoneApp ? {} : { why: msg('Pick your app first') }),
  },
  phoneStream: { step: 2, roads: ['phone'] },

  test: {
    step: 2,
    next({ isConnected, outcome }) {
      if (!isConnected && !outcome) {
        return { text: msg('Skip the test for now'), look: 'ui-btn-ghost', skipsTest: true };
      }
      return { look: outcome === 'fixes' ? 'ui-btn-secondary' : 'ui-btn' };
    },
  },
  live: { step: 3, next: ({ isLive }) => (isLive ? { text: msg('Finish: hide this guide') } : null) },
} as const satisfies Record<string, GuideScreen>;

export type Screen = keyof typeof SCREENS;
const screen = (id: Screen): GuideScreen => SCREENS[id];
const IDS = Object.keys(SCREENS) as Screen[];

export const stepOf = (id: Screen) => screen(id).step;

/** The screens that one streamer sees, in their order. */
export const routeOf = ({ road, isUpdate }: Pick<GuideFacts, 'road' | 'isUpdate'>) =>
  IDS.filter(id => {
    const { roads } = screen(id);
    return !roads || (road && roads.includes(road)) || (isUpdate && id === 'install');
  });

/** What leads on from a screen; null where nothing does. */
export function onwardFrom(id: Screen, facts: GuideFacts): Onward | null {
  const special = screen(id).next?.(facts);
  if (special === null) return null;
  const route = routeOf(facts);
  const following = route[route.indexOf(id) + 1];
  const text =
    following === 'test' ? msg('Next: test it') : following === 'live' ? msg('Next: go live') : msg('Next');
  return { text, look: 'ui-btn', ...special };
}

/** Where the streamer gets to: the screen they want, or the one before it that asks for something first. */
export function reach(wanted: Screen, facts: GuideFacts): Screen {
  const route = routeOf(facts);
  const before = route.slice(0, Math.max(0, route.indexOf(wanted)));
  return before.find(id => onwardFrom(id, facts)?.why) ?? (route.includes(wanted) ? wanted : 'source');
}

/** How far the second step is. */
export function progressOf(id: Screen, facts: GuideFacts) {
  if (stepOf(id) !== 2) return { part: 0, total: 0 };
  const parts = routeOf(facts).filter(one => stepOf(one) === 2);
  return { part: parts.indexOf(id) + 1, total: parts.length };
}
