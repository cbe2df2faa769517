import type { Call } from '#shared/chatCommands/calls.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { takesRedeems } from '#shared/music/rules.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { getPlatform } from '#shared/platforms/list.ts';
import { rolesOf } from '#shared/roles.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { CreateMessage } from '../../connectors/languageModel.ts';
import { guard } from '../../lib/guard.ts';
import {
  checkAutoMod,
  isBound,
  judgedRank,
  judgedText,
  type ModState,
  type RankOptions,
  resolveModAction,
} from '../../platforms/botRules/index.ts';
import { withoutRole } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import { createAiMod } from './aiMod/index.ts';
import { type ActingDeps, createApplyAction } from './applyAction.ts';
import { createRehearsal, type SavedLines } from './rehearsal.ts';

export { moderateOnPlatform } from './onPlatform.ts';
export { createShield, type Shield } from './shield.ts';

/** What is not judged while so many answers are out is never judged: a flood must not become a flood of requests. */
const IN_FLIGHT_MAX = 4;

interface Deps extends Omit<ActingDeps, 'isOn'> {
  store: Pick<Store, 'settings' | 'twitchBotAuth'>;
  /** Permits and offenses, which moderators change by command. */
  modState: ModState;
  /** Commands find somebody by name who has been met. */
  meet: (message: ShownMessage) => void;
  rankOptions: () => RankOptions;
  /** What follows the giveaway's keyword, which viewers were asked to type; undefined without it. */
  behindKeyword: (message: ShownMessage) => string | undefined;
  /** All of the app's commands that a line calls, for those that are read anew. */
  callsIn: (message: ShownMessage) => readonly Call[];
  /** Null in copies that have no language model. */
  createMessage: CreateMessage | null;
  savedLines: SavedLines;
  /** The account's own bot answers on this platform, and moderates there. */
  cloudCovers: (platform: string) => boolean;
  t: Translate;
}

