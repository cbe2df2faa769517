import { inChannelAddress, namedViewer } from '#shared/channelName.ts';
import { choicesOf } from '#shared/choicesOf.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { verbatim } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { quotedPages } from '#shared/quotedPage.ts';
import { clamp, own, toText } from '#shared/settings/rules.ts';
import { WEEKDAYS } from '#shared/weekdays.ts';
import { Written } from '#shared/written.ts';

/**
 * "{user}", or "$(user)" as other bots write it. Neither fills in one of its own kind, but a token ends with its own
 * bracket: what follows an inner one may be the key of a web page, and would be said in chat. Some bots set the argument
 * apart by a dot.
 */
const TOKEN = /\{([^{}]+)\}|\$\(\s*([A-Za-z0-9]+)(?:[\s.]((?:\([^()]*\)|[^)])*))?\)/g;
const BRACES = /\{([^{}]+)\}/g;
const BRACES_MAX = 80;
const DOLLARS_MAX = 50;

type Text = string | undefined | Promise<string | undefined>;

export interface Resolvers {
  brace(expression: string): Text;
  /** The name is in lower case. */
  dollar(name: string, argument: string): Text;
  /** How the text of braces stands in the argument of a dollar token; `before` is the argument up to there. */
  insert?(name: string, value: string, before: string): string;
}

/**
 * One pass from left to right. What a token gives is never looked through again, so a viewer's words stay words. Tokens
 * come one after the other, since some of them count.
 */
export async function expandTemplate(template: string, { brace, dollar, insert }: Resolvers) {
  let braces = 0;
  let dollars = 0;

  const readBrace = async (token: string, expression: string) =>
    braces++ < BRACES_MAX ? ((await brace(expression)) ?? '') : token;

  async function fillArgument(name: string, argument: string) {
    let filled = '';
    let end = 0;
    for (const { 0: token, 1: expression = '', index } of argument.matchAll(BRACES)) {
      filled += argument.slice(end, index);
      end = index + token.length;
      const value = await readBrace(token, expression);
      filled += insert?.(name, value, filled) ?? value;
    }
    return filled + argument.slice(end);
  }

  const readDollar = async (name: string, argument: string) =>
    (await dollar(name, await fillArgument(name, argument))) ?? '';

  async function fillText(part: string) {
    let text = '';
    let end = 0;
    for (const { 0: token, 1: expression, 2: name = '', 3: argument = '', index } of part.matchAll(TOKEN)) {
      text += part.slice(end, index);
      end = index + token.length;
      let value = token;
      if (expression !== undefined) value = await readBrace(token, expression);
      else if (dollars++ < DOLLARS_MAX) value = await readDollar(name.toLowerCase(), argument);
      text += inChannelAddress(value, text);
    }
    return text + part.slice(end);
  }

  let text = '';
  let end = 0;
  // An address may hold a key: whatever stands around it, or is missing, no part of it is said.
  for (const page of quotedPages(template)) {
    text += await fillText(template.slice(end, page.start));
    end = page.end;
    if (page.name && dollars++ < DOLLARS_MAX) text += await readDollar(page.name, page.address);
  }
  return text + (await fillText(template.slice(end)));
}

export interface RenderContext {
  /** A timer has no viewer: its message tells only the platform. */
  msg: Partial<ShownMessage>;
  /** What stands behind the command, and its words. */
  argStr: string;
  args: readonly string[];
  commandName: string;
  /** Into the viewers' language. */
  t: Translate;
  /** Further values by name, which win over the usual ones. */
  extra?: Readonly<Record<string, unknown>> | null;
  /** Without them this PC's clock counts. */
  timeZone?: string;
  day?: number;
}

const between = (a: number, b: number) => {
  const [low, high] = [Math.min(a, b), Math.max(a, b)];
  return String(low + Math.floor(Math.random() * (high - low + 1)));
};

const oneOf = (choices: readonly string[]) => choices[Math.floor(Math.random() * choices.length)] ?? '';

/** "a|b|c", "1-6" or nothing. StreamElements writes: pick "a" "b". */
function randomOf(argument: string) {
  if (/^pick\s/i.test(argument)) {
    return oneOf(
      Array.from(argument.matchAll(/"([^"]*)"|'([^']*)'/g), ([, one, other]) => one ?? other ?? ''),
    );
  }
  if (/[|｜]/.test(argument)) return oneOf(choicesOf(argument));
  const [, from, to] = /^\s*(-?\d+)\s*[-,]\s*(-?\d+)\s*$/.exec(argument) ?? [];
  return from && to ? between(Number(from), Number(to)) : between(0, 100);
}

