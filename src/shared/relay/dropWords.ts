import type { RelayDestinationStatus } from '../contract/relay.ts';
import type { AfterStreamReport, ReportPlatform } from '../contract/relayReport.ts';
import { fill } from '../fill.ts';
import { msg } from '../msg.ts';
import type { Translate, TranslateCount } from '../platforms/capabilities.ts';
import { sentences } from '../sentences.ts';
import { capitalize } from '../streamApps/index.ts';

/** A reader's language. The relay keeps its reports in English, and pages say the same sentences in the reader's. */
export interface Words {
  t: Translate;
  tp: TranslateCount;
  formatNumber(value: number, options?: Intl.NumberFormatOptions): string;
  formatList(items: readonly string[]): string;
}

export const ENGLISH: Words = {
  t: fill,
  tp: (count, one, other, values) => fill(count === 1 ? one : other, { count, ...values }),
  formatNumber: (value, options) => new Intl.NumberFormat('en', options).format(value),
  // American English would put a comma before the last one.
  formatList: items => new Intl.ListFormat('en-GB').format(items),
};

/** One or two are a platform's normal hiccup. */
const KEPT_DROPPING = 3;
/** With a third of the worst one's drops at most, a platform has held. */
const FAR_FEWER = 3;

/** All others are names. */
const SENDERS: readonly string[] = [msg('your phone app'), msg('the video'), msg('your streaming app')];

/** What sent a stream, as a sentence names it. */
export const senderName = ({ t }: Pick<Words, 't'>, sender: string) =>
  SENDERS.includes(sender) ? t(sender) : sender || 'OBS';

/** "3 minutes", "1.5 hours" */
export function longSpan({ formatNumber }: Words, ms: number) {
  const write = (value: number, unit: string) =>
    // "6 秒" reads like a table.
    formatNumber(value, { style: 'unit', unit, unitDisplay: 'long' }).replace(/ (?=\p{Script=Han})/u, '');
  const seconds = Math.round(ms / 1000);
  if (seconds < 60) return write(seconds, 'second');
  const minutes = Math.round(seconds / 60);
  return minutes < 60 ? write(minutes, 'minute') : write(Math.round(minutes / 6) / 10, 'hour');
}

export function howOften({ t, tp }: Words, count: number) {
  if (count === 1) return t('once');
  return count === 2 ? t('twice') : tp(count, '{count} time', '{count} times');
}

const ownInternet = ({ t }: Words) =>
  t("That's usually the internet upload or Wi-Fi at your end. A cable instead of Wi-Fi helps most.");

/** What sent the stream to this PC broke off. `isExplained`: another sentence says why. */
export function brokeOff(
  words: Words,
  {
    sender,
    obsDrops,
    heldMs,
    goneMs = 0,
  }: Pick<AfterStreamReport, 'sender' | 'obsDrops' | 'heldMs' | 'goneMs'>,
  isExplained: boolean,
) {
  const { t } = words;
  const who = capitalize(senderName(words, sender));
  const often = howOften(words, obsDrops);
  const span = { who, often, time: longSpan(words, heldMs || goneMs) };
  let what = t('{who} stopped sending {often}.', { who, often });
  if (goneMs > 0) what = t('{who} stopped sending {often}, and viewers had no picture for {time}.', span);
  if (heldMs > 0) what = t('{who} stopped sending {often}, and your BRB screen covered {time}.', span);
  if (isExplained) return what;
  return sentences([
    what,
    t("It sends to this PC, so that wasn't your internet: most likely it closed, crashed or was restarted."),
  ]);
}

type LateNow = Pick<RelayDestinationStatus, 'state' | 'behindMs'>;

/** Why viewers have the stream late, and what to do; null while all have it in time. */
export function lateNow(destinations: readonly LateNow[]): readonly [title: string, advice: string] | null {
  const live = destinations.filter(({ state }) => state === 'live');
  if (!live.some(({ behindMs }) => behindMs)) return null;
  return live.every(({ behindMs }) => behindMs)
    ? [
        msg("Your upload can't carry this stream"),
        msg('Viewers see it late and with gaps. Lower the bitrate of your stream, or switch a platform off.'),
      ]
    : [
        msg('Not every platform gets your stream in time'),
        msg(
          'Either the way there is slow, or your upload is just too small. Lower the bitrate of your stream: that helps with both.',
        ),
      ];
}

type Late = Pick<ReportPlatform, 'name' | 'liveMs' | 'behindMs'>;

/** Others had it in time: the way to the late ones may be to blame, and not the upload. */
export const cameLateToSome = (platforms: readonly Pick<Late, 'liveMs' | 'behindMs'>[]) =>
  platforms.some(({ behindMs }) => behindMs) &&
  platforms.some(({ liveMs, behindMs }) => liveMs > 0 && !behindMs);

/** Viewers had the stream from this PC late. */
export function cameLate(words: Words, platforms: readonly Late[]) {
  const { t, formatList } = words;
  const late = platforms
    .filter(({ behindMs = 0 }) => behindMs > 0)
    .toSorted((a, b) => b.behindMs! - a.behindMs!)
    .map(({ name, behindMs = 0 }) => `${name} (${longSpan(words, behindMs)})`);
  const values = { platforms: formatList(late) };
  return cameLateToSome(platforms)
    ? t(
        'Viewers saw your stream late and with gaps on {platforms}, and in time everywhere else. Either the way there was slow, or your upload was just too small: a lower bitrate helps with both.',
        values,
      )
    : t(
        "Your internet upload couldn't carry your stream, so viewers saw it late and with gaps on {platforms}. Next time, lower your bitrate or switch a platform off.",
        values,
      );
}

type Dropped = Pick<ReportPlatform, 'name' | 'drops' | 'liveMs'>;

/** Those that dropped again and again, the worst first. */
export const shakyOf = <Platform extends Dropped>(platforms: readonly Platform[]) =>
  platforms.filter(({ drops }) => drops >= KEPT_DROPPING).toSorted((a, b) => b.drops - a.drops);

/** Who is to blame when this PC itself sent to the platforms. The internet takes all of them down together. */
const blame = (words: Words, platforms: readonly Dropped[], worst: Dropped) =>
  platforms.some(({ drops, liveMs }) => drops * FAR_FEWER <= worst.drops && liveMs > 0)
    ? words.t("Your other platforms held, so it most likely wasn't your internet.")
    : ownInternet(words);

/** `where`: where it went wrong, as far as that can be told. Without it, this PC itself sent to the platforms. */
export function keptDropping(words: Words, platforms: readonly Dropped[], where?: string) {
  const { t, formatList } = words;
  const shaky = shakyOf(platforms);
  const [worst] = shaky;
  if (!worst) return '';
  const list = formatList(shaky.map(({ name, drops }) => `${name} ${howOften(words, drops)}`));
  const what =
    shaky.length === 1
      ? t('{name} kept dropping ({often} this stream), so viewers there saw it cut out.', {
          name: worst.name,
          often: howOften(words, worst.drops),
        })
      : shaky.length === platforms.length
        ? t('Your platforms kept dropping ({list}), so viewers there saw it cut out.', { list })
        : t('Some of your platforms kept dropping ({list}), so viewers there saw it cut out.', { list });
  const advice = t(
    'Check that nothing else streams to the same stream key, and if it keeps happening, tell us with Report a bug so we can look at it.',
  );
  return sentences([what, where ?? blame(words, platforms, worst), advice]);
}
