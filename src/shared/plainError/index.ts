/**
 * Turns raw error text into one sentence that a beginner can act on. Only clearly technical text is replaced:
 * the app's own sentences and the short codes that pages compare against stay as they are.
 */
import { fill } from '../fill.ts';
import { SITE_HOST } from '../site.ts';
import { CHAT_RULES } from './chat.ts';
import {
  ADVICE,
  type Advice,
  BARE,
  INSECURE,
  PLATFORMS,
  RULES,
  type Site,
  TECHNICAL,
  TWITCH_WORDS,
  type Wording,
} from './rules.ts';

import { SPEECH_RULES } from './speech.ts';
import { STEP_RULES } from './steps.ts';

type Values = Record<string, string>;
type Translator = (text: string, values?: Values) => string;

interface Hints {
  status?: number;
  /** The path of the request that failed. */
  path?: string;
  /** A display name, such as "YouTube". */
  platform?: string;
}

let translate: Translator = fill;
let site: Site = 'app';

/** Set once at start: the sentences then come out in the language of that moment. */
export function setTranslator(translator: Translator) {
  if (typeof translator === 'function') translate = translator;
}

/** "web" words the advice for the menus of the website. */
export function setPlainErrorSite(next: Site) {
  site = next === 'web' ? 'web' : 'app';
}

function textOf(raw: unknown): string {
  const value = (raw as { message?: unknown } | null | undefined)?.message || raw;
  try {
    return String(value ?? '').trim();
  } catch {
    return '';
  }
}

const ALL_RULES = [...SPEECH_RULES, ...CHAT_RULES, ...RULES];

const isCode = (text: string) => /^[a-z0-9_.:-]{1,40}$/.test(text);

/** `sayOf` once the platform is known. */
const wording = ({ say, sayOf }: Wording, platform: string) =>
  translate(platform && sayOf ? sayOf : say, { platform, site: SITE_HOST });

const withAdvice = (sentence: string, advice: Advice | undefined, platform: string) =>
  advice ? `${sentence} ${wording(ADVICE[site][advice], platform)}` : sentence;

/** The display name of the service that an error text or its request path is about, or "". */
function platformOf(raw: unknown, path = ''): string {
  const text = `${textOf(raw)} ${path}`.toLowerCase();
  const found = PLATFORMS.find(([key]) => text.includes(key));
  return found?.[1] ?? (TWITCH_WORDS.test(text) ? 'Twitch' : '');
}

function looksTechnical(raw: unknown) {
  const text = textOf(raw);
  return TECHNICAL.test(text) || BARE.test(text);
}

/** The plain sentence, or null when the text is fine to show as it came. */
export function plainError(raw: unknown, hints: Hints = {}): string | null {
  const text = textOf(raw);
  if (!text || isCode(text)) return null;
  const technical = looksTechnical(text);
  const given = Number(hints.status ?? (raw as { status?: unknown } | null)?.status) || 0;
  // A status alone never rewrites the app's own words: "That name is taken" travels with a 409.
  const status = technical || (given === 404 && /^not found.?$/i.test(text)) ? given : 0;
  const platform = hints.platform || platformOf(text, hints.path);

  const rule = ALL_RULES.find(
    one =>
      (!one.site || one.site === site) &&
      (!one.path || one.path.test(hints.path ?? '')) &&
      (one.status?.(status) || one.text.test(text)),
  );
  if (rule) return withAdvice(wording(rule, platform), rule.advice, platform);
  if (!technical) return null;
  const sentence = platform
    ? translate('Something went wrong with {platform}. Try again.', { platform })
    : translate('Something went wrong. Try again.');
  return withAdvice(sentence, 'report', platform);
}

/** What to do where somebody stands between this PC and a service; null where the connection failed in another way. */
export const whyInsecure = (raw: unknown, platform: string) =>
  INSECURE.test(textOf(raw)) ? plainError(raw, { platform }) : null;

/** "obs error: OBS not connected" names its step a second time. */
const STEP_REASONS = [
  /^speak: skipped \((.+)\)$/s,
  /^obs stream \w+ not done: (.+)$/s,
  /^[^:]*\b(?:failed|error|EXCEPTION)(?:: | )(.+)$/s,
];

/** Why a step of an action failed or did nothing, from its line in the history. */
export function plainStepError(line: string): string {
  const reason = STEP_REASONS.map(pattern => pattern.exec(line)?.[1]).find(Boolean) ?? line;
  const rule = STEP_RULES.find(({ text }) => text.test(reason));
  return rule ? translate(rule.say) : (plainError(reason) ?? translate(reason));
}

/** The same for a notice that may carry a raw error after the app's own words and a colon. */
export function plainNotice(notice: unknown, hints: Hints = {}): string | null {
  const text = textOf(notice);
  if (!text) return null;
  const split = text.indexOf(': ');
  const head = text.slice(0, Math.max(split, 0)).trim();
  const tail = text.slice(split + 2).trim();
  if (head && head.length <= 120 && !looksTechnical(head)) {
    const platform = hints.platform || platformOf(`${head} ${tail}`, hints.path);
    const plain = plainError(tail, { ...hints, platform });
    if (plain) return `${/[.!?]$/.test(head) ? head : `${head}.`} ${plain}`;
  }
  return plainError(text, hints);
}

/** A server's answer with a plain `error`, the raw text kept in `detail`; any other answer unchanged. */
export function plainHttpError<T>(body: T, status: number, path = ''): T {
  if (typeof body !== 'object' || body === null || Array.isArray(body)) return body;
  const { error, ok, detail } = body as { error?: unknown; ok?: unknown; detail?: unknown };
  if (typeof error !== 'string' || (status < 400 && ok !== false)) return body;
  const plain = plainError(error, { status, path });
  return plain && plain !== error ? { ...body, error: plain, detail: detail ?? error } : body;
}

/**
 * Why Twitch refused to make or change a channel-point reward. `reconnect` is true when a fresh sign-in can
 * help, so that the page offers one.
 */
export function rewardRefusal(raw: unknown): { error: string; reconnect: boolean } {
  const text = textOf(raw);
  if (
    /affiliate|partner|duplicate|can only be (?:modified|updated|deleted)|not created by this client/i.test(
      text,
    )
  ) {
    const error = plainError(text, { platform: 'Twitch' });
    if (error) return { error, reconnect: false };
  }
  const error = /\b401\b|scope|unauthori[sz]ed|invalid (?:oauth|access) token/i.test(text)
    ? translate(
        'Twitch needs one more permission to manage channel-point rewards. Click Platforms at the top, then Reconnect next to Twitch.',
      )
    : translate(
        'Twitch refused to make changes to channel-point rewards. They need Twitch Affiliate or Partner. If your channel has that, reconnect Twitch and try again.',
      );
  return { error, reconnect: true };
}
