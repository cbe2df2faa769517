/*
 * Answers the requests of a YouTube reader out of the state that a test holds, in the nested
 * shapes of YouTube's pages and web API. A reader goes from a channel's live page to a video id,
 * from there to the chat page, and on to get_live_chat with the token it found. Each token carries
 * the broadcast's id and a place in its messages, so nothing is remembered here about who has read
 * what.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { Responder } from '../standIn.ts';
import { type Broadcast, CHANNEL, type Message, PAST, type State, viewerId } from './state.ts';

const OWNER = [{ liveChatAuthorBadgeRenderer: { icon: { iconType: 'OWNER' } } }];

/**
 * The first kind that fits wins, so a message with both joins and months comes out as a join.
 * Without any of these marks it is paid or plain text.
 */
function rendererOf(message: Message, { id }: Broadcast) {
  // Message 3 of broadcast abc gets the id web-abc-3, and an at of 5 becomes the timestamp 5000.
  const common = {
    id: `web-${id}-${message.number}`,
    timestampUsec: String(message.at * 1000),
    authorName: { simpleText: message.author },
    authorExternalChannelId: viewerId(message.author),
    message: { runs: [{ text: message.text }] },
    ...(message.author === CHANNEL.title && { authorBadges: OWNER }),
  };
  if (message.gift) {
    return {
      giftMessageViewModel: {
        id: common.id,
        text: { content: `sent ${message.text}` },
        authorName: { content: `${message.author} ` },
        giftImage: { sources: [{ url: 'https://pictures.test/gift.png' }] },
      },
    };
  }
  if (message.joins) {
    // The text moves to the header here, so the item carries no message of its own.
    const { message: headerSubtext, ...who } = common;
    return { liveChatMembershipItemRenderer: { ...who, headerSubtext } };
  }
  if (message.months) {
    const headerPrimaryText = { runs: [{ text: `Member for ${message.months} months` }] };
    const headerSubtext = { simpleText: 'Night Owls' };
    return { liveChatMembershipItemRenderer: { ...common, headerPrimaryText, headerSubtext } };
  }
  if (message.isGiven) return { liveChatSponsorshipsGiftRedemptionAnnouncementRenderer: common };
  if (message.gifts) {
    const { id, timestampUsec, authorName, authorExternalChannelId } = common;
    const primaryText = { runs: [{ text: `Gifted ${message.gifts} Night Owl memberships` }] };
    const header = { liveChatSponsorshipsHeaderRenderer: { authorName, primaryText } };
    return {
      liveChatSponsorshipsGiftPurchaseAnnouncementRenderer: {
        id,
        timestampUsec,
        authorExternalChannelId,
        header,
      },
    };
  }
  return message.paid
    ? { liveChatPaidMessageRenderer: { ...common, purchaseAmountText: { simpleText: message.paid } } }
    : { liveChatTextMessageRenderer: common };
}

const view = (continuation: string) => ({ continuation: { reloadContinuationData: { continuation } } });

function chatPage(id: string) {
  // The second token is the one that names the broadcast: 'abc past' is later split at the space
  // into the id and the starting place.
  const subMenuItems = [view('top chat'), view(`${id} past`)];
  const viewSelector = { sortFilterSubMenuRenderer: { subMenuItems } };
  const liveChatRenderer = { header: { liveChatHeaderRenderer: { viewSelector } } };
  const data = JSON.stringify({ contents: { liveChatRenderer } });
  return `<script>{"INNERTUBE_API_KEY":"key"}</script><script>window["ytInitialData"] = ${data};</script>`;
}

/** What any visitor can read. */
export const website = ({ onAir, find }: State): Record<string, Responder> => ({
  'GET /super_stickers/sticker_ids_to_urls.csv': () => ({ body: 'owl,https://pictures.test/owl.png\r\n' }),
  [`GET /channel/${CHANNEL.id}/live`]() {
    const shown = onAir().find(({ hidden, privacy }) => !hidden && privacy === 'public');
    return { body: shown ? `"videoDetails":{"videoId":"${shown.id}","isLive":true}` : 'Home' };
  },
  'GET /live_chat'({ query }) {
    // An unknown video leaves all of these undefined or empty and ends in 'No chat'.
    const { id = '', live, hidden, chatOn } = find(query.get('v')) ?? {};
    return { body: live && !hidden && chatOn ? chatPage(id) : 'No chat' };
  },
  'POST /youtubei/v1/live_chat/get_live_chat'({ body }) {
    const [id, from] = toText(own(body, 'continuation')).split(' ');
    const broadcast = find(id);
    if (!broadcast?.live || !broadcast.chatOn) return { body: {} };
    const { messages } = broadcast;
    // Cut first, filter after: places count deleted messages too. With five messages, 'abc 3'
    // gives the last two, less any that were deleted. The other way round, a deletion would shift
    // the places and skip messages.
    const shown = messages.slice(from === 'past' ? -PAST : Number(from)).filter(({ deleted }) => !deleted);
    const actions = shown.map(message => ({ addChatItemAction: { item: rendererOf(message, broadcast) } }));
    // The next place is the full length, so an answer stays empty until something new is said.
    const next = { continuation: `${id} ${messages.length}`, timeoutMs: 10_000 };
    const continuations = [{ invalidationContinuationData: next }];
    return { body: { continuationContents: { liveChatContinuation: { actions, continuations } } } };
  },
  'POST /youtubei/v1/updated_metadata'({ body }) {
    // An unknown video is answered too, as not live and with '0' viewers.
    const { live, viewers = 0, title } = find(own(body, 'videoId')) ?? {};
    const counter = { ...(live && { isLive: true }), originalViewCount: String(viewers) };
    const actions = [
      { updateViewershipAction: { viewCount: { videoViewCountRenderer: counter } } },
      { updateTitleAction: { title: { runs: [{ text: title }] } } },
    ];
    return { body: JSON.stringify({ actions }) };
  },
});
