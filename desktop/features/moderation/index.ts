import type { Translate } from '#shared/platforms/capabilities.ts';
import type { CreateMessage } from '../../connectors/languageModel.ts';
import type { HubFeatures } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import {
  checkAutoMod,
  isBound,
  judgedRank,
  type ModState,
  type RankOptions,
  resolveModAction,
} from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';
import { createAiMod } from './aiMod/index.ts';
import { type ActingDeps, createApplyAction } from './applyAction.ts';
import { createRehearsal, type SavedLines } from './rehearsal.ts';

export { moderateOnPlatform } from './onPlatform.ts';
export { createShield, type Shield } from './shield.ts';

/** What is not judged while so many answers are out is never judged: a flood must not become a flood of requests. */
const IN_FLIGHT_MAX = 4;

interface Deps extends ActingDeps {
  store: Pick<Store, 'settings' | 'twitchBotAuth'>;
  /** Permits and offenses, which moderators change by command. */
  modState: ModState;
  rankOptions: () => RankOptions;
  /** Null in copies that have no language model. */
  createMessage: CreateMessage | null;
  savedLines: SavedLines;
  t: Translate;
}

/** Keeps the chat clean by the streamer's rules, and by a language model where they want one. */
export function createModeration(deps: Deps) {
  const { store, modState, rankOptions, createMessage, savedLines, t } = deps;
  const applyAction = createApplyAction(deps);
  const ai = createMessage && createAiMod({ createMessage, t });
  let inFlight = 0;

  const settings = () => store.settings.sendaroBot;
  const judging = () => ({
    ...rankOptions(),
    autoMod: settings().autoMod,
    state: modState,
    names: { botLogin: store.twitchBotAuth.user?.login },
  });

  return {
    checkAutoMod(message) {
      const verdict = settings().enabled ? checkAutoMod(message, judging()) : null;
      return verdict === 'exempt' ? null : verdict;
    },
    async checkAiMod(message) {
      const { enabled, autoMod } = settings();
      if (!ai || !enabled || !autoMod.ai.enabled || !autoMod.ai.apiKey.trim()) return null;
      const rank = judgedRank(message, judging());
      if (typeof rank !== 'number' || !isBound(rank, autoMod.ai)) return null;
      // Only a look: the permit is for a link.
      if (modState.holdsPermit(message) || inFlight >= IN_FLIGHT_MAX) return null;
      inFlight++;
      try {
        return await ai.moderate(String(message.text), autoMod.ai);
      } catch (error) {
        console.warn('[bot/aimod] a line was not judged:', (error as Error).message);
        return null;
      } finally {
        inFlight--;
      }
    },
    resolveAiAction: message => resolveModAction('ai', settings().autoMod.ai, message, judging()),
    apply: (...given) => void guard('bot/automod', 'apply', () => applyAction(...given)),

    ...createRehearsal({ settings, judging, ai, savedLines }),
  } satisfies HubFeatures['moderation'] & Record<string, unknown>;
}
export type Moderation = ReturnType<typeof createModeration>;
