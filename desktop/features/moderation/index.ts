import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { toText } from '#shared/settings/rules.ts';
import type { CreateMessage } from '../../connectors/languageModel.ts';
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
import { callsCommand } from './callsCommand.ts';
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
  /** The giveaway's keyword: viewers were asked to type it. */
  isEntry: (message: ShownMessage) => boolean;
  /** Null in copies that have no language model. */
  createMessage: CreateMessage | null;
  savedLines: SavedLines;
  /** The account's own bot answers on this platform, and moderates there. */
  cloudCovers: (platform: string) => boolean;
  t: Translate;
}

/** Keeps the chat clean by the streamer's rules, and by a language model where they want one. */
export function createModeration(deps: Deps) {
  const { store, modState, rankOptions, isEntry, createMessage, savedLines, cloudCovers, t } = deps;
  const applyAction = createApplyAction(deps);
  const ai = createMessage && createAiMod({ createMessage, t });
  let inFlight = 0;

  const settings = () => store.settings.sendaroBot;
  const judging = () => ({
    ...rankOptions(),
    autoMod: settings().autoMod,
    state: modState,
    isCommand: (message: ShownMessage) => isEntry(message) || callsCommand(store.settings, message),
    names: { botLogin: store.twitchBotAuth.user?.login },
  });

  async function askModel(message: ShownMessage) {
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
  }
  const act = (...given: Parameters<typeof applyAction>) =>
    void guard('bot/automod', 'apply', () => applyAction(...given));

  return {
    /** By the streamer's rules. True when no page may see it. */
    takesDown(message: ShownMessage) {
      if (!settings().enabled || cloudCovers(message.platform)) return false;
      const verdict = checkAutoMod(message, judging());
      if (!verdict || verdict === 'exempt') return false;
      act(verdict, message);
      return verdict.action !== 'warn';
    },
    /** False where the reply repeats what the rules would take off: the bot would say it for its writer. */
    mayRepeat(message: Readonly<Record<string, unknown>>, reply: string) {
      const typed = toText(message.text).trim().replace(/^!\S+/, '');
      const said = reply.toLowerCase();
      const text = typed
        .split(/\s+/)
        .filter(word => said.includes(word.toLowerCase()))
        .join(' ');
      const repeated = { ...(message as ShownMessage), kind: 'chat', text, fragments: [] } as ShownMessage;
      // It was typed to be repeated.
      const state = { ...modState, lastMessage: () => undefined };
      const verdict = checkAutoMod(repeated, { ...judging(), state, isCommand: () => false, dryRun: true });
      return !verdict || verdict === 'exempt';
    },
    /** Once it is shown, since the model takes seconds. The removal then comes back through the platform. */
    async moderateByModel(message: ShownMessage) {
      if (cloudCovers(message.platform)) return;
      const verdict = await askModel(message);
      if (!verdict?.flagged) return;
      const { category: aiCategory, reason: aiReason } = verdict;
      // The viewer's next step on the ladder of the model's own rule.
      const action = resolveModAction('ai', settings().autoMod.ai, message, judging());
      act(action, message, { aiCategory, aiReason });
    },

    ...createRehearsal({ settings, judging, ai, savedLines }),
  };
}
export type Moderation = ReturnType<typeof createModeration>;
