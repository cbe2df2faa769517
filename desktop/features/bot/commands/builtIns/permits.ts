/*
 * Lets a moderator allow one viewer a link for a while, or reset the offenses counted against one.
 * Both commands find the viewer first and then act on the id, while the reply uses the name.
 */
import type { Words } from '#shared/amountWords.ts';
import type { ModState } from '../../../../platforms/botRules/index.ts';
import type { Store } from '../../../../store/index.ts';
import type { Handler } from '../call.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  modState: Pick<ModState, 'grantPermit' | 'clearOffenses'>;
  viewerWords: Pick<Words, 't'>;
}

/** How moderators overrule the automatic moderation. */
export const createPermitCommands = ({ store, modState, viewerWords: { t } }: Deps) =>
  ({
    permit({ called: command, argument, isMod, viewer }) {
      if (!isMod) return t('Only mods can permit.');
      const target = viewer(argument);
      if (!target) return t('Usage: {command} <user>', { command });
      // A missing setting or 0 means 60 seconds, and anything shorter than 5 is raised to 5. The
      // reply names the same number that was granted.
      const seconds = Math.max(5, store.settings.sendaroBot.autoMod.permitSeconds || 60);
      modState.grantPermit(target.id, seconds);
      return t('@{user} may post a link ({seconds}s).', { user: target.name, seconds });
    },
    pardon({ called: command, argument, viewer }) {
      const target = viewer(argument);
      if (!target) return t('Usage: {command} <user>', { command });
      modState.clearOffenses(target.id);
      return t("@{user}'s offense count was reset.", { user: target.name });
    },
  }) satisfies Record<string, Handler>;
