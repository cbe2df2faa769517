import type { Express, Request, RequestHandler, Response } from 'express';
import type { Answer, Body, Failure, PathParams, Query, RouteKey } from '#shared/contract/index.ts';
import { membersOf } from '#shared/settings/rules.ts';
import { ACTION_CALLER, CALLER_HEADER } from '../lib/caller.ts';
import { messageOf } from '../lib/messageOf.ts';
import { isWebhook } from './gates.ts';

/** A field named by the contract but sent by anyone: its name is known, its value must still be read. */
type Untrusted<T> = T extends readonly unknown[]
  ? unknown
  : T extends object
    ? { [K in keyof T]?: unknown }
    : unknown;

interface Call<K extends RouteKey> {
  /** Always an object, whatever was posted. */
  body: Untrusted<Body<K>>;
  query: { [Name in keyof Query<K>]?: string };
  params: PathParams<K>;
  req: Request;
  res: Response;
}

type Result<K extends RouteKey> = Answer<K> | Failure | Reply | undefined;
type Handler<K extends RouteKey> = (call: Call<K>) => Result<K> | Promise<Result<K>>;

/** Registers the handler of one route of the contract. */
export type Route = <K extends RouteKey>(key: K, handler: Handler<K>) => void;

class Reply {
  readonly status: number;
  readonly body: unknown;

  constructor(status: number, body: unknown) {
    this.status = status;
    this.body = body;
  }
}

/** An answer with a status of its own; a plain return value is sent with 200. */
export const reply = (status: number, body: unknown) => new Reply(status, body);

/** Only texts: a repeated query name keeps its last value, nested ones can't arise. */
function readQuery(query: Request['query']) {
  const read: Record<string, string> = {};
  for (const [name, value] of Object.entries(query)) {
    const last = Array.isArray(value) ? value.at(-1) : value;
    if (typeof last === 'string') read[name] = last;
  }
  return read;
}

/**
 * What a browser fetches to show, such as the avatar of a viewer, whose address comes from outside. Programs don't
 * say what they fetch for, and pages that read a picture or sound themselves accept nothing else.
 */
const isForShow = (req: Request) =>
  !['empty', 'document'].includes(req.get('Sec-Fetch-Dest') ?? 'empty') ||
  /^(?:image|audio)\//.test(req.get('Accept') ?? '');

/** Steps have their own way to run another action, which ends when it goes round in circles. */
const SETS_OFF_ACTIONS = /^\/api\/(?:actions\/run|simulate|kofi\/test)\b/;
/** What the web request of an action may reach here. */
const isForActions = (path: string, isControl: boolean) =>
  isWebhook(path) || (isControl && !SETS_OFF_ACTIONS.test(path));

/** Also for what is no route of the contract, such as what the service answers. */
export const notForActions: RequestHandler = (req, res, next) => {
  if (req.get(CALLER_HEADER) !== ACTION_CALLER) return next();
  res.status(403).json({ error: "forbidden: not for an action's web request" });
};

/** Tests that could reach the stream are refused in Live mode. */
export const lockedInLiveMode =
  (route: Route, productionMode: () => boolean): Route =>
  (key, handler) =>
    route(key, call => (productionMode() ? reply(403, { error: 'production mode enabled' }) : handler(call)));

/**
 * `anyMethod` is for control addresses: the pages POST to them, while Stream Deck keys, bookmarks and other programs
 * call them as they can.
 */
export function createRoute(app: Express, { anyMethod = false } = {}): Route {
  return (key, handler) => {
    const [method, path] = key.split(' ') as [string, string];
    const verb = anyMethod ? 'all' : (method.toLowerCase() as 'get' | 'post' | 'put' | 'patch' | 'delete');
    const gates = isForActions(path, anyMethod) ? [] : [notForActions];
    app[verb](path, ...gates, async (req, res) => {
      if (anyMethod && isForShow(req)) {
        return void res.status(403).json({ error: 'forbidden: a control address is no picture' });
      }
      try {
        const result = await handler({
          body: membersOf(req.body) as never,
          query: readQuery(req.query) as never,
          params: req.params as never,
          req,
          res,
        });
        // A handler that wrote the response itself (a download, a picture) answers nothing here.
        if (result === undefined || res.headersSent) return;
        if (result instanceof Reply) res.status(result.status).json(result.body);
        else res.json(result);
      } catch (error) {
        console.warn(`[http] ${method} ${path} failed:`, error);
        if (!res.headersSent) res.status(500).json({ error: messageOf(error) });
        else res.destroy();
      }
    });
  };
}
