/*
 * Runs the chat of a past stream, or of the current session, through the filters or the AI and
 * lists what they would have done. Choosing a stream sets how many messages the AI may be given.
 * `replay` marks which run is under way, `run` makes the request, and the outcome is kept as one
 * Result, whose `by` field decides how it is drawn. The filters judge by the saved rules, so
 * pending edits are saved first; the AI gets the page's settings along with the request.
 */
import { useEffect, useState } from 'react';
import type { AiReplayLine, FilterReplayLine } from '#shared/contract/bot.ts';
import type { SavedChatLog } from '#shared/contract/chatLog.ts';
import type { Answer } from '#shared/contract/index.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { CollapsibleCard, MutedText, Notice, SelectMenu } from '../../../components/controls/index.ts';
import { formatDateTime, formatTime, t, tp } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { BotRow, NumberRow, SwitchLine } from '../parts/rows.tsx';
import { useBot } from '../useBot.ts';
import { overridesOf } from './AiTest.tsx';
import { type Caught, catchSentence, OffNote } from './verdicts.tsx';

/** The model takes no more in one request. */
const MOST = 500;
/**
 * The suggested number of messages is half of what's available, rounded up and at least 1: 500
 * gives 250, 7 gives 4 and 0 gives 1.
 */
const half = (most: number) => Math.max(1, Math.ceil(most / 2));
const CLOCK = { hour: 'numeric', minute: '2-digit', second: '2-digit' } as const;

/**
 * `by` tells the three shapes apart, so checking it lets TypeScript know which answer is at hand.
 */
type Result =
  | { by: 'filters'; answer: Answer<'POST /api/bot/automod/replay'> }
  | { by: 'ai'; answer: Answer<'POST /api/bot/automod/ai-replay'> }
  | { by: 'error'; error: string };

/**
 * Puts the outcome of one line into words. The order matters: exempt and passing lines are settled
 * by `state` first, so what follows deals only with catches.
 */
function verdictOf(line: FilterReplayLine | AiReplayLine) {
  if (line.state === 'exempt') return t('Exempt (role bypasses auto-mod)');
  if (line.state === 'clean') return t('Passes');
  // Only lines from the AI carry a `category`; a catch without one comes from the filters and has
  // its own sentence.
  if (!('category' in line)) return catchSentence(line as Caught);
  return `⚠ ${line.category || t('AI')}: ${line.reason || t('would flag')}`;
}

/**
 * Keying by position is enough here, as the rows hold no state of their own and a new replay
 * brings a new list.
 */
function Lines({ lines }: { lines: readonly (FilterReplayLine | AiReplayLine)[] }) {
  return (
    <ul className="bot-replay">
      {lines.map((line, index) => (
        <li key={index} data-state={line.state}>
          <header>
            <b translate="no" dir="auto">
              {line.user}
            </b>
            <span translate="no">{line.role}</span>
            {line.at && <time>{formatTime(line.at, CLOCK)}</time>}
          </header>
          <p translate="no">{line.text}</p>
          <p className="bot-replay-verdict">{verdictOf(line)}</p>
        </li>
      ))}
    </ul>
  );
}

function Summary({ result }: { result: Exclude<Result, { by: 'error' }> }) {
  const { by, answer } = result;
  const { scanned, triggered, results } = answer;
  const byAi = by === 'ai';
  // Only the AI answer says how much chat there was. For the filters this equals `scanned`, so
  // their summary never reads "of". An AI run over 250 of 900 messages says "Scanned 250 of 900
  // messages".
  const available = byAi ? result.answer.available : scanned;
  const nothing = byAi ? t('AI would not flag any scanned messages.') : t('No messages would trip a filter.');
  // An empty list has two meanings. If something was scanned, nothing was caught; if not, there
  // was no chat to replay.
  return (
    <>
      {!byAi && result.answer.off && <OffNote />}
      <p className="bot-replay-sum" role="status">
        {available > scanned
          ? t('Scanned {scanned} of {available} messages', { scanned, available })
          : tp(scanned, 'Scanned {count} message', 'Scanned {count} messages')}
        {' · '}
        <b data-caught={triggered > 0}>
          {byAi
            ? t('{n} would be flagged by AI', { n: triggered })
            : t('{n} would be moderated', { n: triggered })}
        </b>
      </p>
      {results.length > 0 ? (
        <Lines lines={results} />
      ) : (
        <MutedText>{scanned > 0 ? nothing : t('No chat to replay for this selection.')}</MutedText>
      )}
    </>
  );
}

/**
 * Builds a label of start time, channel and number of messages. If the start can't be formatted,
 * the stream's id stands in. An empty channel adds nothing, so no stray separator is left behind.
 */
const streamName = ({ id, startedAt, channel, count }: SavedChatLog) => {
  const start = formatDateTime(startedAt) || t('Stream {id}', { id });
  const lines = tp(count, '{count} msg', '{count} msgs');
  return `${start}${channel && ` · ${channel}`} (${lines})`;
};

