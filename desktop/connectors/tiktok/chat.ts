/*
 * Turns regular chat, barrages and lone stickers from TikTok into chat lines and hands them to
 * `emit`. All three share one description of the sender, with roles, badges and avatar. Regular
 * chat takes the longest path: the ledger decides first whether the delivery counts, then the
 * names and badges are noted, leaked templates are dropped, and the text is cut into fragments.
 * Barrages and stickers don't pass the ledger. Diagnostics count a line only after it was emitted.
 */
import type { ChatMessage } from '#shared/records.ts';
import { cut, isList, isText, itemsOf, own } from '#shared/settings/rules.ts';
import { extractBadges, type TikTokBadge } from './badges.ts';
import type { Diagnostics } from './diagnostics.ts';
import type { FeedLedger, Source } from './feedLedger.ts';
import { buildChatFragments, stickerFragments } from './fragments.ts';
import {
  chatRoleFlags,
  count,
  extractAvatarUrl,
  firstGiven,
  firstOf,
  isLeakedSocialTemplate,
  readMsgId,
  resolveUniqueId,
  resolveUserName,
  textStructToString,
  userIdOf,
} from './payload.ts';
import type { UserNames } from './userNames.ts';

interface Deps {
  emit: (message: ChatMessage) => void;
  ledger: Pick<FeedLedger, 'acceptChatDelivery'>;
  names: Pick<UserNames, 'rememberUserName'>;
  diagnostics: Diagnostics;
  /**
   * Governs only the console line about inline emotes.
   */
  verbose: boolean;
}

/**
 * The first name that yields a text wins, so the order of the names is their priority.
 */
const textIn = (data: unknown, ...names: string[]) =>
  names.map(name => textStructToString(own(data, name))).find(Boolean) ?? '';

/** What every kind of chat tells of its sender. */
function senderOf(data: unknown) {
  const user = own(data, 'user');
  const { isModerator, isSubscriber } = chatRoleFlags(data);
  // The message's own follow role goes first, then the status kept with the user. From 1 upwards
  // the sender counts as a follower.
  const followRole = firstGiven(data, 'followRole') ?? own(own(user, 'followInfo'), 'followStatus');
  const [uniqueId, platformUserId] = [resolveUniqueId(user), userIdOf(user)];
  return {
    user: resolveUserName(user),
    ...(uniqueId && { uniqueId }),
    ...(platformUserId && { platformUserId }),
    platform: 'tiktok' as const,
    role: isModerator ? ('mod' as const) : isSubscriber ? ('sub' as const) : null,
    avatarUrl: extractAvatarUrl(user),
    isFollower: count(followRole) >= 1,
    isSubscriber,
    isModerator,
    badges: extractBadges(data),
    timestamp: Date.now(),
  };
}

/**
 * Read from the message first and from its user only if it is missing there.
 */
const topGifterRank = (data: unknown) =>
  count(firstGiven(data, 'topGifterRank') ?? own(own(data, 'user'), 'topGifterRank'));

/**
 * Turns TikTok's three kinds of chat into chat lines. The numbers travel as `platformUserId` and `platformMessageId`
 * only: actions and other programs know the lines without a `userId`.
 */
