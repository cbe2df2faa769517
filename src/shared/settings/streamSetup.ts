/** What steers the stream around the overlays: the simulcast, OBS, sessions, statistics and links outward. */
import { everyPlatform } from './rules.ts';

/** Whether the service's website may change settings, or only show them. */
export const cloudRemote = { allowEdits: true };

/** The chat view that guests watch on the web. Both texts are made when sharing is first switched on. */
export const chatShare = {
  enabled: false,
  /** Part of the guests' address. */
  room: '',
  /** Needed to publish; never sent to pages. */
  key: '',
};

export const dataLog = {
  /** The chat-log folder; empty: beside the settings. */
  location: '',
  /** 0 keeps every diagnostic log. */
  diagnosticLogDays: 30,
};

export const obsControl = {
  showOnHome: true,
  dropWarnPct: 5,
  allowStartFromActions: true,
  allowStopFromActions: false,
};

/** Where and how the simulcast runs. Its destinations and their keys stand outside `settings`. */
export const relay = {
  /** "cloud" or "pc", and who last chose it. */
  where: 'cloud',
  whereBy: '',
  enabled: false,
  /** What sends the stream: "obs" for any program on a computer, "phone" or "video". */
  ingestSource: 'obs',
  ingestApp: 'obs',
  phoneApp: '',
  /** "plugin", "main" or "manual"; empty until the streamer picks one. */
  obsMode: '',
  /** Hold the platforms on the BRB clip while the stream is gone. */
  protection: false,
  protectionHoldMin: 5,
  /** Reminders of the pre-stream check that the streamer has hidden. */
  hiddenChecks: [] as string[],
  youtubeAuto: true,
  youtubePrivacy: 'public',
  /** Empty: the last stream's title. */
  youtubeTitle: '',
};

export const sendaro = {
  /** Which signal starts a stream session: "auto", "twitch", "obs" or "platforms". */
  sessionSource: 'auto',
  /** Platforms that count in the viewer total. */
  viewerTotal: everyPlatform(true),
};

export const analytics = {
  defaultChannel: '',
  claudeNarrativeEnabled: false,
  claudeApiKey: '',
  claudeModel: 'claude-opus-4-7',
};

export const integrations = {
  /** The paired Philips Hue bridge. `bridgeId` is that of its certificate, where it has one. */
  hue: { bridgeIp: '', username: '', bridgeId: '' },
};
