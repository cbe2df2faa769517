/*
 * Fetches one file from the web and streams it to disk under a size limit. Redirects are followed
 * by hand so that each new address can be judged; then the answer's status, type and announced
 * size are checked before a byte is written, and the real size is counted as pieces pass. Any
 * failure deletes the file at the path and throws a sentence for the user, except TooBig, which
 * leaves the words to the caller. Two flags record how far things got, for choosing that sentence.
 */
import { createWriteStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { pipeline } from 'node:stream/promises';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { longRequest } from '../../../lib/longRequest.ts';
import { isAtHome } from '../../../lib/netAddress.ts';
import { fileNameOf } from './fileName.ts';
import { checkPlainAddress, PrivateAddress, publicLookup } from './publicOnly.ts';

const MOST_REDIRECTS = 5;
const SILENCE_MS = 60_000;

interface Download {
  url: string;
  /** Where it goes. Nothing stays there when it fails. */
  path: string;
  maxBytes: number;
  signal: AbortSignal;
  /** `total` is 0 where the server doesn't say it. */
  onProgress(received: number, total: number): void;
  t: Translate;
  silenceMs?: number;
  /** For somebody else: nothing on this PC or its network is fetched. */
  publicOnly?: boolean;
}

/** Nobody is there, or nothing leads there. */
const UNREACHED = new Set(['ECONNREFUSED', 'ETIMEDOUT', 'EHOSTUNREACH', 'ENETUNREACH']);

/** A sentence for the streamer. Anything else that is thrown is technical. */
class Refusal extends Error {}

/** Whoever set the limit knows how to say it. */
export class TooBig extends Refusal {}

/**
 * Functions, because the language is only known when a job brings its `t`. Codes that aren't
 * listed get a general sentence with the number.
 */
const STATUS: Record<number, (t: Translate) => string> = {
  401: t => t("That file isn't shared publicly. Share it with anyone who has the link, then try again."),
  403: t => t("That file isn't shared publicly. Share it with anyone who has the link, then try again."),
  404: t => t('Nothing was found at that link.'),
};

/** Streams a file from the web onto the disk. Refusals are sentences in the app's language. */
export async function download(job: Download) {
  const { url, path, maxBytes, signal, onProgress, t, silenceMs = SILENCE_MS, publicOnly } = job;
  let isArriving = false;
  let isSilent = false;
  // Used again for every redirect, so the signal, the silence limit and the lookup hold for each
  // address on the way.
  const asking = {
    headers: { 'user-agent': 'Sendaro (video import)', accept: '*/*' },
    signal,
    silenceMs,
    ...(publicOnly && { lookup: publicLookup }),
    onSilence() {
      isSilent = true;
    },
  };

  async function open() {
    let address = new URL(url);
    for (let redirects = 0; ; redirects++) {
      // Node looks up no name for a host that is already an IP address, so publicLookup alone
      // would miss those. Each redirect is checked anew.
      if (publicOnly) checkPlainAddress(address);
      const answer = await longRequest(address, asking);
      const { statusCode = 0, headers } = answer;
      // A 3xx answer without a location counts as the final one, and check then refuses it by its
      // status.
      const next = statusCode >= 300 && statusCode < 400 && headers.location;
      if (!next) return { answer, address };
      // Nobody reads the body of a redirect; draining it lets the connection go.
      answer.resume();
      // Counting starts at 0, so five redirects are followed and a sixth one throws.
      if (redirects === MOST_REDIRECTS) {
        throw new Refusal(t('The link kept sending us somewhere else.'));
      }
      // The location may be relative: "/b.mp4" stays on the host that sent it.
      const to = URL.parse(next, address.href);
      if (!to) throw new Refusal(t("The link sent us to an address that isn't valid."));
      const isWeb = /^https?:$/.test(to.protocol);
      // What is at home is the streamer's own business, and never that of a website.
      if (!isWeb || ((await isAtHome(to.hostname)) && !(await isAtHome(address.hostname)))) {
        throw new Refusal(t("The link sent us somewhere that isn't a web address."));
      }
      address = to;
    }
  }

  function check({ statusCode = 0, headers }: IncomingMessage) {
    if (statusCode < 200 || statusCode > 299) {
      const sentence = STATUS[statusCode]?.(t);
      throw new Refusal(sentence ?? t('The link answered with an error ({code}).', { code: statusCode }));
    }
    // Such a page comes with status 200, so without this it would be saved as if it were the
    // video.
    if (/^text\/html\b/i.test(headers['content-type'] ?? '')) {
      throw new Refusal(
        t(
          'That link opens a web page, not the file. Use a link that downloads it (in Google Drive or Dropbox, share it with anyone who has the link).',
        ),
      );
    }
  }
  function checkSize(bytes: number) {
    if (bytes > maxBytes) throw new TooBig();
  }

  try {
    const { answer, address } = await open();
    try {
      check(answer);
      // A missing or unreadable length becomes 0. That passes the size check, and then only the
      // count below holds the limit.
      const total = Number(answer.headers['content-length']) || 0;
      checkSize(total);
      // From here on, silence means a stalled download and no longer a link that doesn't answer.
      isArriving = true;
      let received = 0;
      await pipeline(
        answer,
        async function* count(pieces: AsyncIterable<Buffer>) {
          for await (const piece of pieces) {
            // Counted before the piece is passed on, so the one that goes over is never written.
            // With a limit of 100 and two pieces of 60, the second makes 120 and throws; exactly
            // 100 is allowed.
            received += piece.length;
            checkSize(received);
            onProgress(received, total);
            yield piece;
          }
        },
        createWriteStream(path, { mode: 0o600 }),
        { signal },
      );
      // Only tells something when the server gave a length: 900 of 1000 bytes is a broken file,
      // even if the stream ended without an error.
      if (received < total) throw new Refusal(t('The download broke off.'));
      if (received === 0) throw new Refusal(t('The link gave us an empty file.'));
      // The name is taken from the last address, since the pasted link may have been only a
      // redirect.
      return { name: fileNameOf(answer.headers['content-disposition'], address.href), bytes: received };
    } finally {
      // Also ends answers that were refused before their body was read, which would otherwise keep
      // the connection open.
      answer.destroy();
    }
  } catch (error) {
    // The path must belong to this download alone, as even a refusal before the first byte removes
    // what is there. A failed removal is swallowed so that it can't hide the real error.
    await rm(path, { force: true }).catch(() => {});
    throw error instanceof Refusal ? error : new Error(sentenceFor(error), { cause: error });
  }

  function sentenceFor(error: unknown) {
    const { code = '' } = error as NodeJS.ErrnoException;
    // The order matters. A stop or a long silence also surfaces as some error of the connection,
    // so both are asked about before the codes, which would name the wrong reason.
    if (signal.aborted) return t('The download was stopped.');
    if (error instanceof PrivateAddress) return t('That link leads to a private network address.');
    if (isSilent) return isArriving ? t('The download stalled.') : t("The link didn't answer.");
    if (code === 'ENOTFOUND' || code === 'EAI_AGAIN') return t("That web address couldn't be found.");
    if (code === 'ENOSPC') return t('Your PC is out of disk space. Free some up, then try again.');
    if (code === 'ECONNRESET' || code === 'ERR_STREAM_PREMATURE_CLOSE') return t('The download broke off.');
    if (UNREACHED.has(code)) return t("The link didn't answer.");
    // What the system says of the rest is for the log.
    return t('The download failed.');
  }
}
