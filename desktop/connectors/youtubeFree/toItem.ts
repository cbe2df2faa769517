import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { amountIn, currencyShown } from '../../lib/shownMoney.ts';
import type { LiveChatItem } from '../youtube/items.ts';
import { dig, textOf } from './pages.ts';

/** From an amount as English pages show it, such as "CA$1,500.00". */
export const money = (shown: string) => ({
  amountDisplayString: shown.trim(),
  amountMicros: Math.round(amountIn(shown) * 1_000_000),
  currency: currencyShown(shown),
});

const firstNumber = (value: unknown) => Number(/\d+/.exec(textOf(value))?.[0] ?? Number.NaN);

/** The last one is the largest. Stickers leave out the "https:". */
const largest = (thumbnails: unknown) =>
  toText(own(itemsOf(thumbnails).at(-1), 'url')).replace(/^\/\//, 'https://');

function authorOf(renderer: unknown): LiveChatItem['authorDetails'] {
  const badges = itemsOf(own(renderer, 'authorBadges')).map(badge =>
    own(badge, 'liveChatAuthorBadgeRenderer'),
  );
  const has = (icon: string) => badges.some(badge => dig(badge, 'icon', 'iconType') === icon);
  return {
    displayName: textOf(own(renderer, 'authorName')).trim(),
    channelId: toText(own(renderer, 'authorExternalChannelId')),
    profileImageUrl: largest(dig(renderer, 'authorPhoto', 'thumbnails')),
    isChatOwner: has('OWNER'),
    isChatModerator: has('MODERATOR'),
    isVerified: has('VERIFIED'),
    // Members wear the channel's own picture.
    isChatSponsor: badges.some(badge => own(badge, 'customThumbnail')),
  };
}

/** "Welcome to Night Owls!", "Upgraded membership to Night Owls!", or "New member" where there is but one level. */
function newMember(greeting: string) {
  const [, upgraded, level] = /^(?:Welcome|(Upgraded membership)) to (.+)!$/.exec(greeting) ?? [];
  const memberLevelName = level ?? (greeting === 'New member' ? '' : greeting);
  return { memberLevelName, isUpgrade: upgraded !== undefined };
}

function detailsOf(kind: string, renderer: unknown): LiveChatItem['snippet'] | null {
  const words = (name: string) => textOf(own(renderer, name));
  switch (kind) {
    case 'liveChatTextMessageRenderer':
      return { type: 'textMessageEvent', textMessageDetails: { messageText: words('message') } };
    case 'liveChatPaidMessageRenderer':
      return {
        type: 'superChatEvent',
        superChatDetails: { ...money(words('purchaseAmountText')), userComment: words('message'), tier: 0 },
      };
    case 'liveChatPaidStickerRenderer': {
      const sticker = own(renderer, 'sticker');
      const altText = toText(dig(sticker, 'accessibility', 'accessibilityData', 'label'));
      const imageUrl = largest(own(sticker, 'thumbnails'));
      return {
        type: 'superStickerEvent',
        superStickerDetails: {
          ...money(words('purchaseAmountText')),
          tier: 0,
          superStickerMetadata: { altText: altText || 'Super Sticker', imageUrl },
        },
      };
    }
    case 'liveChatMembershipItemRenderer': {
      const subtext = words('headerSubtext');
      if (!own(renderer, 'headerPrimaryText')) {
        return { type: 'newSponsorEvent', newSponsorDetails: newMember(subtext) };
      }
      return {
        type: 'memberMilestoneChatEvent',
        memberMilestoneChatDetails: {
          memberMonth: firstNumber(own(renderer, 'headerPrimaryText')) || 0,
          memberLevelName: subtext,
          userComment: words('message'),
        },
      };
    }
    case 'liveChatSponsorshipsGiftPurchaseAnnouncementRenderer': {
      const count = firstNumber(dig(renderer, 'header', 'liveChatSponsorshipsHeaderRenderer', 'primaryText'));
      return {
        type: 'membershipGiftingEvent',
        membershipGiftingDetails: { giftMembershipsCount: Number.isNaN(count) ? 1 : count },
      };
    }
    case 'liveChatSponsorshipsGiftRedemptionAnnouncementRenderer':
      return { type: 'giftMembershipReceivedEvent', giftMembershipReceivedDetails: {} };
    case 'giftMessageViewModel': {
      const giftName = words('text')
        .replace(/^sent\s+/i, '')
        .trim();
      const giftUrl = largest(dig(renderer, 'giftImage', 'sources'));
      return { type: 'giftEvent', giftDetails: { giftName, giftUrl } };
    }
    default:
      return null;
  }
}

/** A gift's giver stands in its header, all but the id. */
const authorSource = (renderer: unknown) => {
  const header = dig(renderer, 'header', 'liveChatSponsorshipsHeaderRenderer');
  return header
    ? { ...(header as object), authorExternalChannelId: own(renderer, 'authorExternalChannelId') }
    : renderer;
};

/**
 * What one action of the website's chat says, in the Data API's words. Null for what isn't read. `aheadMs`: of this PC's
 * clock, by which the item's time is given.
 */
export function toItem(action: unknown, aheadMs = 0): LiveChatItem | null {
  // What a moderator takes away is marked for some visitors, and gone for others.
  const deletedMessageId =
    toText(dig(action, 'markChatItemAsDeletedAction', 'targetItemId')) ||
    toText(dig(action, 'removeChatItemAction', 'targetItemId'));
  if (deletedMessageId) {
    return {
      id: `del-${deletedMessageId}`,
      snippet: { type: 'messageDeletedEvent', messageDeletedDetails: { deletedMessageId } },
      authorDetails: {},
    };
  }
  const channelId =
    toText(dig(action, 'markChatItemsByAuthorAsDeletedAction', 'externalChannelId')) ||
    toText(dig(action, 'removeChatItemByAuthorAction', 'externalChannelId'));
  if (channelId) {
    return {
      // A viewer may be banned more than once.
      id: `ban-${channelId}-${Date.now()}`,
      snippet: { type: 'userBannedEvent', userBannedDetails: { bannedUserDetails: { channelId } } },
      authorDetails: {},
    };
  }

  // A line that YouTube looked at first comes in the place of an empty one.
  const sent =
    dig(action, 'addChatItemAction', 'item') ?? dig(action, 'replaceChatItemAction', 'replacementItem');
  const [kind, renderer] = Object.entries(sent ?? {})[0] ?? [];
  const id = toText(own(renderer, 'id'));
  const details = kind && id ? detailsOf(kind, renderer) : null;
  if (!details) return null;
  const sentAt = (toNumber(own(renderer, 'timestampUsec')) || Number.NaN) / 1000 + aheadMs;
  // A gift has no time: in a chat's past it may be as old as that.
  const unknown = details.type === 'giftEvent' ? '' : new Date().toISOString();
  return {
    id,
    snippet: { ...details, publishedAt: orElse(unknown, () => new Date(sentAt).toISOString()) },
    authorDetails: authorOf(authorSource(renderer)),
  };
}
