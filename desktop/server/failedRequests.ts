import type { Request, RequestHandler } from 'express';
import { CALLER_HEADER } from '../lib/caller.ts';

interface Deps {
  /** Writes at most one line a minute per tag. */
  noteFail: (tag: string, error: string, extra: Record<string, unknown>) => void;
  /** Words a technical error for the streamer; the raw text moves to `detail`. */
  plainHttpError: (body: unknown, status: number, path: string) => unknown;
  /** The token that only the app's own windows carry in their user agent. */
  userAgentToken: string;
}

/** Polled routes that answer 400 or more whenever their check has nothing yet. */
const QUIET = '/api/debug/';

/** What went wrong, as an answer tells it. */
function errorText(body: unknown): string {
  if (typeof body !== 'object' || body === null) return '';
  const { error, message, reason } = body as Record<string, unknown>;
  const told = error || message || reason;
  if (!told) return '';
  if (typeof told === 'string') return told;
  try {
    return JSON.stringify(told) ?? '';
  } catch {
    return '';
  }
}

/** Who asked: the name that the caller gives itself, else what its user agent says. */
function CALLER(req: Request, userAgentToken: string): string {
  const name = req.get(CALLER_HEADER);
  if (name) return name.slice(0, 40);
  const agent = req.get('User-Agent');
  if (!agent) return 'script';
  if (/sendaro-obs-plugin/i.test(agent)) return 'obs-plugin';
  if (agent.includes(userAgentToken)) return 'app';
  return /obs/i.test(agent) ? 'obs' : 'browser';
}

/**
 * Makes the errors of every JSON answer readable, and leaves one log line for each request that failed. Bodies and
 * queries are never logged: they can carry stream keys and tokens.
 */
export function failedRequests({ noteFail, plainHttpError, userAgentToken }: Deps): RequestHandler {
  return (req, res, next) => {
    const { path } = req;
    if (!path.startsWith('/api/') || path.startsWith(QUIET)) return next();
    const startedAt = Date.now();
    let told = '';

    const sendJson = res.json.bind(res);
    res.json = body => {
      if (res.statusCode >= 400) told = errorText(body);
      let readable = body;
      try {
        readable = plainHttpError(body, res.statusCode, path);
      } catch (error) {
        console.warn('[http] an error text stays as it was:', error);
      }
      return sendJson(readable);
    };

    res.once('finish', () => {
      if (res.statusCode < 400) return;
      // The pattern, not the address: names in a path would give each its own line.
      const route = req.route ? req.baseUrl + req.route.path : path;
      noteFail(`api ${req.method} ${route} ${res.statusCode}`, told || `HTTP ${res.statusCode}`, {
        ms: Date.now() - startedAt,
        from: CALLER(req, userAgentToken),
      });
    });
    next();
  };
}
