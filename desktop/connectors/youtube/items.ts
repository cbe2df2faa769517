/*
 * Turns one YouTube chat item, from the Data API or the website, into what the app shows or acts
 * on. The readers at the top pull known fields out of data whose shape isn't certain, and the
 * item's type is derived from them. `classifyMessage` then picks a case by `snippet.type` and
 * joins its details to the author, time and id that `baseOf` collects. For gifts that come in a
 * row, `giftsInRow` comes first: the caller compares its total with what was heard before and
 * passes the difference in as `gifts`.
 */
import type { ChatMessage, Role } from '#shared/records.ts';
import { asNumber, group, membersOf, own, text, truthy } from '#shared/settings/rules.ts';

const words = text(5000);
const number = asNumber(0, Number.MAX_SAFE_INTEGER, 0);
const paid = { amountMicros: number, currency: words, amountDisplayString: words, tier: number };

const readAuthor = group({
  channelId: words,
  displayName: words,
  profileImageUrl: words,
  isVerified: truthy,
  isChatOwner: truthy,
  isChatSponsor: truthy,
  isChatModerator: truthy,
});

/**
 * The keys are the names of the snippet's own members: `details` looks a part up by the same name
 * that picks its reader, and `LiveChatItem` takes its fields from here. Renaming a key changes
 * what is read.
 */
const DETAILS = {
  textMessageDetails: group({ messageText: words }),
  superChatDetails: group({ ...paid, userComment: words }),
  superStickerDetails: group({
    ...paid,
    /** The website gives the picture itself. */
    superStickerMetadata: group({ stickerId: words, altText: words, imageUrl: words }),
  }),
  newSponsorDetails: group({ memberLevelName: words, isUpgrade: truthy }),
  memberMilestoneChatDetails: group({ memberLevelName: words, memberMonth: number, userComment: words }),
  membershipGiftingDetails: group({ giftMembershipsCount: number, giftMembershipsLevelName: words }),
  giftMembershipReceivedDetails: group({ memberLevelName: words, gifterChannelId: words }),
  giftDetails: group({ giftName: words, jewelsAmount: number, giftUrl: words, comboCount: number }),
  messageDeletedDetails: group({ deletedMessageId: words }),
  userBannedDetails: group({
    bannedUserDetails: group({ channelId: words }),
    banType: words,
    banDurationSeconds: number,
  }),
};
type Details = typeof DETAILS;

/**
 * Makes fields optional at every depth, so an item can be built with only the parts its source
 * gives.
 */
type Loose<T> = { [Name in keyof T]?: T[Name] extends object ? Loose<T[Name]> : T[Name] };

/** A message as the Data API writes it, whichever way it was read. Anything may be missing. */
export interface LiveChatItem {
  /** A removal has one of its own, so that it never counts as the message that it removes. */
  id: string;
  snippet: {
    type: string;
    /** ISO 8601. */
    publishedAt?: string;
    displayMessage?: string;
  } & { [Name in keyof Details]?: Loose<ReturnType<Details[Name]>> };
  authorDetails: Partial<ReturnType<typeof readAuthor>>;
}

/**
 * The order decides for viewers who are several things at once: a moderator who is also a member
 * becomes 'mod'. The badges in `baseOf` still name both.
 */
function roleOf({ isChatOwner, isChatModerator, isChatSponsor }: ReturnType<typeof readAuthor>): Role | null {
  if (isChatOwner) return 'broadcaster';
  if (isChatModerator) return 'mod';
  return isChatSponsor ? 'sub' : null;
}

function baseOf(item: unknown) {
  const author = readAuthor(own(item, 'authorDetails'));
  const badges = {
    broadcaster: author.isChatOwner,
    mod: author.isChatModerator,
    sponsor: author.isChatSponsor,
    verified: author.isVerified,
  };
  // A missing or unreadable time parses to NaN and becomes the present moment. `freeReading.ts`
  // relies on this when it clears `publishedAt` to make an item count as news.
  return {
    platform: 'youtube' as const,
    user: author.displayName || 'anon',
    avatarUrl: author.profileImageUrl || null,
    role: roleOf(author),
    isModerator: author.isChatModerator,
    /** A member of the channel. */
    isSubscriber: author.isChatSponsor,
    isBroadcaster: author.isChatOwner,
    badges: Object.entries(badges).flatMap(([badge, has]) => (has ? [badge] : [])),
    timestamp: Date.parse(words(own(own(item, 'snippet'), 'publishedAt'))) || Date.now(),
    msgId: words(own(item, 'id')),
    youtubeChannelId: author.channelId || null,
  };
}

/** Until October 2026 YouTube's documentation had another place for it. */
const giftOf = (item: unknown) => {
  const snippet = own(item, 'snippet');
  // The fallback is used only where `snippet.giftDetails` is null or undefined; both places go
  // through the same reader.
  return DETAILS.giftDetails(
    own(snippet, 'giftDetails') ?? own(own(snippet, 'giftEventDetails'), 'giftMetadata'),
  ) as ReturnType<Details['giftDetails']>;
};

