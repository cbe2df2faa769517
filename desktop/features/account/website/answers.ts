/*
 * Takes a question from the website, has the rules judge it, fetches the answer from the app's own
 * server on this PC and posts it back through the cloud under the question's id. The rules may
 * rewrite the path and body, and what they return is what gets fetched. Refusals, failures and
 * answers that are too large take the same way back as JSON with an `error`, so the website isn't
 * left waiting for them.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isText, membersOf, toText } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../../connectors/cloudLink/index.ts';
import { orElse } from '../../../lib/guard.ts';
import type { WebsiteRules } from './rules.ts';
import { shownConfig } from './settings.ts';

const TIMEOUT_MS = 15_000;
/** In characters, as it travels. */
const ANSWER_MAX = 4 * 1024 * 1024;
/** No character takes more bytes, so that what is longer needn't be read to its end. */
const BYTES_EACH = 3;
const TEXTUAL = /^(?:text\/|application\/(?:json|xml|javascript))/i;

interface Answer {
  status: number;
  type: string;
  body: string;
  encoding?: 'base64';
}

interface Deps {
  cloud: CloudAccount;
  /** Of the app's own server. */
  port: number;
  headers: Record<string, string>;
  rules: WebsiteRules;
  t: Translate;
}

/**
 * Null means too much, and is not the same as an empty body. Returning from the loop also cancels
 * the rest of the download.
 */
async function readUpTo(most: number, { body }: Response) {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of body ?? []) {
    size += chunk.length;
    if (size > most) return null;
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/** What the website asks of this PC, answered by the app's own routes as far as the rules let it. */
export function createAnswers({ cloud, port, headers, rules, t }: Deps) {
  const refusal = (status: number, error: string): Answer => ({
    status,
    type: 'application/json',
    body: JSON.stringify({ error }),
  });

  async function answerTo(question: { method: string; path: unknown; body: unknown }): Promise<Answer> {
    if (!isText(question.path)) return refusal(400, t("The website can't ask for that."));
    const judged = rules({ ...question, path: question.path });
    if (!judged.ok) return refusal(judged.status, judged.error);
    const { method, path, body, refused } = judged;
    const isRead = method === 'GET' || method === 'HEAD';
    try {
      // The time limit also covers reading the body, not just the wait for the headers.
      const response = await fetch(`http://127.0.0.1:${port}${path}`, {
        ...(isRead
          ? { headers: { ...headers, accept: 'application/json' } }
          : {
              method,
              headers: { ...headers, 'content-type': 'application/json' },
              body: JSON.stringify(body ?? {}),
            }),
        signal: AbortSignal.timeout(TIMEOUT_MS),
      });
      const type = response.headers.get('content-type') ?? 'application/json';
      // That is 12 MiB of bytes. The exact limit is checked further down, on the finished text.
      const bytes = await readUpTo(ANSWER_MAX * BYTES_EACH, response);
      // Base64 turns three bytes into four characters, so a picture of more than 3 MiB ends up
      // over the limit.
      let text = (TEXTUAL.test(type) ? bytes?.toString() : bytes?.toString('base64')) ?? null;
      if (text !== null && response.ok && path.split('?', 1)[0] === '/api/config') {
        const whole = text;
        text = orElse(whole, () => JSON.stringify(shownConfig(JSON.parse(whole))));
      }
      // The other edits were saved, so the answer stays a success and also names those that were
      // refused and why.
      if (text !== null && response.ok && refused) text = JSON.stringify({ ...JSON.parse(text), ...refused });
      if (text === null || text.length > ANSWER_MAX) {
        return refusal(413, t("That's too much to show on the website. Open it in the app."));
      }
      return {
        status: response.status,
        type,
        body: text,
        ...(!TEXTUAL.test(type) && { encoding: 'base64' }),
      };
    } catch (error) {
      // A timeout and an answer that can't be parsed for the merge end here too.
      return refusal(502, t("Sendaro couldn't answer ({error}).", { error: (error as Error).message }));
    }
  }

  return async (question: unknown) => {
    const { id, method, path, body } = membersOf(question);
    // Without an id the answer couldn't be matched to its question, so nothing is fetched or
    // posted.
    if (!isText(id) || id === '') return;
    const answer = await answerTo({ method: toText(method) || 'GET', path, body });
    await cloud.forward({ method: 'POST', path: '/api/pc/answer', body: { id, ...answer } });
  };
}
