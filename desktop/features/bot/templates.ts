/*
 * Turns a template into the line that goes to chat. `render` gathers message, arguments and
 * command name into one context and hands the template to `expandTemplate`, which calls back for
 * what it finds: `brace` for one way of writing tokens, `dollar` for the other. Both lead to
 * `resolve`, which takes values from the bot's data, the running stream, Twitch or a fetched page
 * and leaves the other names to `commonToken`. Rendering can have an effect: `count` raises a
 * stored counter.
 */
import type { Words } from '#shared/amountWords.ts';
import { namedViewer } from '#shared/channelName.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { usualReply } from '#shared/settings/usualWords.ts';
import type { Stream } from '../../hub/index.ts';
import { inAddress, inChat } from '../../lib/viewersWords.ts';
import {
  BRACE_ALIAS,
  braceBuiltin,
  commonToken,
  expandTemplate,
  humanizeDuration,
  type RenderContext,
} from '../../platforms/botRules/index.ts';
import { twitchChannelLogin, viewerOf } from '../../platforms/index.ts';
import { type Store, withoutLostPages } from '../../store/index.ts';
import type { AskTwitch } from './askTwitch.ts';
import type { Currency } from './currency.ts';
import type { BotData } from './data/index.ts';

interface Deps {
  store: Pick<Store, 'settings' | 'twitchAuth' | 'connections'>;
  data: Pick<BotData, 'incCounter' | 'getPoints' | 'called'>;
  askTwitch: AskTwitch;
  /** The one that viewers have; null while none runs. */
  stream: () => Readonly<Stream> | null;
  fetchPage(address: string): Promise<string>;
  /** What the streamer is called there, or else on another platform; empty where nobody knows. */
  ownName(platform: string): string;
  viewerWords: Pick<Words, 't'>;
  currency: Currency;
}

export interface RenderOptions {
  /** What the viewer typed behind the command. */
  argStr?: string;
  /**
   * Names the counter of a `count` without an argument: `cmd:hello` for `hello`, and `cmd:global`
   * where the text belongs to no command.
   */
  commandName?: string;
  /** Further values by name, such as a raid's `value`. */
  extra?: Record<string, unknown>;
}

/**
 * Being listed here does two things: `resolve` fetches the argument as a page, and what is
 * inserted into that argument goes through `inAddress`.
 */
const PAGES = new Set(['urlfetch', 'customapi']);

/** Fills the tokens of every text that the bot writes. One that fails gives what stands for "unknown". */
export function createTemplates(deps: Deps) {
  const { store, data, askTwitch, stream, fetchPage, ownName, viewerWords, currency } = deps;
  const { t } = viewerWords;

  // Gives the value of one token. Names are compared as they come, so `brace` lowers the case of
  // its own beforehand.
  async function resolve(
    name: string,
    argument: string,
    context: RenderContext,
  ): Promise<string | undefined> {
    const { msg, commandName } = context;
    const platform = toText(msg.platform);
    // While this is empty, `points` and `followage` are about whoever wrote the message.
    const named = namedViewer(argument);
    const ask = <T>(question: Parameters<typeof askTwitch<T>>[1]) => askTwitch(msg, question);
    switch (name) {
      case 'channel':
        return twitchChannelLogin(store) || namedViewer(msg.channel) || ownName(platform);
      case 'count':
        // Raises the counter each time it is resolved, so rendering a text again counts again. The
        // prefix `cmd:` marks the counters of commands, apart from those named in the template.
        return String(data.incCounter(named || `cmd:${commandName || 'global'}`));
      case 'points':
      case 'balance':
        // A typed name is looked up on the platform of the message. Otherwise the author is, with
        // the platform as text, since `msg` may lack it.
        return currency.sum(
          data.getPoints(named ? data.called(platform, named) : viewerOf({ ...msg, platform })),
        );
      case 'uptime': {
        const now = stream();
        return now ? humanizeDuration(Date.now() - now.startedAt, t) : t('offline');
      }
      case 'followage':
        // On Twitch, the name may be somebody else.
        if (!named && msg.platform !== 'twitch') return '?';
        // A missing follow and a failed request differ: the first says "not following", the second
        // gives "?".
        try {
          const viewer = named || toText(msg.userName || msg.user);
          const follow = await ask(twitch => twitch.getFollowAge(viewer));
          return follow?.followed_at
            ? humanizeDuration(Date.now() - Date.parse(follow.followed_at), t)
            : t('not following');
        } catch {
          return '?';
        }
      case 'game':
      case 'category':
      case 'title': {
        const isTitle = name === 'title';
        // The running stream comes first. When it has no title or category, Twitch is asked, and a
        // refusal there ends as "-" rather than as an error.
        const shown = isTitle ? stream()?.title : stream()?.category;
        if (shown) return shown;
        const channel = await ask(twitch => twitch.getChannelInfo()).catch(() => null);
        return (isTitle ? channel?.title : channel?.game_name) || '-';
      }
      default:
        return PAGES.has(name) ? fetchPage(argument) : commonToken(name, argument, context);
    }
  }

  return async function render(
    written: string,
    msg: Partial<ShownMessage>,
    { argStr = '', commandName = '', extra }: RenderOptions = {},
  ): Promise<string> {
    const template = usualReply(written, viewerWords);
    const context: RenderContext = {
      msg,
      argStr,
      args: argStr.split(/\s+/).filter(Boolean),
      commandName,
      t,
      extra,
    };
    const text = await expandTemplate(withoutLostPages(template), {
      // Tokens in this form pass no argument on to `resolve`, so `count` here means the command's
      // own counter. `own` keeps inherited names such as `constructor` from passing as aliases.
      brace(given) {
        const expression = given.trim();
        const name = expression.toLowerCase();
        // Just null or undefined leads on to `resolve`; an empty text from `braceBuiltin` stands.
        return (
          braceBuiltin(expression, context) ?? resolve(toText(own(BRACE_ALIAS, name)) || name, '', context)
        );
      },
      dollar: (name, argument) => resolve(name, argument, context),
      // Runs for values put inside another token's argument: those that become part of a page's
      // address need `inAddress`, others stay as they are.
      insert: (name, value, before) => (PAGES.has(name) ? inAddress(value, before) : value),
    });
    return inChat(text, template);
  };
}
export type Render = ReturnType<typeof createTemplates>;
