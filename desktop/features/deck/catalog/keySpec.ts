import type { DeckFlash, DeckKeySettings } from '#shared/contract/deck.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { IconName } from '../keyArt/icons.ts';
import type { DeckState } from './deckState.ts';

/**
 * The same in every theme: "on" is live or switched on, "accent" the scene on screen, "danger" ends or mutes something,
 * "warn" waits for the streamer, and "dim" can't be used now.
 */
export type Tone = 'idle' | 'on' | 'accent' | 'danger' | 'warn' | 'dim';

export type KeyGroup =
  'stream' | 'platforms' | 'obs' | 'chat' | 'highlights' | 'tts' | 'music' | 'fun' | 'actions' | 'page';

/** What a key shows. */
export interface DeckKeySpec {
  icon?: IconName;
  /** A platform whose mark is drawn in place of an icon. */
  brand?: string;
  brandOff?: boolean;
  /** The platform whose chat the key acts on. */
  badge?: string;
  /** Big text in place of a picture. */
  value?: string;
  /** A scene's place in OBS, from 1. */
  num?: number;
  label: string;
  status?: { text: string; tone: Tone };
  tone?: Tone;
  lit?: boolean;
  group?: KeyGroup;
  /** What remains of the time for a second press, from 1 to 0. */
  progress?: number;
}

/** With what the caller keeps of the last presses. */
export interface ShownSettings extends DeckKeySettings {
  confirm?: number;
  flash?: DeckFlash | null;
}

export interface LookedAt {
  state: DeckState;
  settings: ShownSettings;
  t: Translate;
}

export interface DeckKey {
  group: KeyGroup;
  name: string;
  icon: IconName;
  tip: string;
  /** What its settings offer to choose. */
  setting?: 'platform' | 'scene' | 'source' | 'action';
  /** It only shows something. */
  display?: true;
  look(at: LookedAt): DeckKeySpec;
  /** Its own look while the app is closed. */
  closed?(t: Translate): DeckKeySpec;
}
export type DeckKeys = Record<string, DeckKey>;
