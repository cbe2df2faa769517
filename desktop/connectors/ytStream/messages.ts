/*
 * Turns the bytes of the chat stream's answers into the items that the Data API's list gives, and
 * builds the request that opens the stream. toResponse reads an answer's fields by number and
 * hands each item to toItem, which joins the snippet's common fields with the details found
 * through DETAILS and adds the author. Nothing is kept between calls.
 */
import type { LiveChatItem } from '../youtube/items.ts';
import { pb, type Reader, reader } from './wire.ts';

/** A removed message. */
const TOMBSTONE = 2;
/**
 * A number that isn't listed becomes 'unknown' in toItem and throws nothing.
 */
const TYPES = new Map([
  [1, 'textMessageEvent'],
  [TOMBSTONE, 'messageDeletedEvent'],
  [3, 'fanFundingEvent'],
  [4, 'chatEndedEvent'],
  [5, 'sponsorOnlyModeStartedEvent'],
  [6, 'sponsorOnlyModeEndedEvent'],
  [7, 'newSponsorEvent'],
  [10, 'userBannedEvent'],
  [15, 'superChatEvent'],
  [16, 'superStickerEvent'],
  [17, 'memberMilestoneChatEvent'],
  [18, 'membershipGiftingEvent'],
  [19, 'giftMembershipReceivedEvent'],
  [20, 'pollEvent'],
  [21, 'giftEvent'],
]);
const TEMPORARY_BAN = 2;

type Snippet = LiveChatItem['snippet'];
/**
 * toItem fills in the three omitted fields itself, whatever the kind of event.
 */
type Details = Omit<Snippet, 'type' | 'publishedAt' | 'displayMessage'>;

/** By field number of the snippet. */
const DETAILS: Record<number, (details: Reader) => Details> = {
  19: ({ text }) => ({ textMessageDetails: { messageText: text(1) } }),
  // Any ban type other than 2 counts as permanent. The channel id falls back to empty when the
  // user's part is missing.
  22: ({ message, number }) => ({
    userBannedDetails: {
      bannedUserDetails: { channelId: message(1)?.text(101) ?? '' },
      banType: number(2) === TEMPORARY_BAN ? 'temporary' : 'permanent',
      banDurationSeconds: number(4),
    },
  }),
  27: ({ text, number }) => ({
    superChatDetails: {
      amountMicros: number(1),
      currency: text(2),
      amountDisplayString: text(3),
      userComment: text(4),
      tier: number(5),
    },
  }),
  28: ({ text, number, message }) => ({
    superStickerDetails: {
      amountMicros: number(1),
      currency: text(2),
      amountDisplayString: text(3),
      tier: number(4),
      superStickerMetadata: { stickerId: message(5)?.text(1) ?? '', altText: message(5)?.text(2) ?? '' },
    },
  }),
  29: ({ text, flag }) => ({ newSponsorDetails: { memberLevelName: text(1), isUpgrade: flag(2) } }),
  30: ({ text, number }) => ({
    memberMilestoneChatDetails: { memberLevelName: text(1), memberMonth: number(2), userComment: text(3) },
  }),
  31: ({ text, number }) => ({
    membershipGiftingDetails: { giftMembershipsCount: number(1), giftMembershipsLevelName: text(2) },
  }),
  32: ({ text }) => ({
    giftMembershipReceivedDetails: { memberLevelName: text(1), gifterChannelId: text(2) },
  }),
  34: ({ text, number }) => ({
    giftDetails: { giftName: text(1), jewelsAmount: number(3), giftUrl: text(4), comboCount: number(8) },
  }),
};

/**
 * Without an author the result is an empty object, not fields with empty values.
 */
function authorOf(author: Reader | null): LiveChatItem['authorDetails'] {
  if (!author) return {};
  const { text, flag } = author;
  return {
    channelId: text(10101),
    displayName: text(103),
    profileImageUrl: text(104),
    isVerified: flag(4),
    isChatOwner: flag(5),
    isChatSponsor: flag(6),
    isChatModerator: flag(7),
  };
}

function toItem({ text, message }: Reader): LiveChatItem {
  const id = text(101);
  const snippet = message(2);
  // Without a snippet the type is 0, which TYPES doesn't list, so the item becomes 'unknown'.
  const type = snippet?.number(1) ?? 0;
  const removed = type === TOMBSTONE;
  // The presence of a field picks its reader, not the event's type. An absent field leaves null or
  // undefined, which Object.assign skips, just as it skips the false of an item that removes
  // nothing.
  const details = Object.entries(DETAILS).map(([field, read]) => {
    const found = snippet?.message(Number(field));
    return found && read(found);
  });
  return {
    // The message that it removes has the id already.
    id: removed ? `del-${id}` : id,
    snippet: Object.assign(
      {
        type: TYPES.get(type) ?? 'unknown',
        publishedAt: snippet?.text(4) ?? '',
        displayMessage: snippet?.text(16) ?? '',
      },
      ...details,
      removed && { messageDeletedDetails: { deletedMessageId: id } },
    ),
    authorDetails: authorOf(message(3)),
  };
}

export interface ChatAnswer {
  items: LiveChatItem[];
  nextPageToken: string;
  /** Set once the stream is over. */
  offlineAt: string;
}

/** An answer of the stream, as the Data API's list gives it. */
export function toResponse(bytes: Buffer): ChatAnswer {
  const { text, messages } = reader(bytes);
  return { items: messages(1007).map(toItem), nextPageToken: text(100602), offlineAt: text(2) };
}

/**
 * Field 100 is written three times, once for each part, as protobuf does for a repeated field.
 * With an empty page token no field 99 is built.
 */
export const encodeRequest = ({ liveChatId, pageToken = '' }: { liveChatId: string; pageToken?: string }) =>
  pb.cat(
    pb.str(1, liveChatId),
    pageToken !== '' && pb.str(99, pageToken),
    ...['id', 'snippet', 'authorDetails'].map(part => pb.str(100, part)),
  );
