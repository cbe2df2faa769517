import type { DeckStatus } from '#shared/contract/deck.ts';

export type SetupStep =
  /** The page is open on the service's website. */
  | 'web'
  | 'loading'
  | 'update'
  | 'ready'
  /** The plugin is there, and Elgato's program isn't open. */
  | 'open'
  /** Elgato's program has asked the streamer. */
  | 'waiting'
  | 'add'
  /** This copy of the app came without the plugin. */
  | 'missing'
  | 'noApp';

/** What stands between the streamer and lit keys. */
export function deckSetupStep(status: DeckStatus | 'web' | null, isWaiting: boolean): SetupStep {
  if (status === 'web') return 'web';
  if (!status) return 'loading';
  if (status.needsUpdate) return 'update';
  if (status.connected) return 'ready';
  if (status.installed) return 'open';
  if (!status.appFound) return 'noApp';
  if (!status.canInstall) return 'missing';
  return isWaiting ? 'waiting' : 'add';
}
