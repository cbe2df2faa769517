/*
 * Writes a short summary of a stream from its numbers. Separate functions word the chat and the
 * platforms, and recapText puts their sentences in order after a note for a running stream and
 * before the newcomers. A part with nothing to say yields false or an empty string, which is left
 * to sentences to join.
 */
import { sentences } from '#shared/sentences.ts';
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import { platformName } from '../formats.ts';
import type { Stream } from '../stream.ts';
import { comparedWithUsual, type UsualPace } from '../usualPace.ts';

/** A change that is worth a word. */
export const NOTABLE = 0.15;
/** From then on one platform brought most of it. */
const MOST = 60;

function chatSentence(stream: Stream, usual: UsualPace | null) {
  const { chats, uniqueChatters, isLive } = stream;
  const compared = comparedWithUsual(stream, usual);
  // With a usual pace to compare to, the stream is told against it, and the plain counts further
  // down are not reached.
  if (compared) {
    const values = { chats: formatNumber(chats), usual: formatNumber(Math.round(compared.expected)) };
    // Both borders belong to the notable side. Against a usual 100, 120 chats are a change of 0.2
    // and "busier", while 90 are -0.1 and "a usual night".
    if (compared.change >= NOTABLE) {
      return tp(
        chats,
        'Busier than usual: 1 chat, where a stream this long usually gets {usual}.',
        'Busier than usual: {chats} chats, where a stream this long usually gets {usual}.',
        values,
      );
    }
    if (compared.change <= -NOTABLE) {
      return tp(
        chats,
        'Quieter than usual: 1 chat, where a stream this long usually gets {usual}.',
        'Quieter than usual: {chats} chats, where a stream this long usually gets {usual}.',
        values,
      );
    }
    return tp(
      chats,
      'A usual night: 1 chat, close to the {usual} a stream this long usually gets.',
      'A usual night: {chats} chats, close to the {usual} a stream this long usually gets.',
      values,
    );
  }
  // A running stream may still get its first chat, so nothing is said yet.
  if (chats === 0) return isLive ? '' : t('Nobody chatted during this stream.');
  if (chats === 1) return t('1 chat.');
  // The plural follows the people, not the chats, which are 2 or more here.
  return tp(uniqueChatters, '{chats} chats from {count} person.', '{chats} chats from {count} people.', {
    chats: formatNumber(chats),
  });
}

function platformSentence({ chatsByPlatform }: Stream) {
  // Chats under "?" have no known platform. They are left out of the total too, so the percentages
  // refer to the named platforms.
  const chatted = Object.entries(chatsByPlatform)
    .filter(([platform, chats]) => platform !== '?' && chats > 0)
    .sort(([, a], [, b]) => b - a);
  const [first] = chatted;
  // With a single platform there is nothing to compare.
  if (!first || chatted.length < 2) return '';
  const total = chatted.reduce((sum, [, chats]) => sum + chats, 0);
  const values = { platform: platformName(first[0]), pct: Math.round((first[1] / total) * 100) };
  // Compares the rounded percentage, the same one that is shown: 84 of 120 is 70 and "most", 45 of
  // 90 is 50 and "led by".
  return values.pct >= MOST
    ? t('{platform} brought most of the chat ({pct}%).', values)
    : t('Chat came from {count} platforms, led by {platform} ({pct}%).', {
        ...values,
        count: chatted.length,
      });
}

/** How a stream went, in a few sentences. */
export function recapText(stream: Stream, usual: UsualPace | null) {
  const { isLive, firstTimeChatters: newcomers } = stream;
  const said = [
    isLive && t('Live now: these numbers update as you go.'),
    chatSentence(stream, usual),
    platformSentence(stream),
    newcomers > 0 &&
      tp(
        newcomers,
        '{count} person chatted for the first time.',
        '{count} people chatted for the first time.',
      ),
  ];
  return sentences(said);
}
