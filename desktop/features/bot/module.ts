import type { ShownMessage } from '#shared/contract/hub.ts';

/** A part of the bot that follows chat and the stream by itself. One that fails costs the others nothing. */
export interface BotModule {
  /** Everything that was shown, lines and events alike. */
  onMessage?(message: ShownMessage): void;
  /** A line or event, unless the account's cloud bot answers on its platform. */
  noteChat?(message: ShownMessage): void;
  onStreamOnline?(): void;
  onSessionStart?(): void;
  onSessionEnd?(): void;
  /** At the start and after every save of the settings. */
  apply?(): void;
  stop?(): void;
}
