import type { RelayStatus } from '#shared/contract/relay.ts';
import type { LiveState } from '#shared/live.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { SettingsPatch } from '#shared/settings/index.ts';
import type { TwitchActions } from '../../../adapters/index.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import type { Store } from '../../../store/index.ts';
import type { Shield } from '../../moderation/index.ts';
import type { Music } from '../../music/index.ts';
import type { ObsStream } from '../../obs/index.ts';
import type { Speech } from '../../speech/index.ts';
import type { Polls } from '../../widgets/polls/index.ts';
import type { StreamTimers } from '../../widgets/timers/index.ts';
import type { Wheel } from '../../widgets/wheelSpin.ts';

/** The simulcast that sends the stream, on this PC or in the cloud. */
export interface DeckRelay {
  /** Null where nobody answers. */
  status(): Promise<Partial<RelayStatus> | null>;
  /** One of the streamer's destinations, by its id. */
  enable(id: string, enabled: boolean): Promise<unknown>;
  /** The platforms get what they were kept from during a private test. */
  endTest(): Promise<unknown>;
  stopVideo(): Promise<unknown>;
  /** On every platform: what sent the stream is gone, or is a phone that the cloud can cut off. */
  end(): Promise<unknown>;
}

/** What the deck may use of the rest of the app. */
export interface Handed {
  keeper: Keeper;
  store: Pick<Store, 'settings'>;
  saveSettings(patch: SettingsPatch): void;
  obs: ObsWs;
  stream: Pick<ObsStream, 'getStatus' | 'start' | 'stop'>;
  relay: DeckRelay;
  live: () => LiveState;
  twitch: Pick<
    TwitchActions,
    'getChatSettings' | 'setChatMode' | 'clearChat' | 'createClip' | 'createMarker'
  > & {
    isSignedIn(): boolean;
  };
  shield: Shield;
  speech: Pick<Speech['queue'], 'skip' | 'stop' | 'size' | 'current'>;
  music: Pick<Music, 'turn' | 'isSignedIn' | 'isPlaying'> & { skip(): Promise<unknown> };
  wheel: Pick<Wheel, 'spin' | 'isSpinning'>;
  polls: Pick<Polls, 'getState' | 'startChatPoll' | 'endChatPoll'>;
  timers: Pick<StreamTimers, 'list' | 'control'>;
  /** By its id, as a button of the app does. */
  runAction(id: string): boolean;
  clearOverlay(): void;
  openAppPage(page: string): void;
  t: Translate;
}