/**
 * Who speaks the language of this PC has it as set there: London writes 21:00, New York 9 PM. English is read in all
 * countries, also where the app speaks no other language: it goes by the country.
 */
function localeOf(language: string) {
  const { locale } = Intl.DateTimeFormat().resolvedOptions();
  const [here, wanted] = [new Intl.Locale(locale).maximize(), new Intl.Locale(language).language];
  if (here.language === wanted) return locale;
  return wanted === 'en' ? `en-${here.region}` : language;
}

function clock(what: 'Time' | 'Date', timeZone: string | undefined, t: Translate) {
  const now = new Date();
  const written = new Written(language => now[`toLocale${what}String`](localeOf(language), { timeZone }));
  try {
    return t(verbatim('{written}'), { written });
  } catch {
    return now.toISOString().slice(0, 16).replace('T', ' ');
  }
}

/** "Europe/Berlin", in front of a format that other bots take. */
const zoneIn = (argument: string) => /^\s*(UTC|GMT|[a-z]+(?:\/[\w+-]+)+)/i.exec(argument)?.[1];

/** The tokens that need only the message; undefined for every other name. */
export function commonToken(name: string, argument: string, context: RenderContext): string | undefined {
  const { msg, argStr, args, timeZone, t } = context;
  const user = toText(msg.user).trim();
  if (/^[1-9]\d*$/.test(name)) return namedViewer(args[Number(name) - 1]);
  switch (name) {
    case 'user':
    case 'sender':
      return user;
    case 'touser':
    case 'target':
      return namedViewer(argument) || namedViewer(args[0]) || user;
    case 'args':
    case 'query':
    case 'echo':
      return argStr.trim();
    case 'random':
      return randomOf(argument);
    case 'time':
      return clock('Time', zoneIn(argument) ?? timeZone, t);
    case 'date':
      return clock('Date', zoneIn(argument) ?? timeZone, t);
    default:
      return undefined;
  }
}

/** What only braces know: the caller's extra values, and names with something behind them. */
export function braceBuiltin(expression: string, { extra, args, day, t }: RenderContext): string | undefined {
  if (extra && Object.hasOwn(extra, expression)) return toText(own(extra, expression));
  const name = expression.toLowerCase();
  if (name === 'day') return t(WEEKDAYS[day ?? new Date().getDay()]!);
  const word = /^arg(\d+)$/.exec(name)?.[1];
  if (word) return namedViewer(args[Number(word) - 1]);
  const [found, from, to] = /^random(?:\.(\d+)(?:-(\d+))?)?$/.exec(name) ?? [];
  if (!found) return undefined;
  if (from && to) return between(Number(from), Number(to));
  return between(1, from ? clamp(Number(from), 1, Number.MAX_SAFE_INTEGER) : 100);
}

/** Names that braces have for the tokens of the dollar form. */
export const BRACE_ALIAS: Readonly<Record<string, string>> = {
  sender: 'user',
  target: 'touser',
  query: 'args',
  echo: 'args',
  streamuptime: 'uptime',
  streamgame: 'game',
  category: 'game',
  streamcategory: 'game',
  streamtitle: 'title',
  balance: 'points',
};

const NAMES = new Set([
  ...['user', 'sender', 'touser', 'target', 'args', 'query', 'echo', 'random', 'time', 'date'],
  ...['channel', 'count', 'points', 'balance', 'uptime', 'followage', 'game', 'category', 'title'],
  ...['urlfetch', 'customapi'],
]);
const IN_BRACES = /^(?:day|arg\d+|random\.\d+(?:-\d+)?)$/;

/** What the bot can't fill in, as "$(eval …)" of another one: it says nothing there. */
export function unknownTokens(template: string): string[] {
  const pages = quotedPages(template);
  const starts = [0, ...pages.map(({ end }) => end)];
  const texts = starts.map((start, index) => template.slice(start, pages[index]?.start));
  const foreign = pages.filter(({ name }) => !name).map(({ lead }) => /\w+/.exec(lead)?.[0] ?? '');
  const others = texts
    .flatMap(text => [...text.matchAll(TOKEN)])
    .map(([, expression, dollar = '']) => (expression ?? dollar).trim().toLowerCase())
    .filter(
      name =>
        !NAMES.has(name) && !IN_BRACES.test(name) && !/^\d+$/.test(name) && !Object.hasOwn(BRACE_ALIAS, name),
    );
  return [...foreign, ...others];
}
