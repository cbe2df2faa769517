/*
 * Lets the streamer choose whose messages are read, either one audience for all chats or one for
 * each. The choice on show is derived from the stored settings through commonAudience, and a local
 * flag adds the wish to set chats apart. A shared choice is written with patchAll, while the rows
 * of PerChat write to their own chat with updateTts. Links and notes on related settings follow
 * below.
 */
import { Heart, SlidersHorizontal, Star, Users } from 'lucide-react';
import { useState } from 'react';
import { sentences } from '#shared/sentences.ts';
import {
  audiencesOf,
  type CommonAudience,
  effectiveAudience,
  storedAudience,
} from '#shared/speechCatalog.ts';
import { type ChoiceCard, ChoiceCards, SegmentedControl } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { useSpeech } from '../useSpeech.ts';
import { AlwaysRead } from './AlwaysRead.tsx';
import { audienceLabel, chatLabel, commonAudience, enabledChats } from './audiences.ts';
import { FollowersNote } from './FollowersNote.tsx';
import { MoreWays } from './MoreWays.tsx';
import { StepCard } from './parts.tsx';

/**
 * A function, so that `t` runs at each render and not once when the module loads. 'perchat' is no
 * audience: it only opens the rows and is never stored.
 */
const choices = (): readonly ChoiceCard<CommonAudience | 'perchat'>[] => [
  { value: 'everyone', icon: Users, title: t('Everyone'), note: t('Anyone who chats') },
  { value: 'followers', icon: Heart, title: t('Followers'), note: t('Followers and subs') },
  { value: 'subscribers', icon: Star, title: t('Subscribers'), note: t('Paid subs and members') },
  {
    value: 'perchat',
    icon: SlidersHorizontal,
    title: t('Per chat'),
    note: t('A different rule for each chat'),
  },
];

function PerChat() {
  const { tts, updateTts } = useSpeech();
  // Only chats that are turned on get a row; with none, a hint points to the step before.
  const enabled = enabledChats(tts);
  if (enabled.length === 0) {
    return <p className="sd-hint">{t("Turn on a chat in step 1 to choose who's read there.")}</p>;
  }
  // An entry is false when its chat is off, so the hint speaks only of chats that have a row.
  const notes = [
    enabled.includes('tiktok') &&
      t("Fans Club is TikTok's free fan badge. Top gifters are TikTok's weekly top 3."),
    enabled.includes('youtube') && t("YouTube can't tell who follows, so pick Everyone or Members there."),
  ];
  // Each row shows the effective audience, which can differ from what was picked for all:
  // followers on YouTube shows as Everyone, because that platform can't tell who follows. The
  // options are those the chat itself offers.
  return (
    <div className="sd-stack per-chat">
      {enabled.map(chat => (
        <div key={chat}>
          <span translate="no">{chatLabel(chat)}</span>
          <SegmentedControl
            ariaLabel={chatLabel(chat)}
            value={effectiveAudience(tts, chat)}
            options={audiencesOf(chat).map(value => ({ value, label: t(audienceLabel(value, chat)) }))}
            onChange={audience => updateTts(chat, { audience })}
          />
        </div>
      ))}
      <p className="sd-hint">{sentences(notes)}</p>
    </div>
  );
}

/** Whoever looks for tips here finds them. */
const TipsNote = () => (
  <div className="sd-line">
    <span className="sd-hint">{t("Tips, follows and subs aren't chat: spoken alerts read them.")}</span>
    <button
      type="button"
      className="ui-btn-secondary ui-btn-sm"
      onClick={() => openTab('alertBox', 'Spoken alert')}
    >
      {t('Spoken alerts')}
    </button>
  </div>
);

export function WhoCard() {
  const { tts, patchAll } = useSpeech();
  // Needed because choosing "Per chat" changes no setting. With Twitch and Kick both on everyone,
  // `common` would still be 'everyone' and the rows would never open. It isn't saved, so chats
  // that agree show their shared choice again after a remount.
  const [wantsPerChat, setPerChat] = useState(false);
  const common = commonAudience(tts);
  // Chats that differ, or that share an audience outside the common ones, have no card of their
  // own, so the rows open without being asked for.
  const isPerChat = wantsPerChat || !common;
  return (
    <StepCard step={2} title={t('Who gets read')} note={t('Stricter choices mean fewer, better messages.')}>
      <ChoiceCards
        label={t('Who gets read')}
        choices={choices()}
        value={isPerChat ? 'perchat' : common}
        onChange={value => {
          setPerChat(value === 'perchat');
          // Replaces the audiences set for single chats, and clearing the flag just before closes
          // the rows.
          if (value !== 'perchat') patchAll({ audience: value });
        }}
      />
      <Collapse show={isPerChat}>
        <PerChat />
      </Collapse>
      <FollowersNote chats={enabledChats(tts).filter(chat => storedAudience(tts, chat) === 'followers')} />
      <AlwaysRead />
      <TipsNote />
      <MoreWays />
    </StepCard>
  );
}
