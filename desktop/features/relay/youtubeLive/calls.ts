/*
 * Puts the YouTube live calls behind one token and turns refusals into errors that tell the caller
 * whether another try makes sense. A request that fails on the way is rethrown by ask as a plain
 * Error; an answer with a bad status goes through trouble and becomes a YoutubeTrouble. Broadcasts
 * in answers pass through readBroadcast, so callers work with one flat shape. A new broadcast has
 * to be created first and then bound to a stream key.
 */
import { msg } from '#shared/msg.ts';
import { plainError } from '#shared/plainError/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut, isSwitch, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { readRefusal, titleForYoutube, type YoutubeAuth } from '../../../connectors/youtubeAuth/index.ts';
import { messageOf } from '../../../lib/messageOf.ts';

export const QUOTA_TEXT = msg(
  "Your stream is reaching YouTube. YouTube's daily limit for apps is used up, so Sendaro can't press Go live there for you today: press Go live in YouTube Studio.",
);
const NOT_ENABLED = msg(
  "YouTube hasn't turned on live streaming for this channel yet. The first time, that can take 24 hours or more (YouTube Studio → Create → Go live).",
);
const DESCRIPTION_MAX = 5000;

/** YouTube said no. */
export class YoutubeTrouble extends Error {
  /** Merely too early, or YouTube's own fault: worth another try. */
  readonly isLater: boolean;
  /**
   * Kept apart from isLater: making a broadcast is tried again after it, while a refused start or
   * privacy change is not.
   */
  readonly isQuota: boolean;

  /**
   * The message is for the streamer; the cause holds YouTube's own words, which the log shows when
   * going live is refused.
   */
  constructor(message: string, { isLater = false, isQuota = false, cause = '' } = {}) {
    super(message, { cause });
    this.isLater = isLater;
    this.isQuota = isQuota;
  }
}

/** The more people may watch, the earlier it stands. */
export const PRIVACY = ['public', 'unlisted', 'private'];

interface Answer {
  status: number;
  body: unknown;
}
const isOk = ({ status }: Answer) => status >= 200 && status < 300;

/**
 * Missing parts end up as empty text, 0 or false, so an item that isn't there reads as a broadcast
 * without id and state. Where no end time is given, endedAt falls back to the publishing time, so
 * finished broadcasts can still be sorted to find the latest.
 */
export function readBroadcast(item: unknown) {
  const [snippet, status, details] = ['snippet', 'status', 'contentDetails'].map(part => own(item, part));
  const lifeCycle = toText(own(status, 'lifeCycleStatus'));
  const forKids = own(status, 'selfDeclaredMadeForKids');
  return {
    id: toText(own(item, 'id')),
    title: toText(own(snippet, 'title')),
    description: toText(own(snippet, 'description')),
    /** 0 where it was never scheduled. */
    dueAt: Date.parse(toText(own(snippet, 'scheduledStartTime'))) || 0,
    endedAt: toText(own(snippet, 'actualEndTime')) || toText(own(snippet, 'publishedAt')),
    lifeCycle,
    isLive: ['live', 'liveStarting'].includes(lifeCycle),
    isOver: ['complete', 'revoked'].includes(lifeCycle),
    privacy: toText(own(status, 'privacyStatus')),
    forKids: isSwitch(forKids) ? forKids : undefined,
    /** The stream key that it takes its picture from. */
    streamId: toText(own(details, 'boundStreamId')),
    autoStart: own(details, 'enableAutoStart') === true,
    autoStop: own(details, 'enableAutoStop') === true,
  };
}
export type Broadcast = ReturnType<typeof readBroadcast>;

