import { completed } from '#shared/completed.ts';
import { plainError } from '#shared/plainError/index.ts';
import { isList, isObject, own } from '#shared/settings/rules.ts';
import { SITE_HOST } from '#shared/site.ts';
import { ownHeaders } from './windowKey.ts';

/** What an answer must have: its lists and records, each in its place. Texts and the like may be missing. */
export type Shape = string | boolean | readonly Shape[] | { readonly [member: string]: Shape };

interface Call {
  method?: 'GET' | 'POST';
  /** An answer without it is none: nothing could be drawn of it. The rest is completed from here. */
  shape?: Shape;
  body?: unknown;
  headers?: Record<string, string>;
}

/** Where the service's API is reached: the app's own proxy, or the website that the page is part of. */
let apiBase = '';
/** Null on the website itself. */
let website: string | null = null;
let signedOut = () => {};

/** `onSignedOut`: the service doesn't know who asks any more. */
export function setSiteApiBase(
  base: string,
  { site, onSignedOut = () => {} }: { site: string; onSignedOut?: () => void },
) {
  apiBase = base;
  website = site;
  signedOut = onSignedOut;
}

/** Inside the app, pages of the website open in the browser. */
export const isInsideApp = () => website !== null;

export const siteApiUrl = (path: string) => new URL(apiBase + path, location.href).href;

/** The address of a page of the website. */
export const sitePageUrl = (path: string) => (website || `https://${SITE_HOST}`) + path;

/** Where streamers help each other: the way into the Discord server. */
export const communityUrl = () => sitePageUrl('/discord');

export class SiteApiError extends Error {
  /** 0 when nothing answered. */
  readonly status: number;
  /** The service's code for the reason, where it gave one. */
  readonly why: string | undefined;

  constructor(message: string, status: number, why?: unknown) {
    super(message);
    this.name = 'SiteApiError';
    this.status = status;
    this.why = typeof why === 'string' ? why : undefined;
  }
}

/**
 * What the reader sees of an `error` of the service; empty for a mere code, so that the caller can say it
 * better.
 */
export function siteErrorWording(error: unknown, status?: number): string {
  if (typeof error !== 'string') return '';
  const text = error.trim();
  return plainError(text, { status }) ?? (/^[a-z0-9_.:-]+$/.test(text) ? '' : text);
}

function hasShape(answer: unknown, shape: Shape): boolean {
  if (isList(shape)) return isList(answer);
  if (!isObject(shape)) return true;
  return isObject(answer) && Object.entries(shape).every(([name, part]) => hasShape(own(answer, name), part));
}

/**
 * The paths belong to the service, not to the app's own server: callers name the answer's type and read it
 * with care.
 */
export async function siteApiRequest<Answer = unknown>(
  path: string,
  { method = 'POST', body, headers, shape }: Call = {},
): Promise<Answer> {
  const withBody = body !== undefined || method === 'POST';
  let response: Response;
  try {
    response = await fetch(siteApiUrl(path), {
      method,
      headers: { ...(withBody && { 'content-type': 'application/json' }), ...ownHeaders(), ...headers },
      body: withBody ? JSON.stringify(body ?? {}) : undefined,
    });
  } catch {
    throw new SiteApiError(plainError('Failed to fetch') ?? '', 0);
  }
  const answer = await response.json().catch(() => null);
  const { status } = response;
  if (status === 401) signedOut();
  if (!response.ok || answer === null || answer.error) {
    const sentence = siteErrorWording(answer?.error, status) || plainError(`HTTP ${status}`, { status });
    throw new SiteApiError(sentence ?? '', status, answer?.why);
  }
  if (shape && !hasShape(answer, shape)) {
    console.warn(`[site] ${path}: the answer lacks what it must have`);
    throw new SiteApiError(plainError('HTTP 502', { status: 502 }) ?? '', 502);
  }
  return shape ? (completed(answer, shape) as Answer) : answer;
}

export const sitePost = <Answer = unknown>(path: string, body: unknown = {}, shape?: Shape) =>
  siteApiRequest<Answer>(path, { body, shape });
