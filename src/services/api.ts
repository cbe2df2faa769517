import type { Answer, Body, Failure, PathParams, Query, RouteKey } from '#shared/contract/index.ts';
import { pathPart } from '#shared/pathPart.ts';
import { sentences } from '#shared/sentences.ts';
import type { Place } from '#shared/settings/edits.ts';
import { t } from '../i18n/index.ts';
import { APP_BASE } from './address.ts';
import { toast } from './toast.ts';
import { ownHeaders } from './windowKey.ts';

/** A member that may be left out when nothing in it is required. */
type Member<Name extends string, Value> = [Value] extends [undefined]
  ? { [N in Name]?: undefined }
  : // biome-ignore lint/complexity/noBannedTypes: asks whether an empty object would do.
    {} extends Value
    ? { [N in Name]?: Value }
    : { [N in Name]: Value };

type Input<K extends RouteKey> = Member<'params', PathParams<K>> & { query?: Query<K> };
type Call<K extends RouteKey> = Input<K> &
  (Member<'body', Body<K>> | { rawBody: BodyInit }) & { headers?: Record<string, string> };
// biome-ignore lint/complexity/noBannedTypes: asks whether an empty object would do.
type Args<Options> = {} extends Options ? [options?: Options] : [options: Options];

/** Failures are thrown or shown, never answered. */
type Success<K extends RouteKey> = Exclude<Answer<K>, Failure>;

interface AnyCall {
  params?: unknown;
  query?: unknown;
  body?: unknown;
  rawBody?: BodyInit;
  headers?: Record<string, string>;
}

export class ApiError extends Error {
  /** 0 when nothing answered. */
  readonly status: number;
  readonly data: unknown;

  constructor(message: string, status: number, data: unknown = null) {
    super(message);
    this.name = 'ApiError';
    this.status = status;
    this.data = data;
  }
}

/** The app itself gave no answer. */
export const isUnreached = (error: unknown) => error instanceof ApiError && error.status === 0;

export const appNotRunningText = () => t('Check that Sendaro is still running.');
export const appAnsweredText = (status: number) => t('The app answered {status}', { status });

function addressOf(pattern: string, params: unknown, query: unknown) {
  const given = (params ?? {}) as Record<string, unknown>;
  const path = pattern.replace(/:(\w+)/g, (_, name: string) => pathPart(String(given[name])));
  const wanted = Object.entries(query ?? {}).filter(([, value]) => value !== undefined && value !== null);
  const search = new URLSearchParams(wanted.map(([name, value]) => [name, String(value)])).toString();
  return APP_BASE + path + (search && `?${search}`);
}

/** Null when the app can't be reached. */
function request(key: string, { params, query, body, rawBody, headers }: AnyCall) {
  const [method, pattern = ''] = key.split(' ');
  const asJson = rawBody === undefined && body !== undefined;
  return fetch(addressOf(pattern, params, query), {
    method,
    cache: 'no-store',
    headers: { ...ownHeaders(), ...headers, ...(asJson && { 'content-type': 'application/json' }) },
    body: asJson ? JSON.stringify(body) : rawBody,
  }).catch(() => null);
}

/** `json` is null for a body that is none. */
async function read(response: Response) {
  const json: unknown = await response.json().catch(() => null);
  const error = (json as { error?: unknown } | null)?.error;
  return {
    json,
    ok: response.ok,
    status: response.status,
    failed: !response.ok || Boolean(error),
    reason: typeof error === 'string' ? error : '',
  };
}

/** The answer, or null when the app can't be reached. */
async function send(key: string, call: AnyCall) {
  const response = await request(key, call);
  return response && read(response);
}

/** Throws an `ApiError` whose message the streamer may read. */
export async function apiRequest<K extends RouteKey>(key: K, ...[call]: Args<Call<K>>): Promise<Success<K>> {
  const answer = await send(key, (call ?? {}) as AnyCall);
  if (!answer) throw new ApiError(appNotRunningText(), 0);
  const { json, status, failed, reason } = answer;
  if (failed || json === null) throw new ApiError(reason || appAnsweredText(status), status, json);
  return json as Success<K>;
}

/**
 * For answers whose `error` is news and not a failure, such as why a channel can't be read just now. Throws only when
 * there is no answer.
 */
