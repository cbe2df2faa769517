import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { Store } from '../../store/index.ts';
import type { Audience } from '../audience/index.ts';
import type { ChatBuffers } from '../chatBuffers.ts';
import type { HubFeatures } from '../features.ts';
import type { Tell } from '../joining.ts';
import type { Outbound } from '../outbound/index.ts';
import type { Quietly } from '../quietly.ts';
import type { RecentEvents } from '../recentEvents.ts';

/** Answered by a step after which nothing more may happen to the message. */
export const END = Symbol('the end of the road');

/** What earlier steps found out for later ones. */
export interface Found {
  /** The account's cloud bot answers on this platform, and ours stands down. */
  cloudBot: boolean;
}

/** One stop on the road of every message, which is changed in place and never copied. `END` is its last one. */
export type Step = (message: ShownMessage, found: Found) => unknown;

export interface RoadDeps {
  store: Pick<
    Store,
    'settings' | 'twitchAuth' | 'youtubeAuth' | 'kickAuth' | 'connections' | 'updateSettings'
  >;
  features: Partial<HubFeatures>;
  tell: Tell;
  broadcast: Broadcast;
  broadcastSettings: () => void;
  buffers: ChatBuffers;
  audience: Pick<Audience, 'count'>;
  outbound: Pick<Outbound, 'echoes' | 'cloudBotCovers' | 'isBot'>;
  recentEvents: Pick<RecentEvents, 'record'>;
  logTrigger: (line: string) => void;
  quietly: Quietly;
  /** One console line per message, for looking into speech. */
  verbose: boolean;
}

export const isEvent = (message: ShownMessage) => message.kind === 'event';
/** A test must never change the streamer's real numbers. */
export const isReal = ({ simulated, _test }: ShownMessage) => !simulated && !_test;
