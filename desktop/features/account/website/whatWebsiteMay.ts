/** What the service's website may ask of this PC. A path is judged without its query, and must match as a whole. */

const ID = '[A-Za-z0-9_-]+';
const FILE = '[A-Za-z0-9_.-]+';
const pathsOf = (...patterns: string[]) => patterns.map(pattern => new RegExp(`^/${pattern}$`));

/** What the app's pages show. Never the backup with passwords, nor anything that hands out a key. */
export const READS = pathsOf(
  'api/(build|config|live-state|platforms|updates|notifications|diagnostics)',
  'api/(metrics|stream-analytics|platform-analytics)/[A-Za-z0-9_\\-/.%:]*',
  'api/(goals|timers|polls|wheel|labels|shield|events/recent)',
  'api/stream-info(/categories|/category-match)?',
  'api/(actions/(history|types)|triggers/types|hotkeys/status|automod/log|chat-events/(log|waits)|simulate/status)',
  'api/alert-media',
  `alert-media/${FILE}`,
  // The settings name their sounds and pictures by it.
  `api/stored-files/${FILE}`,
  'api/alertbox/tts',
  'api/customscenes/avatar',
  'api/native-tts/(engines|queue|audio|lost-voices|voices/[a-z0-9_-]+)',
  'api/tts/(talkmodachi|ttsmonster)',
  'api/tts/[a-z]+/state',
  'api/(speakerbot|ttsmonster)/(status|voices)',
  'api/music/(state|log|redeem-reward/(current|list)|requests/state)',
  'api/spotify/(status|nowplaying|search-artist)',
  'api/twitch/(rewards|redemptions|chat/settings)',
  'api/bot/(giveaway|points/(top|people|search)|quotes|cloud)',
  'api/obs/(status|scenes|inputs|stream/status)',
  'api/(youtube|kick|instagram|facebook|rumble|tiktok-page|spotify|vrchat|hue)/status',
  'api/instagram/live-status',
  'api/tiktok/(catalog|topgifters)',
  'api/donations/config',
  'api/relay/(status|reports|presets|preflight|cloud|videos)',
  'api/preflight/(last|overlays|suggestions)',
  `api/datalog/(streams|stream/${ID}/messages)`,
  'api/backup/info',
  'api/commands-page/status',
  'api/viewer-notes/[a-z0-9_-]+/[^/]+',
  'api/video-scheduler(/status|/analytics/status|/tags/[a-z]+)?',
);

/** By method. What is saved in the settings is looked through edit by edit, or by whole sections from older pages. */
export const WRITES: Record<string, RegExp[]> = {
  POST: pathsOf(
    'api/settings',
    'api/(goals|timers)(/config)?',
    `api/(goals|timers)/${ID}(/[a-z-]+)?`,
    'api/(polls|predictions)/[a-z0-9/_-]+',
    'api/(wheel/spin|chat/clear|events/recent/clear|shield)',
    'api/simulate/[a-z/-]+',
    'api/chat/inject',
    'api/translation',
    // It runs with its steps as they are saved here.
    `api/actions/run/${ID}`,
    'api/native-tts/(test|skip|stop|clear|reset-gate)',
    'api/tts/[a-z]+/(toggle|enable|disable|cycle|audience/[a-z]+)',
    'api/(speakerbot|ttsmonster|talkmodachi)/test',
    'api/music/(skip|requests/[a-z/-]+)',
    `api/native-tts/remove/${ID}`,
    `api/twitch/(rewards|redemptions/${ID})`,
    'api/stream-info(/marker)?',
    'api/chat-events/send',
    `api/bot/(quotes|points/(adjust|same)|giveaway/[a-z-]+|timers/fire)(/${ID})?`,
    'api/automod/[a-z-]+',
    // Not the one that opens a window of the system.
    'api/notifications(/(?!open-)[a-z-]+)?',
    `api/notifications/${ID}/(read|dismiss)`,
    'api/viewer-notes/[a-z0-9_-]+/[^/]+',
  ),
  PATCH: pathsOf('api/settings', `api/(goals|timers)/${ID}`, `api/twitch/rewards/${ID}`),
  DELETE: pathsOf(
    `api/(goals|timers)(/${ID})?`,
    'api/actions/history',
    `api/alert-media/${FILE}`,
    `api/twitch/rewards(/${ID})?`,
    `api/bot/quotes/${ID}`,
  ),
};

/** Posted only while the cloud sends the stream: the service could do the same without this PC. */
export const CLOUD_POSTS = pathsOf('api/relay/end(/undo)?');

/**
 * Sections that the website neither sees nor changes: they run programs, press keys, read or write files, hold hosts
 * and keys, or move the stream. Its own switch is one of them.
 */
export const HIDDEN_SECTIONS: ReadonlySet<string> = new Set([
  ...['triggers', 'preflight', 'dataLog', 'relay', 'sendaro', 'obsControl', 'speakerBot', 'integrations'],
  ...['videoScheduler', 'chatShare', 'docks', 'cloudRemote', 'ttsmonster', 'talkmodachi', 'translator'],
  ...['vrChatOverlay', 'desktopChatOverlay', 'vrDashboard', 'analytics'],
]);

/** Speech that is played on this PC would only fill the line. */
export const SOUND_FRAMES: ReadonlySet<string> = new Set(['ttsAudio', 'ttsAudioChunk', 'nativeTtsAudio']);