/** How often a gift was sent in a row so far; 0 for what is no gift. */
export const giftsInRow = (item: LiveChatItem) =>
  item.snippet.type === 'giftEvent' ? Math.max(1, giftOf(item).comboCount) : 0;

/**
 * What a message becomes in the app; null for what is never shown. "ended": the chat is over. `gifts`: how many of a row
 * of gifts are new.
 */
export function classifyMessage(
  item: unknown,
  stickerPicture: (id: string) => string | null = () => null,
  gifts = 1,
): ChatMessage | 'ended' | null {
  const snippet = membersOf(own(item, 'snippet'));
  const details = <Name extends keyof Details>(name: Name) =>
    DETAILS[name](own(snippet, name)) as ReturnType<Details[Name]>;
  // `fields` is spread last, so a case can add to the common part or override it.
  const event = (type: string, fields: object): ChatMessage => ({
    ...baseOf(item),
    kind: 'event',
    type,
    ...fields,
  });

  switch (snippet.type) {
    case 'textMessageEvent':
      // This has no `kind`, and `delivery.ts` passes whatever isn't an 'event' to `onChat`.
      return { ...baseOf(item), text: details('textMessageDetails').messageText };
    case 'superChatEvent': {
      // `money` keeps the amount in micros, the currency and the tier, while the display string
      // becomes `value`.
      const { userComment, amountDisplayString, ...money } = details('superChatDetails');
      return event('superchat', { text: userComment, value: amountDisplayString, ...money });
    }
    case 'superStickerEvent': {
      const { superStickerMetadata, amountDisplayString, ...money } = details('superStickerDetails');
      const { altText, stickerId, imageUrl } = superStickerMetadata;
      // Stickers share the 'superchat' type with paid messages. A picture in the item wins;
      // `stickerPicture` is asked by id only when there is none.
      return event('superchat', {
        text: altText,
        value: amountDisplayString,
        ...money,
        giftName: altText || 'Super Sticker',
        giftImageUrl: imageUrl || stickerPicture(stickerId),
      });
    }
    case 'newSponsorEvent': {
      const { memberLevelName, isUpgrade } = details('newSponsorDetails');
      return event('member', { tier: memberLevelName, isUpgrade });
    }
    case 'memberMilestoneChatEvent': {
      const { memberLevelName, memberMonth, userComment } = details('memberMilestoneChatDetails');
      return event('member_milestone', { tier: memberLevelName, months: memberMonth, text: userComment });
    }
    case 'membershipGiftingEvent': {
      const { giftMembershipsCount, giftMembershipsLevelName } = details('membershipGiftingDetails');
      // The count comes from the message itself, not from `gifts`: `giftsInRow` answers 0 for this
      // type, so the item is told apart by its id alone and counts once.
      return event('gift', {
        repeatCount: giftMembershipsCount,
        tier: giftMembershipsLevelName,
        giftName: 'Membership',
        value: `${giftMembershipsCount}x Membership`,
      });
    }
    case 'giftEvent': {
      const { giftName, jewelsAmount, giftUrl } = giftOf(item);
      // Only the new part of a row is reported. If a row was heard at 3 and comes again with a
      // `comboCount` of 5, `gifts` is 2: `repeatCount` is 2, and a `jewelsAmount` of 10 gives 20
      // coins. Using the whole count would add the first three again.
      return event('virtual_gift', {
        giftName,
        giftImageUrl: giftUrl || null,
        repeatCount: gifts,
        // The website doesn't say.
        ...(jewelsAmount > 0 && { coins: jewelsAmount * gifts }),
        value: `${gifts}x ${giftName || 'Gift'}`,
      });
    }
    case 'giftMembershipReceivedEvent': {
      const { memberLevelName, gifterChannelId } = details('giftMembershipReceivedDetails');
      return event('gift_received', { tier: memberLevelName, gifterChannelId: gifterChannelId || null });
    }
    case 'messageDeletedEvent': {
      const msgId = details('messageDeletedDetails').deletedMessageId;
      // `msgId` is that of the removed message, not the item's own id. Without one there is
      // nothing to remove, so the item is dropped.
      return msgId ? { kind: 'moderation', platform: 'youtube', msgId } : null;
    }
    case 'userBannedEvent': {
      // A timeout removes the viewer's messages just as a ban does.
      const userId = details('userBannedDetails').bannedUserDetails.channelId;
      // Names a viewer instead of a message.
      return userId ? { kind: 'moderation', platform: 'youtube', userId } : null;
    }
    case 'chatEndedEvent':
      return 'ended';
    default:
      // Unknown types end here without an error, though `delivery.ts` has already counted their
      // ids as heard.
      return null;
  }
}
