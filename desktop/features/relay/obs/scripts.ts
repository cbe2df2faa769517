import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { membersOf, toNumber, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../../lib/guard.ts';

const FRESH_MS = 15_000;

/** Older set-ups send with these. OBS runs them, and each writes every few seconds how it is doing. */
const SCRIPTS = [
  { id: 'relay', name: 'Sendaro Twitch tool', file: 'sendaro-relay.lua', status: 'obs-script.json' },
  {
    id: 'vertical',
    name: 'Sendaro Vertical tool',
    file: 'sendaro-vertical.lua',
    status: 'obs-vertical.json',
  },
] as const;

/** The two scripts in OBS that took the stream to the relay before there was a plugin. None comes with the app any more. */
export function createObsScripts({ userDataDir, server }: { userDataDir: string; server: string }) {
  function read(id: (typeof SCRIPTS)[number]['id']) {
    const { file, status } = SCRIPTS.find(script => script.id === id)!;
    const told = membersOf(
      orElse(null, () => JSON.parse(readFileSync(join(userDataDir, 'relay', status), 'utf8'))),
    );
    const running = Date.now() - (toNumber(told.at) || 0) * 1000 < FRESH_MS;
    const text = (name: string) => toText(told[name]);
    /** Of no interest once it is gone. */
    const now = (name: string) => (running ? text(name) : '');
    const common = {
      path: join(userDataDir, 'obs', file),
      running,
      version: text('version'),
      sending: running && told.sending === true,
      reconnecting: running && told.reconnecting === true,
      error: now('error'),
      encoder: text('encoder'),
      wrongServer: now('server') === server ? '' : now('server'),
      expectedServer: server,
    };
    return { told, text, now, common };
  }

  return {
    relay(): NonNullable<RelayStatus['obsScript']> {
      const { told, text, common } = read('relay');
      return { ...common, client: text('client'), auto: told.auto !== false };
    },
    vertical(): NonNullable<RelayStatus['obsVertical']> {
      const { text, now, common } = read('vertical');
      const key = now('key');
      return {
        ...common,
        size: text('size'),
        picture: text('picture'),
        wrongKey: key === 'vertical' ? '' : key,
      };
    },
    versions: () =>
      SCRIPTS.map(({ id, name, file }) => {
        const { running, version } = read(id).common;
        return { id, name, file, running, loaded: version, bundled: '' };
      }),
  };
}
