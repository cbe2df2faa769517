const MASKED = new Set([
  'password',
  'secret',
  'apiKey',
  'accessKeyId',
  'secretAccessKey',
  'authCookie',
  'twoFactorAuthCookie',
  'lastFmApiKey',
  'supabaseKey',
  'r2AccessKeyId',
  'r2SecretAccessKey',
  'claudeApiKey',
  'signApiKey',
]);

const SECRET_NAME =
  /(pass|password|secret|token|api[_-]?key|access[_-]?key([_-]?id)?|cookie|credential|signapikey|authorization)$/i;

/** Members that are secrets only where they stand: by the name of what holds them. */
const SECRET_IN: Record<string, readonly string[]> = {
  webhooks: ['url'],
  hue: ['username'],
  chatShare: ['key'],
  videoScheduler: ['supabaseUrl', 'supabaseKey'],
  destinations: ['key'],
  rumble: ['apiUrl'],
};

/** Records that are secrets as a whole. */
const SECRET_RECORDS: Record<string, string> = {
  twitchAuth: 'tokens',
  twitchBotAuth: 'tokens',
  spotifyAuth: 'tokens',
  youtubeAuth: 'tokens',
  kickAuth: 'tokens',
  instagramAuth: 'session',
  relay: 'obsBackup',
};

/** Of the two rules the wider one: what must not stand readable in a file. Items of a list stand under its name. */
export const isSecretText = (name: string, parent: string): boolean =>
  SECRET_NAME.test(name) || (Object.hasOwn(SECRET_IN, parent) && SECRET_IN[parent]!.includes(name));

export const isSecretRecord = (name: string, parent: string): boolean =>
  Object.hasOwn(SECRET_RECORDS, parent) && SECRET_RECORDS[parent] === name;

/** What pages see masked. */
export const isMasked = (name: string, parent: string): boolean =>
  MASKED.has(name) ||
  (name === 'url' && parent === 'webhooks') ||
  (name === 'username' && parent === 'hue') ||
  (name === 'key' && parent === 'chatShare');