export async function apiRead<K extends RouteKey & `GET ${string}`>(
  key: K,
  ...[call]: Args<Call<K>>
): Promise<Answer<K>> {
  const answer = await send(key, (call ?? {}) as AnyCall);
  if (!answer) throw new ApiError(appNotRunningText(), 0);
  const { json, ok, status, reason } = answer;
  if (!ok || json === null) throw new ApiError(reason || appAnsweredText(status), status, json);
  return json as Answer<K>;
}

/** A file that the streamer keeps. Throws as `apiRequest` does. */
export async function apiFile<K extends RouteKey & `GET ${string}`>(key: K, ...[call]: Args<Input<K>>) {
  const response = await request(key, (call ?? {}) as AnyCall);
  if (!response) throw new ApiError(appNotRunningText(), 0);
  if (!response.ok) {
    const { json, status, reason } = await read(response);
    throw new ApiError(reason || appAnsweredText(status), status, json);
  }
  const [, name = ''] = /filename="(.+?)"/.exec(response.headers.get('content-disposition') ?? '') ?? [];
  return { name, content: await response.blob() };
}

/** Never throws: a failure is shown to the streamer and answers null. */
export async function apiPostWithToast<K extends RouteKey>(
  key: K,
  ...[call]: Args<Call<K> & { failMessage?: string }>
): Promise<Success<K> | null> {
  const { failMessage = t('That did not work'), ...rest } = (call ?? {}) as AnyCall & {
    failMessage?: string;
  };
  const answer = await send(key, rest);
  if (!answer) {
    toast(`${failMessage}. ${appNotRunningText()}`, 'error');
    return null;
  }
  const { json, status, failed, reason } = answer;
  if (failed) {
    const problem = reason || t('the app answered {status}', { status });
    toast(t('{name}: {problem}', { name: failMessage, problem }), 'error');
    return null;
  }
  return (json ?? {}) as Success<K>;
}

/** For requests whose failure the streamer needn't see: the answer whatever its status, or null. */
export async function postJson<K extends RouteKey>(
  key: K,
  ...[call]: Args<Call<K>>
): Promise<Answer<K> | Failure | null> {
  const answer = await send(key, { body: {}, ...(call as AnyCall) });
  return (answer?.json ?? null) as Answer<K> | Failure | null;
}

export const apiFetchConfig = () => apiRequest('GET /api/config').catch(() => null);

let first: ReturnType<typeof apiFetchConfig> | undefined;
/** The page's first question, which all that start with it share. */
export function firstConfig() {
  first ??= apiFetchConfig();
  return first;
}

/** A slider that is dragged while the app is closed fails dozens of times. */
const WARN_EVERY = 10_000;
let warnedAt = Number.NEGATIVE_INFINITY;

const NOT_ALLOWED = 403;

export function warnSettingsNotSaved(detail = '') {
  const now = performance.now();
  if (now - warnedAt < WARN_EVERY) return;
  warnedAt = now;
  if (detail) tellNotSaved(detail);
  else toast.error(sentences([t('That change was not saved.'), appNotRunningText()]));
}
const tellNotSaved = (detail: string) => toast.error(t('That change was not saved: {detail}', { detail }));

type Save = 'PATCH /api/settings' | 'POST /api/settings';

/** Whether it was saved. `refused` are the edits that were not, by their number. */
export interface Saved {
  ok: boolean;
  status: number;
  refused?: readonly number[];
}

/** `quiet`: nobody is told when it fails. */
export async function saveSettings<K extends Save>(key: K, call: Call<K>, quiet = false): Promise<Saved> {
  const answer = await send(key, call);
  if (!answer) {
    if (!quiet) warnSettingsNotSaved();
    return { ok: false, status: 0 };
  }
  const { json, status, failed, reason } = answer;
  const {
    ok: isSaved,
    refused,
    why,
  } = (json ?? {}) as { ok?: unknown } & Omit<Answer<'PATCH /api/settings'>, 'ok'>;
  const ok = !failed && isSaved !== false;
  const refusal = why || (status === NOT_ALLOWED && reason);
  if (!quiet) {
    // What is taken back under the streamer's hands is said each time.
    if (refusal) tellNotSaved(refusal);
    else if (!ok) warnSettingsNotSaved(reason || t('the app answered {status}', { status }));
  }
  return { ok, status, ...(refused && { refused }) };
}

/** One value that a page sends by itself, such as a key that it has no copy of. */
export const saveSetting = (at: Place, to: unknown) =>
  saveSettings('PATCH /api/settings', { body: { edits: [{ at, to }] } });

export const postSettings = (patch: Body<'POST /api/settings'>) =>
  saveSettings('POST /api/settings', { body: patch });