/** What the app asks of YouTube to get a stream live there. Each call costs units of the day: a list 1, a change 50. */
export function youtubeCalls(api: YoutubeAuth['api'], token: string, t: Translate) {
  const ask = (method: string, path: string, json?: object) =>
    api(token, path, { method, json, purpose: 'going live by itself' }).catch(error => {
      // Not a YoutubeTrouble, which is how createFor tells a failed request from a plain no and
      // tries it again.
      throw new Error(plainError(error, { platform: 'YouTube' }) ?? messageOf(error), { cause: error });
    });

  // Returns the error for the caller to throw. The order matters: named reasons and sign-in come
  // before the general case. A 503 without a message ends as "YouTube answered 503", with isLater
  // set.
  function trouble({ status, body }: Answer, otherwise: string) {
    const { reason, message } = readRefusal(body);
    if (reason === 'liveStreamingNotEnabled' || reason === 'livePermissionBlocked') {
      return new YoutubeTrouble(t(NOT_ENABLED));
    }
    if (status === 401) {
      return new YoutubeTrouble(t("YouTube stopped accepting Sendaro's sign-in. Connect YouTube again."));
    }
    // A 403 alone isn't enough, since a used-up quota may come with that status too and has to
    // reach the check below.
    if (reason === 'insufficientLivePermissions' || (status === 403 && /scope|permission/i.test(message))) {
      return new YoutubeTrouble(
        t("YouTube didn't allow Sendaro to manage broadcasts. Connect YouTube again."),
      );
    }
    if (/quota/i.test(`${reason} ${message}`)) return new YoutubeTrouble(t(QUOTA_TEXT), { isQuota: true });
    return new YoutubeTrouble(`${otherwise}: ${message || t('YouTube answered {status}', { status })}`, {
      isLater: status >= 500,
      cause: message || `status ${status}`,
    });
  }

  // Asks for one page, so at most 50 broadcasts come back.
  async function list(which: string) {
    const parts = 'part=id,snippet,status,contentDetails&maxResults=50';
    const answer = await ask('GET', `/liveBroadcasts?${parts}&broadcastStatus=${which}&broadcastType=all`);
    if (answer.status !== 200) throw trouble(answer, t("YouTube didn't list your broadcasts"));
    return itemsOf(own(answer.body, 'items')).map(readBroadcast);
  }

  return {
    /** The stream keys on which YouTube gets a picture right now. */
    async receivingKeys() {
      const answer = await ask('GET', '/liveStreams?part=id,status&mine=true&maxResults=50');
      if (answer.status !== 200) throw trouble(answer, t("YouTube didn't list your stream keys"));
      return itemsOf(own(answer.body, 'items'))
        .filter(stream => own(own(stream, 'status'), 'streamStatus') === 'active')
        .map(stream => toText(own(stream, 'id')));
    },
    list,
    /** How it stands; "" when it is gone. */
    async lifeCycleOf(id: string) {
      // An id that YouTube no longer knows gives an empty list rather than a refusal, so its first
      // item is undefined and the state "".
      const answer = await ask('GET', `/liveBroadcasts?part=id,status&id=${encodeURIComponent(id)}`);
      if (answer.status !== 200) throw trouble(answer, t("YouTube didn't list your broadcasts"));
      return readBroadcast(itemsOf(own(answer.body, 'items'))[0]).lifeCycle;
    },

    // Scheduled for this very moment and with Auto-start on, so no call to turn is needed once a
    // picture arrives on the bound key.
    async create(wish: { title: string; description: string; privacy: string; autoStop: boolean }) {
      const answer = await ask('POST', '/liveBroadcasts?part=id,snippet,status,contentDetails', {
        snippet: {
          title: titleForYoutube(wish.title),
          description: cut(wish.description, DESCRIPTION_MAX),
          scheduledStartTime: new Date().toISOString(),
        },
        status: { privacyStatus: wish.privacy, selfDeclaredMadeForKids: false },
        contentDetails: {
          enableAutoStart: true,
          enableAutoStop: wish.autoStop,
          enableDvr: true,
          enableEmbed: true,
          recordFromStart: true,
          monitorStream: { enableMonitorStream: false, broadcastStreamDelayMs: 0 },
        },
      });
      const made = readBroadcast(answer.body);
      // An answer without an id counts as a failure even at status 200, because binding and
      // remembering the broadcast both need it.
      if (!isOk(answer) || !made.id) throw trouble(answer, t("YouTube didn't make the broadcast"));
      return made;
    },
    // Separate from create so that createFor can repeat it alone: when binding fails, the
    // broadcast already made is kept and no second one appears.
    async bind(id: string, streamId: string) {
      const which = `id=${encodeURIComponent(id)}&streamId=${encodeURIComponent(streamId)}`;
      const answer = await ask('POST', `/liveBroadcasts/bind?${which}&part=id,contentDetails`);
      if (!isOk(answer)) {
        throw trouble(answer, t("YouTube didn't connect the broadcast to your stream key"));
      }
    },

    async turn(id: string, to: 'live' | 'complete') {
      const which = `broadcastStatus=${to}&id=${encodeURIComponent(id)}`;
      const answer = await ask('POST', `/liveBroadcasts/transition?${which}&part=status`);
      const { reason, message } = readRefusal(answer.body);
      // A redundant transition means that the broadcast is already in that state, so asking twice
      // counts as success.
      if (isOk(answer) || reason === 'redundantTransition') return;
      if (reason === 'errorStreamInactive') {
        throw new YoutubeTrouble(
          t("YouTube isn't getting your stream right now. Check in Platforms that YouTube is sending."),
        );
      }
      // isLater lets takeLive count this as a try and wait 20 seconds, then 40, 80, 160 and 300,
      // before the sixth refusal gives up.
      if (reason === 'invalidTransition') {
        throw new YoutubeTrouble(t("YouTube isn't ready to go live yet."), { isLater: true, cause: message });
      }
      throw trouble(answer, t("YouTube didn't go live"));
    },

    /** Answers who may watch it afterwards. */
    async setPrivacy({ id, forKids }: Broadcast, privacy: string) {
      // Both fields belong to the status part that this call writes, so the broadcast's own
      // forKids goes along. Where it is unknown it is undefined, which JSON leaves out.
      const answer = await ask('PUT', '/liveBroadcasts?part=status', {
        id,
        status: { privacyStatus: privacy, selfDeclaredMadeForKids: forKids },
      });
      if (!isOk(answer)) throw trouble(answer, t("YouTube didn't change who can watch"));
      // YouTube's answer comes first, since keepPrivate compares it with the wish to notice a
      // change that didn't take. The asked value stands in only when the answer names none.
      return readBroadcast(answer.body).privacy || privacy;
    },
  };
}
export type YoutubeCalls = ReturnType<typeof youtubeCalls>;
