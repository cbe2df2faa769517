import type { Translate } from '#shared/platforms/capabilities.ts';
import { createBackoff } from '../../lib/backoff.ts';

/** A name that stands for two addresses fails once for each, in one error. */
type ConnectionError = Error & { code?: string; errors?: ConnectionError[] };

const inner = (error: ConnectionError) => (error.code ? [] : (error.errors ?? []));

function tellingOne(error: ConnectionError): ConnectionError {
  const parts = inner(error);
  return parts.find(({ code }) => code && code !== 'ECONNREFUSED') ?? parts[0] ?? error;
}

const says = ({ code, message }: ConnectionError, ...codes: string[]) =>
  codes.some(one => code === one || message.includes(one));

/** Nothing listens at the address. */
export function isRefused(error: ConnectionError): boolean {
  const parts = inner(error);
  return parts.length ? parts.every(isRefused) : says(error, 'ECONNREFUSED');
}

interface Where {
  host?: string;
  port: number | string;
  /** How to turn the program's connection on, in the streamer's language. */
  how?: string;
}

/** What the streamer can do about a failed connection. The error's own words go to the log only. */
export function describeFailure(
  t: Translate,
  name: string,
  error: ConnectionError,
  { host = '127.0.0.1', port, how = '' }: Where,
): string {
  const cause = tellingOne(error);
  if (says(cause, 'ECONNREFUSED')) {
    const sentence = t(
      "{name} isn't open, or its connection is turned off. Open {name} and this connects by itself.",
      { name },
    );
    return how ? `${sentence} ${how}` : sentence;
  }
  if (says(cause, 'ENOTFOUND', 'EAI_AGAIN')) {
    return t("Can't find {host} on this network. Check the address you typed for {name}.", {
      name,
      host,
    });
  }
  // The socket gives up before the system does.
  if (says(cause, 'EHOSTUNREACH', 'ENETUNREACH', 'ETIMEDOUT', 'timed out')) {
    return t("{name} at {where} isn't answering. Check it is on and the address is right.", {
      name,
      where: `${host}:${port}`,
    });
  }
  return t("Couldn't reach {name}. Check that {name} is open and the address is right.", { name });
}

export const addressFailure = (t: Translate, name: string, port: number) =>
  t(
    'The {name} address looks wrong. Host should be just localhost (or localhost:{port}), with nothing else. Port should be the number {name} shows in its own settings.',
    { name, port },
  );

/**
 * A connection that dropped in mid-stream returns within two minutes; a program that stays closed is asked about
 * thirty times an hour.
 */
export const createProgramBackoff = (random?: () => number) =>
  createBackoff({
    steps: [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000, 30_000, 60_000, 120_000],
    floor: 500,
    random,
  });

/** The first tries, then every tenth. */
export const shouldLogFailure = (attempt: number) => attempt <= 3 || attempt % 10 === 0;
