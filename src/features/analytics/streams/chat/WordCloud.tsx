/*
 * Draws words or emoji in sizes that follow their use, marked against the stream before.
 * `WordCloud` picks between a sample, for an empty list, and the real items under a line that
 * counts the new ones; `Words` draws both. Both cut the list at `SHOWN`, so that the count agrees
 * with the marks on screen.
 */
import { SampleEmpty } from '../../../../components/page/index.ts';
import { formatNumber, t, tp } from '../../../../i18n/index.ts';

const SHOWN = 30;
const SAMPLE_WORDS = [
  ['gg', 42],
  ['hello', 30],
  ['clip', 21],
  ['wow', 17],
  ['again', 9],
] as const;
const SAMPLE_EMOTES = [
  ['😂', 42],
  ['❤️', 30],
  ['🔥', 21],
  ['👏', 12],
] as const;

interface Item {
  text: string;
  count: number;
}
interface WordCloudProps {
  /** The most used first. */
  items: readonly Item[];
  /** Of the stream before; null without one. */
  before: readonly Item[] | null;
  /**
   * Heads the cloud when there are items; without any, `empty` is the text shown with the sample.
   */
  label: string;
  empty: string;
  isEmotes?: boolean;
}

function Words({ items, before, isEmotes }: Omit<WordCloudProps, 'label' | 'empty'>) {
  // Needs at least one item, as `Math.max` of nothing is `-Infinity`; `WordCloud` sends the sample
  // for an empty list.
  const most = Math.max(...items.map(({ count }) => count));
  const earlier = before && new Map(before.map(({ text, count }) => [text, count]));
  return (
    <ul className="word-cloud" data-emotes={isEmotes || undefined} translate="no">
      {items.slice(0, SHOWN).map(({ text, count }) => {
        // Above 0 and up to 1, it sets the font size. With 21 of 42 it is 0.5: an emoji gets 24 +
        // 14 = 38 pixels, a word 12 × 1.15 = 13.8, rounded to 14. The most used get 52 and 17.
        const share = count / most;
        const prior = earlier?.get(text);
        const values = { n: formatNumber(count), prior: formatNumber(prior) };
        // `prior` is undefined without an earlier stream too, so `earlier` has to be checked as
        // well. An earlier stream with an empty list makes every item new; null marks none.
        const isNew = earlier !== null && prior === undefined;
        return (
          <li
            key={text}
            data-new={isNew || undefined}
            title={
              prior === undefined
                ? tp(count, '{n} occurrence · new this stream', '{n} occurrences · new this stream', values)
                : t('{n} this stream · {prior} last stream', values)
            }
            style={{ fontSize: Math.round(isEmotes ? 24 + share * 28 : 12 * (0.85 + share * 0.6)) }}
          >
            <bdi>{text}</bdi>
            <small>
              {formatNumber(count)} {isNew && t('New')}
              {prior !== undefined && prior < count && <span data-tone="good">▲</span>}
              {prior !== undefined && prior > count && <span data-tone="bad">▼</span>}
            </small>
          </li>
        );
      })}
    </ul>
  );
}

const sample = (items: readonly (readonly [string, number])[]) =>
  items.map(([text, count]) => ({ text, count }));

/** What chat wrote most, the bigger the more often. */
export function WordCloud({ items, before, label, empty, isEmotes }: WordCloudProps) {
  if (items.length === 0) {
    return (
      <SampleEmpty text={empty}>
        <Words items={sample(isEmotes ? SAMPLE_EMOTES : SAMPLE_WORDS)} before={null} isEmotes={isEmotes} />
      </SampleEmpty>
    );
  }
  const earlier = before && new Set(before.map(({ text }) => text));
  // Stays 0 without an earlier stream, which hides the note.
  const fresh = items.slice(0, SHOWN).filter(({ text }) => earlier && !earlier.has(text)).length;
  return (
    <>
      <p className="sd-hint">
        {label}
        {fresh > 0 && ` · ${tp(fresh, '{n} new vs. last', '{n} new vs. last', { n: formatNumber(fresh) })}`}
      </p>
      <Words items={items} before={before} isEmotes={isEmotes} />
    </>
  );
}
