import type { Leaves } from '#shared/flatten.ts';
import type { PublicDestination, RelayDestination } from '#shared/relay/destinations.ts';
import type { VideoSchedule } from '#shared/relay/videoStartTimes.ts';
import type { Edit, Place } from '#shared/settings/edits.ts';
import type { Settings, SettingsPatch, SettingsTree } from '#shared/settings/index.ts';
import type { RelayVideo } from '#shared/settings/signIns.ts';
import type { PictureFolder } from '../media/index.ts';

type Relay = SettingsTree['relay'];

export type { Settings } from '#shared/settings/index.ts';

/**
 * The one owner of `config.json`. The getters answer the live objects: a module may change them in place and
 * then call `persist`.
 */
export interface Store extends Readonly<Omit<SettingsTree, 'meta'>> {
  /** Loads the tree; called once at start, before anything reads from it. */
  init(): void;
  /** Tells the persist listeners and writes within 200 ms. */
  persist(): void;
  /** The same for what follows chat: within a second. */
  persistSoon(): void;
  /** Writes now what is still waiting; the file is on disk when it returns. False when it couldn't be written. */
  flushNow(): boolean;
  /** The path of `config.json`; null before `init`. `backups`, `logs` and the other folders lie beside it. */
  filePath(): string | null;
  /** How often `config.json` was written in this run. */
  _writeCount(): number;
  /** Writes what is waiting and lets go of the process. */
  close(): void;

  /** Runs on every change, before it is written. */
  onPersist(listener: () => void): void;
  /** Hears the top-level keys of `settings` that a save touched. Answers its removal. */
  onSettingsChange(listener: (keys: string[]) => void): () => void;
  /** The one listener that is shown what a save touched, before and after, as flat paths without secrets. */
  onSettingsSaved(listener: ((before: Leaves, after: Leaves) => void) | null): void;

  readonly all: SettingsTree;
  /** When this install started, in milliseconds; null when nobody knows. */
  readonly joinedAt: number | null;
  /** The overlay pictures; null before `init`. */
  readonly pictures: PictureFolder | null;

  /** The one way to change `settings` from outside: unmasked, cleaned, then merged member by member. */
  updateSettings(patch: SettingsPatch): void;
  /** The whole of `settings` anew: what `next` lacks falls back to its default. */
  replaceSettings(next: SettingsPatch): void;
  /** The settings with every overlay picture back inside, for a backup. */
  settingsWithPictures(): Settings;
  /** The settings as pages may see them: without secrets, and with short addresses for sounds and pictures. */
  safeSettings(): Settings;
  /** The same as JSON, in pieces. A large tree takes a fraction of the time that encoding it anew would. */
  settingsJson(): Buffer[];
  /** What has changed in them since the last call, for pages that had all before. */
  settingsEdits(): Edit[];
  /** What pages may see at one place of them. */
  shownAt(place: Place): unknown;
  /** A web request as a page sends it, with its keys. */
  withKeys<T extends object>(request: T): T;
  /** The places of secrets, such as "twitchAuth.tokens", that didn't open when the file was read. */
  stillSealed(): string[];
  /** A part of a copy of `config.json`, with every secret in the clear that opens on this PC. */
  unsealed<T>(part: T): T;
  /** A sound or picture that the settings hold, by the end of its short address. */
  storedFile(name: string): { type: string; bytes: Buffer } | null;
  /** A copy of what goes into a frame, with the short addresses of such sounds and pictures. */
  inFrame<T>(frame: T): T;
  /** The connections as pages may see them. */
  safeConnections(): SettingsTree['connections'];

  updateConnections(
    patch: { [P in keyof SettingsTree['connections']]?: Partial<SettingsTree['connections'][P]> },
  ): void;
  updateTwitchAuth(patch: Partial<SettingsTree['twitchAuth']>): void;
  updateTwitchBotAuth(patch: Partial<SettingsTree['twitchBotAuth']>): void;
  updateSpotifyAuth(patch: Partial<SettingsTree['spotifyAuth']>): void;
  updateYoutubeAuth(patch: Partial<SettingsTree['youtubeAuth']>): void;
  updateInstagramAuth(patch: Partial<SettingsTree['instagramAuth']>): void;
  updateKickAuth(patch: Partial<SettingsTree['kickAuth']>): void;
  updateRumble(patch: Partial<SettingsTree['rumble']>): void;
  updateKofi(patch: Partial<SettingsTree['kofi']>): void;
  updateDonations(
    patch: { [P in keyof SettingsTree['donations']]?: Partial<SettingsTree['donations'][P]> },
  ): void;

  /** Each answers what was stored, cleaned. */
  setRelayDestinations(list: unknown): RelayDestination[];
  setRelayStartsWithPlatform(on: boolean): void;
  setRelayObsBackup(backup: Relay['obsBackup']): void;
  setRelayBrb(brb: Relay['brb']): void;
  setRelayVideos(list: unknown): RelayVideo[];
  setRelayVideoPlan(plan: unknown): void;
  setRelayVideoSchedules(list: unknown): VideoSchedule[];
  setRelayCloud(link: unknown): Relay['cloud'];
  getRelayDestinationsPublic(): PublicDestination[];
}
