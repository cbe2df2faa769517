/*
 * Keeps a live socket to StreamElements and hands its tips to the feed. The token is read before
 * dialling, so one that is no JWT or is past its expiry is refused without a connection. After the
 * welcome two topics are subscribed to, and the answer to the first decides whether the feed
 * counts as joined. A reconnect frame leaves a token in `resume`, which the next visit puts in its
 * address instead of subscribing anew.
 */
import { cut, isNumber, isObject, type Members, own, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { watchSilence } from '../../lib/silence.ts';
import type { Dial, Feed } from './feed.ts';
import { openSocket } from './socket.ts';

const TOPIC = 'channel.tips';
/** Repeats a tip once the streamer's moderators have decided on it. */
const REVIEWS = 'channel.tips.moderation';

/** What a JWT says. Whether it is genuine is for StreamElements to find out. Null for what is no JWT. */
function decodeJwt(token: string): Members | null {
  const parts = token.split('.');
  const payload = orElse(null, () => JSON.parse(Buffer.from(parts[1] ?? '', 'base64url').toString()));
  return parts.length === 3 && isObject(payload) ? payload : null;
}

/**
 * A missing status or approval counts as good, so a tip is held back only by a stated other value.
 * One that is still pending is dropped here and gets through when the reviews topic repeats it as
 * allowed, under the same `_id`.
 */
function handOn(data: unknown, feed: Feed) {
  if ((own(data, 'status') ?? 'success') !== 'success') return;
  if ((own(data, 'approved') ?? 'allowed') !== 'allowed') return;
  const donation = own(data, 'donation');
  const user = own(donation, 'user');
  feed.tip(own(data, '_id'), {
    user: own(user, 'username') || own(user, 'name'),
    amount: own(donation, 'amount'),
    currency: own(donation, 'currency'),
    message: own(donation, 'message'),
  });
}

export const streamelements: Dial = ({ address, token, feed, times }) => {
  /** Lets the next connection take up where the last one was told to leave. Good for one. */
  let resume = '';

  return () => {
    const account = decodeJwt(token);
    // JWTs count in seconds: an `exp` of 1000 becomes 1,000,000 ms, long past. Without a numeric
    // `exp` this is 0, which is not treated as expired.
    const expiresAt = isNumber(account?.exp) ? account.exp * 1000 : 0;
    const hasExpired = expiresAt > 0 && expiresAt < Date.now();
    feed.expires(expiresAt);
    if (!account || hasExpired) {
      feed.refuse(account ? 'expired' : 'not_jwt');
      return () => {};
    }

    const nonce = `sd-${Date.now()}`;
    const query = resume && `?${new URLSearchParams({ reconnect_token: resume })}`;
    // Spent as soon as it is read, so if the resumed visit fails, the one after it subscribes from
    // scratch.
    resume = '';
    let joined = false;
    const silence = watchSilence({
      askAfterMs: times.pingMs,
      dropAfterMs: times.silenceMs,
      ask: () => socket.ping(),
      drop: () => feed.retry('lost'),
    });

    function join() {
      joined = true;
      feed.joined();
    }

    function subscribe(topic: string, as: string) {
      const room = toText(account?.channel);
      const data = { topic, room, token, token_type: 'jwt' };
      socket.send(JSON.stringify({ type: 'subscribe', nonce: as, data }));
    }

    function subscribed(error: unknown) {
      if (!error) return join();
      // The token is taken out first, because these words go to the log and into the status.
      const words = toText(error).replaceAll(token, '…');
      // A refusal that speaks of the token ends the tries; anything else, such as `err_internal`,
      // is tried again.
      if (/unauthori|forbidden|token/i.test(words)) return feed.refuse('bad_token');
      console.warn('[tips] StreamElements refused to send tips:', cut(words, 100));
      feed.retry('refused', cut(words, 100));
    }

    const socket = openSocket({
      address: `${address}/${query}`,
      feed,
      onText(text) {
        const frame: unknown = orElse(null, () => JSON.parse(text));
        const data = own(frame, 'data');
        const type = own(frame, 'type');
        // A resumed connection still has its subscriptions, so the welcome alone means joined.
        if (type === 'welcome' && query) join();
        else if (type === 'welcome') {
          subscribe(TOPIC, nonce);
          subscribe(REVIEWS, `${nonce}-reviews`);
        }
        const error = own(frame, 'error');
        // An answer without a nonce is taken for the one about tips. A refused reviews topic only
        // causes a warning.
        if (type === 'response' && (own(frame, 'nonce') ?? nonce) === nonce) subscribed(error);
        else if (type === 'response' && error) {
          console.warn('[tips] StreamElements does not tell of reviews:', cut(toText(error), 100));
        }
        if (type === 'reconnect') {
          // Stored before the feed reopens, since the next dial reads it.
          resume = toText(own(data, 'reconnect_token'));
          feed.reopen();
        }
        if (type === 'message' && [TOPIC, REVIEWS].includes(toText(own(frame, 'topic')))) handOn(data, feed);
      },
      onPong: silence.heard,
      onClose: () => feed.retry(joined ? 'lost' : 'cant_reach'),
    });

    return () => {
      silence.stop();
      socket.leave();
    };
  };
};
