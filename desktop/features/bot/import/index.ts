import { toText } from '#shared/settings/rules.ts';
import { customCommand } from '#shared/settings/sendaroBot/commands.ts';
import type { ServiceAddresses } from '../../../connectors/serviceAddresses.ts';
import { askOutside } from '../../../lib/outside.ts';
import { triggerOf, unknownTokens } from '../../../platforms/botRules/index.ts';
import type { Store } from '../../../store/index.ts';
import type { CustomCommands, NewCommand } from '../commands/customCommands.ts';
import { readCommands } from './read.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  custom: CustomCommands;
  addresses: Pick<ServiceAddresses, 'nightbot'>;
}

interface Request {
  source?: unknown;
  data?: unknown;
  /** The streamer's own for Nightbot. */
  token?: unknown;
}

/** Takes over the commands that a streamer had in another bot. */
export function createCommandImport({ store, custom, addresses }: Deps) {
  async function fromNightbot(token: string) {
    const { ok, status, text, body } = await askOutside(`${addresses.nightbot}/1/commands`, {
      headers: { authorization: `Bearer ${token}`, accept: 'application/json' },
    }).catch((error: Error) => {
      throw (error.cause as Error | undefined)?.name === 'TimeoutError' ? new Error('timeout') : error;
    });
    if (!ok) throw new Error(`HTTP ${status}: ${text.slice(0, 200)}`);
    if (body === null) throw new Error('bad JSON from provider');
    return body;
  }

  function namesInUse() {
    const builtIns = Object.values(store.settings.sendaroBot.commands);
    const names = [
      ...builtIns.flatMap(({ name, aliases }) => [name, ...aliases]),
      ...custom.list().map(({ name }) => name),
    ];
    return new Set(names.map(triggerOf));
  }

  /** Fails with the reason that Nightbot gives. */
  return async function importCommands({ source: given, data, token }: Request) {
    const source = toText(given).toLowerCase() || 'text';
    const key = source === 'nightbot' ? toText(token).trim() : '';
    const found = readCommands(source, key ? await fromNightbot(key) : data);

    const taken = namesInUse();
    const fresh: NewCommand[] = [];
    for (const command of found) {
      if (taken.has(command.name)) continue;
      taken.add(command.name);
      // As much of it as is kept: a file may hold megabytes.
      const { response } = customCommand(command)!;
      // It would post half a sentence.
      fresh.push({ ...command, enabled: unknownTokens(response).length === 0 });
    }
    const imported = custom.add(fresh);
    return {
      total: found.length,
      imported,
      skipped: found.length - fresh.length,
      dropped: fresh.length - imported,
      off: fresh
        .slice(0, imported)
        .filter(({ enabled }) => !enabled)
        .map(({ name }) => name),
    };
  };
}
export type ImportCommands = ReturnType<typeof createCommandImport>;