/** What the rules would have done about chat as it was. */
export function ChatReplayCard({ hasAi }: { hasAi: boolean }) {
  const { bot, saved } = useBot();
  const { ai } = bot.autoMod;
  const [onlyHits, setOnlyHits] = useState(true);
  // Empty means the current session, which is the first entry in the menu and not one of the saved
  // streams.
  const [streamId, setStreamId] = useState('');
  const { value: saves, ask: askSaves } = useAnswer(() => apiRequest('GET /api/datalog/streams'));
  useEffect(() => void askSaves(), [askSaves]);
  const streams = saves?.streams ?? [];
  // The upper bound for the AI's number row. It begins at the full 500 and is narrowed by choosing
  // a stream or by an AI answer.
  const [most, setMost] = useState(MOST);
  const [limit, setLimit] = useState(half(MOST));
  const [running, setRunning] = useState<'filters' | 'ai' | null>(null);
  const [result, setResult] = useState<Result | null>(null);

  function choose(id: string) {
    // A stream of 120 messages gives a bound of 120 and a suggestion of 60; one of 2000 is cut to
    // 500 and gives 250. The current session isn't in the list, so its size is unknown here and
    // the full 500 is used, as it is for a count of 0.
    const count = Math.min(MOST, streams.find(stream => stream.id === id)?.count || MOST);
    setStreamId(id);
    setMost(count);
    setLimit(half(count));
  }

  // Returns null when the rules couldn't be saved, and lets a failed request throw; `replay` deals
  // with both.
  async function run(by: 'filters' | 'ai'): Promise<Result | null> {
    if (by === 'filters') {
      // It judges by the saved rules.
      if (!(await saved())) return null;
      return {
        by,
        answer: await apiRequest('POST /api/bot/automod/replay', { body: { onlyHits, streamId } }),
      };
    }
    // The page's own AI settings travel with the request, which is why this path doesn't wait for
    // a save.
    const body = { onlyHits, streamId, limit, overrides: overridesOf(ai) };
    const answer = await apiRequest('POST /api/bot/automod/ai-replay', { body });
    // The answer knows the real number of messages, which matters most for the current session. A
    // 0 is ignored, because the number row needs a maximum of at least 1.
    if (answer.available > 0) setMost(Math.min(MOST, answer.available));
    return { by, answer };
  }

  async function replay(by: 'filters' | 'ai') {
    setRunning(by);
    // Turns a failure into a Result of its own, so the lines below run either way and the buttons
    // are released.
    const next = await run(by).catch((error: Error) => ({ by: 'error' as const, error: error.message }));
    setRunning(null);
    // The earlier result stays on the page until this point. A null from `run` then clears it.
    setResult(next);
  }

  // Both buttons are disabled while either replay runs, so two results can't overtake each other.
  // The number row shows the smaller of `limit` and `most`, since `most` can drop below a number
  // chosen earlier. The AI controls need both `hasAi` and AI moderation turned on.
  return (
    <CollapsibleCard
      id="modReplay"
      title={t("Replay a stream's chat")}
      hintInline={t(
        "Runs a past stream's real Twitch chat through your filters to check your settings against real messages. Nobody is moderated.",
      )}
    >
      <BotRow label={t('Stream')}>
        <SelectMenu
          size="md"
          value={streamId}
          options={[
            {
              value: '',
              label: t('This session so far'),
              hint: t('Messages received since the app launched.'),
            },
            ...streams.map(stream => ({
              value: stream.id,
              label: streamName(stream),
              hint: stream.platforms.map(platformLabel).join('/'),
            })),
          ]}
          onChange={choose}
        />
      </BotRow>
      <SwitchLine
        label={t('Only show catches')}
        hint={t('Off lists every message with its result.')}
        checked={onlyHits}
        onChange={setOnlyHits}
      />
      {hasAi && ai.enabled && (
        <NumberRow
          label={t('Messages for AI')}
          description={t('{count} of {max}. All of them go to the AI in one request.', {
            count: Math.min(limit, most),
            max: most,
          })}
          min={1}
          max={most}
          value={Math.min(limit, most)}
          onChange={setLimit}
        />
      )}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn"
          disabled={running !== null}
          onClick={() => replay('filters')}
        >
          {running === 'filters' ? t('Replaying…') : t('Replay filters')}
        </button>
        {hasAi && ai.enabled && (
          <button
            type="button"
            className="ui-btn-secondary"
            disabled={running !== null}
            onClick={() => replay('ai')}
          >
            {running === 'ai' ? t('Checking with AI…') : t('Check with AI')}
          </button>
        )}
      </div>
      {result?.by === 'error' && (
        <Notice tone="attention">{t('Error: {error}', { error: result.error || t('failed') })}</Notice>
      )}
      {result && result.by !== 'error' && <Summary result={result} />}
    </CollapsibleCard>
  );
}