export function createChat({ emit, ledger, names, diagnostics, verbose }: Deps) {
  // Counts the drop and answers true; the caller must then stop, for nothing is thrown.
  const dropLeaked = (text: string) => {
    const leaked = isLeakedSocialTemplate(text);
    if (leaked) diagnostics.count('socialTemplateDropped');
    return leaked;
  };

  function noteBadges(data: unknown, badges: TikTokBadge[]) {
    const user = own(data, 'user');
    diagnostics.noteBadges(data, badges);
    const raw = [...itemsOf(firstOf(user, 'badgeList', 'badges')), ...itemsOf(own(data, 'badges'))];
    // Worth a line only when TikTok sent badges and not one chip came of them. The raw data is cut
    // to 2000 characters to keep the console readable.
    if (!raw.length || badges.length) return;
    const shown = (JSON.stringify(raw, null, 2) ?? '').slice(0, 2000);
    console.log('[tiktok/badge] extractor returned empty for', own(user, 'nickname') || '?', '— raw:', shown);
  }

  return {
    /** Regular chat, from either feed. */
    handleChat(data: unknown, source: Source = 'primary') {
      // Must come before everything else: a refused delivery may not touch the names, the
      // diagnostics or the chat.
      if (!ledger.acceptChatDelivery(data, source, textIn(data, 'comment', 'content'))) return;
      const user = own(data, 'user');
      names.rememberUserName(data);
      const sender = senderOf(data);
      const msgId = readMsgId(data);
      const emotes = own(data, 'emotes');
      diagnostics.breadcrumb('chat:received', {
        src: source,
        user: sender.user,
        msgId: cut(msgId, 64),
        hasComment: [own(data, 'comment'), own(data, 'content')].some(text => isText(text) && text !== ''),
        hasEmotes: isList(emotes) && emotes.length > 0,
      });
      // Stands before the check for templates, so the badges of a line that is dropped are noted
      // as well.
      noteBadges(data, sender.badges);

      const text = textIn(data, 'comment', 'message', 'content', 'text');
      if (dropLeaked(text)) {
        const preview = cut(text, 64);
        diagnostics.breadcrumb('chat:dropped-social-template', { user: sender.user, preview });
        return;
      }
      // An empty text is noted but not dropped: the line goes out all the same, perhaps with
      // emotes or badges to show.
      if (!text) diagnostics.noteNoText(data);
      // Null means there is nothing to draw, and the line then carries no `fragments` field at
      // all.
      const fragments = buildChatFragments(text, emotes);
      if (fragments && verbose) {
        const handle = resolveUniqueId(user) || '?';
        const drawn = `count=${itemsOf(emotes).length} fragments=${fragments.length}`;
        console.log(`[tiktok/chat] inline emotes: user=${handle} ${drawn}`);
      }
      diagnostics.breadcrumb('chat:forwarded', {
        user: sender.user,
        textLen: text.length,
        hasFragments: fragments !== null,
        empty: !text,
      });
      // Fields without a value are left out instead of being sent empty. Only a line from the page
      // feed names its source.
      emit({
        ...sender,
        text,
        ...(fragments && { fragments }),
        topGifterRank: topGifterRank(data),
        ...(msgId && { platformMessageId: msgId }),
        ...(source === 'page' && { source: 'tiktok-page' }),
      });
      diagnostics.count('chat');
    },

    /** Announcements that fly across the picture. */
    handleBarrage(data: unknown) {
      const text = textIn(data, 'comment', 'message', 'content', 'text', 'commonBarrageContent');
      if (dropLeaked(text)) return;
      // Who it is about stands in the part for its kind.
      const about = firstOf(data, 'userGradeParam', 'fansLevelParam');
      // A barrage may have no user of its own; then the one in the grade or fan level part is
      // taken.
      const user = own(data, 'user') ?? own(about, 'user');
      // Either of the two is enough: a user without a text still makes a line.
      if (!text && !user) return;
      // The copy puts the user where `senderOf` looks for it and leaves the incoming data as it
      // was.
      emit({ ...senderOf({ ...(data as object), user }), text });
      diagnostics.count('barrage');
    },

    /** Stickers sent by themselves. */
    handleEmote(data: unknown) {
      const list = own(data, 'emoteList');
      // A single sticker is treated as a list of one. An `emoteList` that is a list is taken even
      // when it is empty.
      const fragments = stickerFragments(isList(list) ? list : [own(data, 'emote')]);
      emit({
        ...senderOf(data),
        // Without a picture the line must still show.
        text: fragments ? '' : '🎟',
        fragments: fragments ?? [],
        topGifterRank: topGifterRank(data),
      });
      diagnostics.count('emote');
    },
  };
}
