import type { PlatformId } from '#shared/platforms/ids.ts';
import { queryPlatforms } from '#shared/platforms/list.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import { msg, t } from '../../../i18n/index.ts';

export const PLATFORMS: readonly PlatformId[] = queryPlatforms({
  kind: 'streaming',
  feature: 'events',
  order: 'chat',
}).map(({ id }) => id);

/** What can be left out of a chat: tips as well. */
export const FILTERED: readonly PlatformId[] = [...PLATFORMS, 'kofi'];

const WORDS: Readonly<Record<string, string>> = {
  connecting: msg('Connecting'),
  connected: msg('Connected'),
  disconnected: msg('Disconnected'),
  error: msg('Error'),
};
const TONES: Readonly<Record<string, string>> = {
  connecting: 'warning',
  connected: 'success',
  error: 'danger',
};

/** How a connection is doing, in a word and a colour, and whether it can be stopped. */
export const stateOf = ({ state = 'idle' }: Partial<ConnectionStatus> = {}) => ({
  word: t(WORDS[state] ?? msg('Off')),
  tone: TONES[state],
  isActive: state === 'connected' || state === 'connecting',
});
