/*
 * Adds, deletes and shows quotes. The first word decides: "add" and the words for deleting are for
 * moderators, a number shows that quote, and anything else shows a random one. A new quote also
 * stores who added it and the game of the moment.
 */
import type { Words } from '#shared/amountWords.ts';
import { asCalled } from '#shared/commandWords.ts';
import type { Stream } from '../../../../hub/index.ts';
import type { AskTwitch } from '../../askTwitch.ts';
import type { BotData } from '../../data/index.ts';
import type { Call, Handler } from '../call.ts';

interface Deps {
  data: Pick<BotData, 'addQuoteShared' | 'removeQuoteShared' | 'getQuote' | 'randomQuote'>;
  askTwitch: AskTwitch;
  /** The one that viewers have; null while none runs. */
  stream: () => Readonly<Stream> | null;
  viewerWords: Pick<Words, 't'>;
}

/** As the bot writes it, too: "#2". */
const numberIn = (word: string) => word.replace(/^#/, '');

/** Many are typed with marks of their own, and with who said it behind them. */
const quoted = (text: string) => (/^["“”„«»「]/.test(text) ? text : `"${text}"`);

export function createQuoteCommand({ data, askTwitch, stream, viewerWords: { t } }: Deps): Handler {
  async function add({ called: command, message, argument, user, isMod }: Call) {
    if (!isMod) return t('Only mods can add quotes.');
    // Cuts off the three letters of "add", then the spaces around the quote.
    const text = argument.slice(3).trim();
    if (!text) return t('Usage: {command} add <text>', { command });
    // A failed question must not lose the quote: the game then comes from the stream's own
    // category, if there is one.
    const channel = await askTwitch(message, twitch => twitch.getChannelInfo()).catch(() => null);
    const game = channel?.game_name || stream()?.category;
    const { id } = await data.addQuoteShared(text, { addedBy: user, game });
    return t('Quote #{id} added.', { id });
  }

  async function remove({ words, isMod }: Call) {
    if (!isMod) return t('Only mods can delete quotes.');
    const id = numberIn(asCalled(words[1]));
    return (await data.removeQuoteShared(id))
      ? t('Quote #{id} deleted.', { id })
      : t('No quote #{id}.', { id });
  }

  return call => {
    const first = asCalled(call.words[0]);
    if (first === 'add') return add(call);
    if (['del', 'delete', 'remove'].includes(first)) return remove(call);
    // Drawn before the number is read, because it also tells whether there are any quotes: "#7" in
    // an empty collection gets "No quotes yet."
    const any = data.randomQuote();
    if (!any) return t('No quotes yet.');
    const id = numberIn(first);
    // Only digits count as a number, so "2" and "#2" find the second quote, while "2nd" gets the
    // random one.
    const quote = /^\d+$/.test(id) ? data.getQuote(id) : any;
    if (!quote) return t('No quote #{id}.', { id });
    return `${quoted(quote.text)}${quote.game && ` [${quote.game}]`}: #${quote.id}`;
  };
}
