/*
 * Sums up in one sentence which paying viewers are read regardless of audience, and lets the
 * streamer edit those limits in a collapsible panel. AlwaysRead passes the tts settings to active
 * for the sentence, and Panel reads the same settings through useSpeech, so an edit shows up in
 * both. The helpers topCount and leastCoins supply the fallbacks for both places, which keeps the
 * sentence and the inputs in agreement. TopNow asks the server who qualifies under the current
 * TikTok limits.
 */
import { useEffect, useState } from 'react';
import { dollars } from '#shared/dollars.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { comma, formatNumber, t, tp } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { useSpeech } from '../useSpeech.ts';
import { CheerTest } from './CheerTest.tsx';
import { InlineNumber, SwitchDetails } from './parts.tsx';

/**
 * Interval handed to usePoll for refreshing the list of current top gifters.
 */
const LOOK_EVERY_MS = 4000;

type Chats = ReturnType<typeof useSpeech>['tts'];

/**
 * A missing, zero or negative count becomes 3, while a saved 5 stays 5.
 */
const topCount = ({ topGifterCount = 0 }: Partial<ReadAloudRules>) =>
  topGifterCount > 0 ? topGifterCount : 3;
/**
 * Uses || so that a saved 0 also falls back to 1000. For this rule 0 is not an off switch;
 * historicalGifterSpeak is.
 */
const leastCoins = ({ historicalGifterMinCoins }: Partial<ReadAloudRules>) =>
  historicalGifterMinCoins || 1000;

/** What is read whoever the audience is, of the chats that are read at all. */
function active({ twitch, youtube, tiktok }: Chats) {
  // The ?? keeps a saved 0, which means off, and fills in 100 only when nothing is saved. A chat
  // that is disabled or absent ends up as 0 too, so one check for > 0 covers every case.
  const bits = (twitch?.enabled && (twitch.cheerSpeakBits ?? 100)) || 0;
  const usd = (youtube?.enabled && (youtube.superchatSpeakUsd ?? 5)) || 0;
  // Rules that don't apply leave false or undefined in the array, and the filter drops both. With
  // Twitch on, no saved limit and the other chats off, the result is the single phrase for cheers
  // of 100 bits or more.
  return [
    bits > 0 && tp(bits, 'cheers of {bits} bit or more', 'cheers of {bits} bits or more', { bits }),
    usd > 0 && t('Super Chats of {usd} or more', { usd: formatNumber(usd, dollars(0)) }),
    tiktok?.enabled &&
      tiktok.topGifterSpeak &&
      tp(topCount(tiktok), "TikTok's top gifter", "TikTok's top {count} gifters"),
    tiktok?.enabled &&
      tiktok.historicalGifterSpeak &&
      t("anyone who's ever sent {coins} TikTok coins", { coins: leastCoins(tiktok) }),
  ].filter(text => text !== false && text !== undefined);
}

/** So that the streamer sees whom the rule means. */
function TopNow({ count, min }: { count: number; min: number }) {
  // The limits go into the query, so the names match the numbers currently in the panel and not
  // some earlier ones.
  const { value, ask } = useAnswer(() =>
    apiRequest('GET /api/tiktok/topgifters', { query: { n: count, min } }),
  );
  // Polling catches new gifts, and the effect below asks again as soon as count or min changes,
  // without waiting for the next round.
  usePoll(ask, LOOK_EVERY_MS);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another question.
  useEffect(() => void ask(), [ask, count, min]);
  // Nothing is shown before there is an answer. An answer with no gifters is different: the joined
  // names are then empty and the text says nobody qualifies.
  if (!value) return null;
  const names = value.topGifters.map(({ user }) => user).join(comma());
  return (
    <p className="sd-hint" data-usage-ignore>
      {names ? t('Right now: {names}', { names }) : t('Nobody qualifies yet this stream.')}
    </p>
  );
}

function Panel() {
  const { tts, updateTts, patchAll } = useSpeech();
  // The {} defaults let the panel render when a chat has no saved rules. The inputs then show the
  // fallbacks, such as 100 bits and 5 dollars.
  const { twitch = {}, youtube = {}, tiktok = {} }: Partial<Record<string, Partial<ReadAloudRules>>> = tts;
  // Shared by the input and TopNow, so both treat an unset minimum as 0, meaning any amount.
  const min = tiktok.topGifterMinCoins ?? 0;
  // TikTok and YouTube edits name their chat through updateTts, whereas the cheer limit goes
  // through patchAll, which takes no chat, although its shown value comes from the Twitch rules.
  const changeTiktok = (patch: Partial<ReadAloudRules>) => updateTts('tiktok', patch);
  return (
    <div className="sd-well sd-stack">
      <b className="ui-label">{t('Twitch cheers')}</b>
      <InlineNumber
        sentence={t('Read cheers of {x} bits or more')}
        value={twitch.cheerSpeakBits ?? 100}
        onChange={cheerSpeakBits => patchAll({ cheerSpeakBits })}
      />
      <p className="sd-hint">{t('0 turns this off.')}</p>
      <CheerTest rules={twitch} />
      <hr />
      <b className="ui-label">{t('YouTube Super Chats')}</b>
      <InlineNumber
        sentence={t('Read Super Chats of {x} or more')}
        unit="$"
        value={youtube.superchatSpeakUsd ?? 5}
        onChange={superchatSpeakUsd => updateTts('youtube', { superchatSpeakUsd })}
      />
      <p className="sd-hint">{t('0 turns this off.')}</p>
      <hr />
      <b className="ui-label">{t('TikTok gifters')}</b>
      <SwitchDetails
        label={t("Read this stream's top gifters")}
        checked={tiktok.topGifterSpeak === true}
        onChange={topGifterSpeak => changeTiktok({ topGifterSpeak })}
      >
        <InlineNumber
          sentence={t('The top {x} gifters')}
          min={1}
          max={10}
          value={topCount(tiktok)}
          onChange={topGifterCount => changeTiktok({ topGifterCount })}
        />
        <InlineNumber
          sentence={t("Who've sent at least {x} coins (0 for any)")}
          value={min}
          onChange={topGifterMinCoins => changeTiktok({ topGifterMinCoins })}
        />
        {tiktok.topGifterSpeak && <TopNow count={topCount(tiktok)} min={min} />}
      </SwitchDetails>
      <SwitchDetails
        label={t("Read anyone who's sent a lot")}
        checked={tiktok.historicalGifterSpeak === true}
        onChange={historicalGifterSpeak => changeTiktok({ historicalGifterSpeak })}
      >
        <InlineNumber
          sentence={t('At least {x} coins across all streams')}
          min={1}
          value={leastCoins(tiktok)}
          onChange={historicalGifterMinCoins => changeTiktok({ historicalGifterMinCoins })}
        />
      </SwitchDetails>
    </div>
  );
}

/** Whoever pays is heard, whatever the audience. */
export function AlwaysRead() {
  const { tts } = useSpeech();
  const [open, setOpen] = useState(false);
  // An empty list means no such rule is active, and the line then reads Off.
  const items = active(tts);
  return (
    <div>
      <div className="always-read">
        <span>{t('Always read, whoever sends it:')}</span>
        <strong>{items.length > 0 ? formatList(items) : t('Off')}</strong>
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          aria-expanded={open}
          onClick={() => setOpen(!open)}
        >
          {open ? t('Done') : t('Change')}
        </button>
      </div>
      <Collapse show={open} gap={12}>
        <Panel />
      </Collapse>
    </div>
  );
}
