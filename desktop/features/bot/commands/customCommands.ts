import {
  type CustomCommand,
  customCommand,
  customCommands as rule,
} from '#shared/settings/sendaroBot/commands.ts';
import type { Store } from '../../../store/index.ts';

export type NewCommand = Pick<CustomCommand, 'name' | 'response'> &
  Partial<Pick<CustomCommand, 'permission' | 'cooldownSec' | 'enabled'>>;

/** The streamer's own commands, as chat and the import change them. */
export function createCustomCommands(store: Pick<Store, 'settings' | 'updateSettings'>) {
  const list = () => store.settings.sendaroBot.customCommands;

  /** False when it couldn't be saved. */
  function persistCustom(customCommands: CustomCommand[]) {
    try {
      store.updateSettings({ sendaroBot: { customCommands } });
      return true;
    } catch (error) {
      console.warn('[bot] persist custom failed:', (error as Error).message);
      return false;
    }
  }

  return {
    list,
    persistCustom,
    /** How many more there may be. */
    room: () => rule.most - list().length,
    /** Answers how many of them are there now. */
    add(commands: readonly NewCommand[]) {
      const fitting = commands.slice(0, Math.max(0, rule.most - list().length));
      const made = fitting.map(command => customCommand(command)!);
      return made.length > 0 && persistCustom([...list(), ...made]) ? made.length : 0;
    },
  };
}
export type CustomCommands = ReturnType<typeof createCustomCommands>;
