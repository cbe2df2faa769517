import { setImmediate as nextTurn } from 'node:timers/promises';
import type { AiReplayLine, FilterReplayLine, FilterVerdict } from '#shared/contract/bot.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Settings } from '#shared/settings/index.ts';
import { cut, type Members, membersOf, toNumber, toText, whole } from '#shared/settings/rules.ts';
import { autoMod as section } from '#shared/settings/sendaroBot/autoMod.ts';
import { withoutUnseen } from '#shared/unseenSigns.ts';
import {
  type AutoModSettings,
  checkAutoMod,
  judgedText,
  type ModState,
  makeModState,
} from '../../platforms/botRules/index.ts';
import { mergeInto } from '../../store/index.ts';
import type { AiMod } from './aiMod/index.ts';

/** The chat of an earlier stream, or of the last minutes. */
export type SavedLines = (
  streamId: string,
) => Promise<{ source: 'stream' | 'buffer'; rows: readonly Members[] }>;

interface Deps {
  settings: () => Settings['sendaroBot'];
  judging: (message: ShownMessage) => Parameters<typeof checkAutoMod>[1];
  modState: ModState;
  ai: AiMod | null;
  savedLines: SavedLines;
}

/** Lines that are judged before chat gets its turn again. */
const AT_ONCE = 200;
const NO_PENALTY = { rule: null, ruleKey: null, action: null, timeoutSec: null, offense: null };
const limitOf = whole(1, 500, 100);

/** A line of chat as it was, so far as it matters to the rules. */
function lineOf(row: Members) {
  const { user, userName, isModerator, isSubscriber, isFollower } = row;
  const login = toText(userName || user) || 'viewer';
  const role = toText(row.role).toLowerCase() || 'everyone';
  const message = {
    platform: toText(row.platform) || 'twitch',
    user: toText(user) || login,
    userName: login,
    userLogin: login.toLowerCase(),
    text: withoutUnseen(toText(row.text)),
    fragments: row.fragments,
    role,
    isModerator,
    isSubscriber,
    isFollower: isFollower !== false,
  } as ShownMessage;
  const shown = { at: toNumber(row.at) || null, user: login, role, text: cut(toText(row.text), 500) };
  return { message, shown };
}

/** Only what viewers wrote on Twitch. */
const isLine = ({ kind = 'chat', platform, text }: Members) =>
  kind === 'chat' && platform === 'twitch' && toText(text).trim() !== '';

function sum<Line extends { state: string }>(judged: Line[], onlyHits: boolean) {
  const hits = judged.filter(({ state }) => state === 'triggered');
  return { scanned: judged.length, triggered: hits.length, results: onlyHits ? hits : judged };
}

/** What the rules and the model would have done. Nobody is moderated, and nothing is remembered. */
export function createRehearsal({ settings, modState, judging, ai, savedLines }: Deps) {
  /** The saved rules, with what a page shows of them and has not saved yet. They count as switched on. */
  function rulesWith(sent: unknown) {
    const autoMod = structuredClone(settings().autoMod);
    mergeInto(autoMod, section(sent) ?? {});
    return { ...autoMod, enabled: true, platforms: { twitch: true } };
  }

  function judge(message: ShownMessage, autoMod: AutoModSettings, state?: ModState): FilterVerdict {
    const rules = judging(message);
    const verdict = checkAutoMod(message, {
      ...rules,
      autoMod,
      state: state ?? rules.state,
      dryRun: true,
    });
    if (!verdict) return { state: 'clean' };
    if (verdict === 'exempt') return { state: 'exempt', permitRole: autoMod.permitRole };
    const { rule: ruleKey, ruleLabel: rule, action, timeoutSec, offense } = verdict;
    return { state: 'triggered', rule, ruleKey, action, timeoutSec, offense };
  }

  async function read(streamId: string) {
    const { source, rows } = await savedLines(streamId);
    const isJudged = (row: Members) =>
      isLine(row) && judgedText(row as ShownMessage, judging(row as ShownMessage)) !== '';
    return { source, streamId: streamId || null, rows: rows.filter(isJudged) };
  }

  /** The model as it would be asked, with what a page shows and has not saved yet. Null without a key. */
  function aiWith(overrides: unknown) {
    const { strictness, categories, customInstructions, model } = membersOf(overrides);
    const { ai: asked } = rulesWith({ ai: { strictness, categories, customInstructions, model } });
    return asked.apiKey.trim() ? asked : null;
  }

  return {
    /** The rules don't run at the moment. */
    isOff: () => !settings().enabled || !settings().autoMod.enabled,
    /** By somebody who has this role and no other. */
    testLine(text: string, role: string, platform: string, sent: unknown) {
      const isFollower = role.toLowerCase() === 'follower';
      const row = { user: 'Tester', userName: 'tester', text, role, platform, isFollower };
      return judge(lineOf(row).message, { ...rulesWith(sent), platforms: { [platform]: true } });
    },

    async replay(streamId: string, onlyHits: boolean) {
      const { rows, ...from } = await read(streamId);
      const rules = rulesWith(null);
      // What each viewer said last in real life is among these lines: it would pass for a repeat of itself.
      let at = 0;
      const { lastMessage, setLastMessage } = makeModState(() => at);
      const state = { ...modState, lastMessage };
      const judged: FilterReplayLine[] = [];
      for (const [index, row] of rows.entries()) {
        if (index % AT_ONCE === AT_ONCE - 1) await nextTurn();
        const { message, shown } = lineOf(row);
        at = shown.at ?? at;
        const verdict = judge(message, rules, state);
        setLastMessage(message, toText(message.text).trim());
        judged.push({
          ...shown,
          ...(verdict.state === 'triggered' ? verdict : { ...NO_PENALTY, state: verdict.state }),
        });
      }
      return { state: 'ok' as const, ...from, ...sum(judged, onlyHits) };
    },

    ai: ai && {
      with: aiWith,
      moderate: ai.moderate,
      async replay(
        asked: NonNullable<ReturnType<typeof aiWith>>,
        { streamId, onlyHits, limit }: { streamId: string; onlyHits: boolean; limit: unknown },
      ) {
        const { rows, ...from } = await read(streamId);
        const scanned = rows.slice(0, limitOf(limit)).map(lineOf);
        const verdicts = await ai.moderateBatch(
          scanned.map(({ message }) => judgedText(message, judging(message))),
          asked,
        );
        const judged = scanned.map(({ shown }, index): AiReplayLine => {
          const verdict = verdicts[index];
          if (!verdict?.flagged) return { ...shown, state: 'clean', category: null, reason: null };
          const { category, reason } = verdict;
          return { ...shown, state: 'triggered', category, reason };
        });
        return { state: 'ok' as const, ...from, available: rows.length, ...sum(judged, onlyHits) };
      },
    },
  };
}
