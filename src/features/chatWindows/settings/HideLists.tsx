/*
 * Two folding cards, each editing one list of a chat window: reward titles not to show, and
 * viewers whose messages are not shown. Both work the same way: the list in settings fills a
 * TagListInput, and an edit hands the whole new array back through update under its own field
 * name. The folded card tells the length of its list. Neither card keeps state, so the caller has
 * to pass the changed settings in again.
 */
import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { ARRAY_MAX_LEN } from '#shared/settings/schema.ts';
import { CollapsibleCard, howMany, TagListInput } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';

/**
 * Just the two fields that the cards read, so a caller can pass a full ChatWindow or a smaller
 * object.
 */
type Hidden = Pick<ChatWindow, 'redeemHiddenTitles' | 'hiddenUsers'>;

interface Props {
  settings: Hidden;
  /**
   * Gets only the list that was edited, so the receiver must lay it over the rest: a change with
   * hiddenUsers says nothing about redeemHiddenTitles.
   */
  update: (change: Partial<Hidden>) => void;
  /** Offered while typing. */
  suggestions?: readonly string[];
}

/** Rewards that one chat window doesn't show. */
export const RedeemHideList = ({ settings, update, suggestions }: Props) => (
  <CollapsibleCard
    id="windowRedeems"
    summary={howMany(settings.redeemHiddenTitles.length)}
    title={t('Redeem hide list')}
    hint={t(
      "Hide specific Twitch channel-point redeems from this chat window. Independent from the chat overlay's hide list (Chat Overlay → Events). Match is case-insensitive.",
    )}
  >
    <TagListInput
      value={settings.redeemHiddenTitles}
      onChange={redeemHiddenTitles => update({ redeemHiddenTitles })}
      suggestions={suggestions}
      maxItems={ARRAY_MAX_LEN}
      placeholder={t('Reward title to hide (e.g. Hydrate)')}
      emptyText={t('Nothing hidden. Add a title above to filter it out.')}
    />
  </CollapsibleCard>
);

/** Viewers whose messages one chat window doesn't show. */
export const HiddenUsersList = ({ settings, update, suggestions }: Props) => (
  <CollapsibleCard
    id="windowUsers"
    summary={howMany(settings.hiddenUsers.length)}
    title={t('Hide users')}
    hint={t(
      "Hide all messages from specific users in this chat window. Purely visual: no Twitch (or other platform) timeout, ban, or mute is issued, and the viewer is never notified. Match is case-insensitive against the sender's name; kick:ann hides only Ann on Kick.",
    )}
  >
    <TagListInput
      value={settings.hiddenUsers}
      onChange={hiddenUsers => update({ hiddenUsers })}
      suggestions={suggestions}
      isParted
      maxItems={ARRAY_MAX_LEN}
      placeholder={t('Username to hide')}
      emptyText={t('No one hidden. Add a username above to hide their messages.')}
    />
  </CollapsibleCard>
);
