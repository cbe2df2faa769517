import { useEffect, useState } from 'react';
import { eventSentence, writtenWith } from '#shared/eventWords.ts';
import { giverName } from '#shared/giverName.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { ChatFragment } from '#shared/records.ts';
import { toText } from '#shared/settings/rules.ts';
import { comma, formatNumber, pageWords, t, tp } from '../../i18n/index.ts';
import { sayAgain } from '../../services/say.ts';
import type { FeedRow } from '../feed.ts';
import { isEvent } from './list.ts';

/** Where more lines wait, all but the newest are only counted, and so many are read before the next count. */
const MOST_WAITING = 5;
const READ_AT_ONCE = 3;

/** Of a screen reader at its usual speed. */
const START_MS = 300;
const LETTER_MS = 60;
/** A syllable, or a whole word. */
const CJK_MS = 180;
const timeFor = (text: string) =>
  [...text].reduce((sum, letter) => sum + (letter < '\u2e80' ? LETTER_MS : CJK_MS), START_MS);

/** "Kick, Zed: hello", and "Boris sent a Super Chat $20.00: hi mum". */
function wordsOf(row: FeedRow) {
  if (!isEvent(row)) {
    const said = plainWords(row).trim();
    const stickers = ((row.fragments ?? []) as ChatFragment[]).map(({ text }) => text || t('Sticker'));
    return `${platformLabel(row.platform)}${comma()}${row.user || t('anon')}: ${said || stickers.join(' ')}`;
  }
  const did = `${giverName(row.user ?? '', t) || t('Someone')} ${eventSentence(row, pageWords)}`;
  return [did, toText(row.rewardTitle), writtenWith(row)].filter(Boolean).join(': ');
}

interface Chat {
  lines: readonly FeedRow[];
  /** Each of them is told, and ahead of the lines. */
  support: readonly FeedRow[];
  /** The streamer reads by themselves: only supporters are told. */
  isFrozen?: boolean;
}

/**
 * Reads chat out, one row at a time: a screen reader queues all that it is handed, and would be minutes behind in a fast
 * chat. What a moderator removes before its turn is never heard.
 */
export function createReadOut(speak: (text: string) => void) {
  let chat: Chat = { lines: [], support: [] };
  const last = { lines: Number.NEGATIVE_INFINITY, support: Number.NEGATIVE_INFINITY };
  let sinceCount = 0;
  /** Lines that came while the streamer wanted silence. */
  let missed = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** What supporters wrote is told with what they gave. */
  const waiting = (list: keyof typeof last) =>
    chat[list].filter(row => row.id > last[list] && !row._backfill && (list === 'support' || !isEvent(row)));
  const skip = (list: keyof typeof last) => {
    last[list] = chat[list].at(-1)?.id ?? last[list];
  };

  function next() {
    const [supporter] = waiting('support');
    if (supporter) {
      last.support = supporter.id;
      return wordsOf(supporter);
    }
    const lines = waiting('lines');
    const isRush = lines.length > MOST_WAITING && sinceCount >= READ_AT_ONCE;
    const late = isRush ? lines.slice(0, -READ_AT_ONCE) : [];
    const row = late.at(-1) ?? lines[0];
    if (!row) return;
    last.lines = row.id;
    sinceCount = isRush ? 0 : sinceCount + 1;
    return isRush ? t('{count} more', { count: formatNumber(late.length) }) : wordsOf(row);
  }

  function goOn() {
    timer = undefined;
    const text = next();
    if (!text) return;
    speak(text);
    timer = setTimeout(goOn, timeFor(text));
  }

  return {
    /** What is there already is for reading. */
    start(now: Chat) {
      chat = now;
      skip('lines');
      skip('support');
    },
    update(now: Chat) {
      const wasFrozen = chat.isFrozen ?? false;
      chat = now;
      const isFrozen = now.isFrozen ?? false;
      if (isFrozen) {
        if (wasFrozen) missed += waiting('lines').length;
        skip('lines');
      }
      if (isFrozen && !wasFrozen) speak(t('Paused'));
      if (wasFrozen && !isFrozen) {
        speak(tp(missed, '{n} new', '{n} new', { n: formatNumber(missed) }));
        missed = 0;
      }
      if (!timer) goOn();
    },
    stop() {
      clearTimeout(timer);
      timer = undefined;
    },
  };
}

/** Chat and supporters for whoever hears the page, for as long as it is open. */
export function useReadOut({ lines, support, isFrozen = false }: Chat) {
  const [readOut] = useState(() => {
    const made = createReadOut(sayAgain);
    made.start({ lines, support });
    return made;
  });
  useEffect(() => readOut.update({ lines, support, isFrozen }), [readOut, lines, support, isFrozen]);
  useEffect(() => readOut.stop, [readOut]);
}
