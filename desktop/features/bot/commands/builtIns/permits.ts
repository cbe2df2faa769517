import type { ModState } from '../../../../platforms/botRules/index.ts';
import type { Store } from '../../../../store/index.ts';
import type { Handler } from '../call.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  modState: Pick<ModState, 'grantPermit' | 'clearOffenses'>;
}

/** How moderators overrule the automatic moderation. */
export const createPermitCommands = ({ store, modState }: Deps) =>
  ({
    permit({ called, argument, isMod, viewer }) {
      if (!isMod) return 'Only mods can permit.';
      const target = viewer(argument);
      if (!target) return `Usage: ${called} <user>`;
      const seconds = Math.max(5, store.settings.sendaroBot.autoMod.permitSeconds || 60);
      modState.grantPermit(target.id, seconds);
      return `@${target.name} may post a link (${seconds}s).`;
    },
    pardon({ called, argument, viewer }) {
      const target = viewer(argument);
      if (!target) return `Usage: ${called} <user>`;
      modState.clearOffenses(target.id);
      return `@${target.name}'s offense count was reset.`;
    },
  }) satisfies Record<string, Handler>;