/** Keeps the chat clean by the streamer's rules, and by a language model where they want one. */
export function createModeration(deps: Deps) {
  const { store, modState, meet, rankOptions, behindKeyword, callsIn } = deps;
  const { createMessage, savedLines, cloudCovers, t } = deps;
  const applyAction = createApplyAction({ ...deps, isOn });
  const ai = createMessage && createAiMod({ createMessage, t });
  let inFlight = 0;

  const settings = () => store.settings.sendaroBot;
  function isOn(platform: string) {
    const { enabled, platforms } = settings().autoMod;
    return enabled && own(platforms, platform) === true;
  }

  function behindCommand(message: ShownMessage, calls: readonly Call[]): string | null {
    const behind = behindKeyword(message);
    if (behind !== undefined) return behind;
    if (calls.length === 0) return null;
    if (calls.some(({ command }) => command.keepsText) && rolesOf(message).moderator) return '';
    // One command may be the beginning of another.
    return calls.reduce((most, { argument }) => (argument.length > most.length ? argument : most), '');
  }
  const judging = (message: ShownMessage, calls = callsIn(message)) => ({
    ...rankOptions(),
    autoMod: settings().autoMod,
    state: modState,
    behindCommand: behindCommand(message, calls),
    takesWords: calls.some(({ command }) => command.takesWords?.() !== false),
    asksForSong: calls.some(({ command }) => command.asksForSong),
    names: { botLogin: store.twitchBotAuth.user?.login },
  });

  /** For a line that the model is to judge; null for any other. */
  function rulesOfModel(message: ShownMessage, calls: readonly Call[]) {
    const { enabled, autoMod } = settings();
    if (!enabled || !autoMod.ai.enabled || !autoMod.ai.apiKey.trim()) return null;
    const rules = judging(message, calls);
    const rank = judgedRank(message, rules);
    return typeof rank === 'number' && isBound(rank, autoMod.ai) ? rules : null;
  }
  async function askModel(message: ShownMessage, calls: readonly Call[]) {
    const rules = ai && rulesOfModel(message, calls);
    if (!rules) return null;
    // Only a look: the permit is for a link.
    if (modState.holdsPermit(message) || inFlight >= IN_FLIGHT_MAX) return null;
    inFlight++;
    try {
      return await ai.moderate(judgedText(message, rules), rules.autoMod.ai);
    } catch (error) {
      console.warn('[bot/aimod] a line was not judged:', (error as Error).message);
      return null;
    } finally {
      inFlight--;
    }
  }
  /** Nobody is punished, and nothing is remembered. "stream" is no chat that could be switched off. */
  function maySay(
    place: string,
    words: string,
    by: Readonly<Record<string, unknown>> = {},
    asksForSong = false,
  ) {
    if (!settings().enabled) return true;
    const line = {
      ...(by.platform === place ? by : withoutRole(by)),
      kind: 'chat',
      text: words,
      // They tell emotes from capitals, of the text that they are cut from.
      fragments: words === by.text ? by.fragments : [],
    } as ShownMessage;
    const { autoMod, state, ...usual } = judging(line, []);
    const verdict = checkAutoMod(line, {
      ...usual,
      asksForSong,
      place,
      autoMod: { ...autoMod, platforms: { ...autoMod.platforms, stream: true } as typeof autoMod.platforms },
      state: { ...state, lastMessage: () => undefined },
      dryRun: true,
    });
    return verdict === null || verdict === 'exempt';
  }

  /** Tips belong to no chat. */
  const placeOf = ({ platform }: ShownMessage) =>
    getPlatform(platform)?.kind === 'streaming' ? platform : 'stream';

  /** What a viewer wrote to an event stays away where the rules take it off; the event itself was earned or paid for. */
  function cleanEvent(event: ShownMessage) {
    const fields = ['text', 'userInput'].filter(field => toText(event[field]).trim());
    const words = new Set(fields.map(field => toText(event[field])));
    if (words.size === 0 || maySay(placeOf(event), [...words].join(' '), event, isSongRequest(event))) return;
    for (const field of fields) event[field] = '';
    if (event.fragments) event.fragments = [];
  }

  /** Twitch repeats in chat which song a viewer has paid for. */
  const isSongRequest = ({ rewardId }: ShownMessage) => {
    const { music } = store.settings;
    return Boolean(rewardId) && rewardId === music.redeemRewardId && takesRedeems(music);
  };
  const act = (...given: Parameters<typeof applyAction>) =>
    void guard('bot/automod', 'apply', () => applyAction(...given));

  return {
    /** By the streamer's rules. True when no page may see it. */
    takesDown(message: ShownMessage, calls: readonly Call[]) {
      if (!settings().enabled) return false;
      if (message.kind === 'event') cleanEvent(message);
      if (message.kind === 'event' || cloudCovers(message.platform)) return false;
      // Its redemption was judged as an event.
      if (isSongRequest(message)) return !maySay(message.platform, toText(message.text), message, true);
      const verdict = checkAutoMod(message, judging(message, calls));
      if (!verdict || verdict === 'exempt') return false;
      // A moderator may pardon somebody of whom no line was ever shown.
      meet(message);
      act(verdict, message);
      return verdict.action !== 'warn';
    },
    maySay,
    /** Once it is shown, since the model takes seconds. The removal then comes back through the platform. */
    async moderateByModel(message: ShownMessage, calls: readonly Call[]) {
      if (cloudCovers(message.platform)) return;
      const verdict = await askModel(message, calls);
      // The streamer may have switched it off, rather than see one more viewer banned.
      const rules = verdict?.flagged ? rulesOfModel(message, calls) : null;
      if (!verdict?.flagged || !rules) return;
      const { category: aiCategory, reason: aiReason } = verdict;
      // The viewer's next step on the ladder of the model's own rule.
      const action = resolveModAction('ai', rules.autoMod.ai, message, rules);
      act(action, message, { aiCategory, aiReason });
    },

    ...createRehearsal({ settings, modState, judging, ai, savedLines }),
  };
}
export type Moderation = ReturnType<typeof createModeration>;
