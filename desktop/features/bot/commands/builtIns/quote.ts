import type { Stream } from '../../../../hub/index.ts';
import type { AskTwitch } from '../../askTwitch.ts';
import type { BotData } from '../../data/index.ts';
import type { Call, Handler } from '../call.ts';

interface Deps {
  data: Pick<BotData, 'addQuoteShared' | 'removeQuoteShared' | 'getQuote' | 'randomQuote'>;
  askTwitch: AskTwitch;
  /** The one that viewers have; null while none runs. */
  stream: () => Readonly<Stream> | null;
}

/** As the bot writes it, too: "#2". */
const numberIn = (word = '') => word.replace(/^#/, '');

/** Many are typed with marks of their own, and with who said it behind them. */
const quoted = (text: string) => (/^["“”„«»「]/.test(text) ? text : `"${text}"`);

export function createQuoteCommand({ data, askTwitch, stream }: Deps): Handler {
  async function add({ called, message, argument, user, isMod }: Call) {
    if (!isMod) return 'Only mods can add quotes.';
    const text = argument.slice(3).trim();
    if (!text) return `Usage: ${called} add <text>`;
    const channel = await askTwitch(message, twitch => twitch.getChannelInfo()).catch(() => null);
    const game = channel?.game_name || stream()?.category;
    const { id } = await data.addQuoteShared(text, { addedBy: user, game });
    return `Quote #${id} added.`;
  }

  async function remove({ words, isMod }: Call) {
    if (!isMod) return 'Only mods can delete quotes.';
    const number = numberIn(words[1]);
    return (await data.removeQuoteShared(number)) ? `Quote #${number} deleted.` : `No quote #${number}.`;
  }

  return call => {
    const first = call.words[0]?.toLowerCase() ?? '';
    if (first === 'add') return add(call);
    if (['del', 'delete', 'remove'].includes(first)) return remove(call);
    const any = data.randomQuote();
    if (!any) return 'No quotes yet.';
    const number = numberIn(first);
    const quote = /^\d+$/.test(number) ? data.getQuote(number) : any;
    if (!quote) return `No quote #${number}.`;
    return `${quoted(quote.text)}${quote.game && ` [${quote.game}]`}: #${quote.id}`;
  };
}
