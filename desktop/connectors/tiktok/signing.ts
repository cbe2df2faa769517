import type { ProtoMessageFetchResult } from 'tiktok-live-connector';
import { cut, own, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { bytesOf, openOutside } from '../../lib/outside.ts';
import { withoutQuotedKeys } from '../../lib/quotedKeys.ts';

const REQUEST_MS = 10_000;
const DAY_S = 86_400;

interface Refusal {
  /** 0 when it didn't answer. */
  status: number;
  /** How long it wants to be left alone; 0 when it doesn't say. */
  waitMs: number;
  /** No more joins today. */
  isDayUsedUp: boolean;
}

/** EulerStream let nobody in. */
export class SigningError extends Error {
  readonly refusal: Refusal;

  constructor(message: string, refusal: Partial<Refusal> = {}) {
    super(message);
    this.refusal = { status: 0, waitMs: 0, isDayUsedUp: false, ...refusal };
  }
}

interface Question {
  /** Where EulerStream is reached. */
  address: string;
  room: string;
  /** What the socket will call itself: its address is made for that. */
  userAgent: string;
  signApiKey: string;
  headers: Record<string, string>;
  signal: AbortSignal;
}

function ask({ address, room, userAgent, signApiKey, headers, signal }: Question, isOldWay: boolean) {
  const path = isOldWay ? '/webcast/fetch' : `/webcast/rooms/${encodeURIComponent(room)}/connect`;
  const query = new URLSearchParams({
    client: 'ttlive-node',
    cursor: '',
    user_agent: userAgent,
    client_enter: 'true',
    platform: 'web',
    ...(isOldWay && { room_id: room }),
  });
  const sent = {
    ...headers,
    accept: 'application/protobuf, application/json',
    ...(signApiKey && { 'x-api-key': signApiKey }),
  };
  return openOutside(`${address}${path}?${query}`, { headers: sent, signal, timeoutMs: REQUEST_MS }).catch(
    error => {
      throw new SigningError(error.message);
    },
  );
}

/** Its own words. A page that stands in for them has none. */
function wordsOf(said: string) {
  try {
    return toText(own(JSON.parse(said), 'message'));
  } catch {
    return said.trimStart().startsWith('<') ? '' : said;
  }
}

async function refusalOf(response: Response, signApiKey: string) {
  const { status, headers } = response;
  const said = withoutQuotedKeys(String(await bytesOf(response)), '', { headers: { key: signApiKey } });
  const seconds = Number(headers.get('retry-after') ?? headers.get('ratelimit-reset'));
  return new SigningError(cut(wordsOf(said).trim(), 200) || `status ${status}`, {
    status,
    // Its answers always tell when the allowance is renewed, which may be tomorrow.
    waitMs: status === 429 && seconds > 0 ? Math.min(seconds, DAY_S) * 1000 : 0,
    isDayUsedUp: said.includes('rate_limit_account_day'),
  });
}

interface WayIn {
  answer: ProtoMessageFetchResult;
  /** TikTok's, for the socket. */
  cookie: string;
  room: string;
}

/** Asks EulerStream for the signed address of a room's socket. Each answer is taken off a daily allowance. */
export async function askWayIn(question: Question): Promise<WayIn> {
  const { ProtoMessageFetchResult } = await import('tiktok-live-connector/dist/types/tiktok-schema.js');
  let response = await ask(question, false);
  if (response.status === 404) {
    await response.body?.cancel();
    response = await ask(question, true);
  }
  if (!response.ok) throw await refusalOf(response, question.signApiKey);
  const cookie = response.headers.get('x-set-tt-cookie');
  if (!cookie) throw new SigningError('no cookie for TikTok');
  const body = await bytesOf(response);
  const answer = orElse(null, () => ProtoMessageFetchResult.decode(body));
  if (!answer) throw new SigningError("an answer that can't be read");
  return { answer, cookie, room: response.headers.get('x-room-id') || question.room };
}
