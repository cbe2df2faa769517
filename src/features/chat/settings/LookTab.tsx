/*
 * Builds the page where the look of the chat is picked and coloured. The gallery comes first, and
 * the style that chatStyleOf finds in the current look decides what follows: a style with a row
 * design gets a notice in place of most colour cards, one without gets OwnColors. Choosing a style
 * writes the chatStyle setting, while peeking only sets live.trialStyle, so a peek leaves the
 * setting as it was. The scene background and the end of the tab show in both cases.
 */
import { SectionCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLook } from '../../../live/index.tsx';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { chatStyleOf } from '../chatStyles/styles.ts';
import { isUnsetColor } from '../message/BigEmotes.tsx';
import { useChatFields } from './chatFields.ts';
import { StyleGallery } from './StyleGallery.tsx';
import { StyleNotice } from './StyleNotice.tsx';
import { TabEnd } from './TabEnd.tsx';

/**
 * Used by both branches of LookTab: OwnColors ends with it, and a style with its own design shows
 * it only if that design has an avatar and showLeftIcon is on.
 */
function AvatarColors() {
  const { color } = useChatFields();
  return (
    <SectionCard title={t('Avatars & icons')}>
      {color('roleIconBg', t('Role / avatar ring background'))}
    </SectionCard>
  );
}

/** The colours of the one style that has none of its own. */
function OwnColors() {
  const { slider, color } = useChatFields();
  const { bubbleColor, emoteBubbleBg, emoteOverflowBg } = useLook();
  // An unset emote bubble colour falls back to the message bubble's, and the +N chip falls back to
  // this result in turn. With both unset and bubbleColor at #222222, both fields are given #222222
  // to show. The fallback is only passed on as shown; nothing is written to the settings for it.
  const emoteBubble = isUnsetColor(emoteBubbleBg) ? bubbleColor : emoteBubbleBg;
  return (
    <>
      <SectionCard title={t('Message bubble')}>
        {color('bubbleColor', t('Bubble background'))}
        {slider('bubbleOpacity', t('Bubble opacity'), 20, 100, { suffix: '%' })}
        {color('textColor', t('Message text color'))}
        {color('keywordColor', t('Keyword highlight'))}
      </SectionCard>
      <SectionCard title={t('Username pill')}>
        {color('usernamePillColor', t('Pill background'))}
        {color('usernameColor', t('Pill text'))}
      </SectionCard>
      <SectionCard
        title={t('Emote combo')}
        hint={t('Colors for messages that are only emotes. Their size and the +N limit are under Layout.')}
      >
        {color('emoteBubbleBg', t('Emote bubble background'), { shown: emoteBubble })}
        {color('emoteOverflowBg', t('+N chip background'), {
          hint: t('Background for the overflow chip (e.g. +1) when there are more emotes than the max.'),
          shown: isUnsetColor(emoteOverflowBg) ? emoteBubble : emoteOverflowBg,
        })}
        {color('emoteOverflowColor', t('+N chip text color'))}
      </SectionCard>
      <AvatarColors />
    </>
  );
}

export default function LookTab() {
  const { color } = useChatFields();
  const { updateSetting, live } = useAppWindow();
  // The whole look is read here, as the gallery draws its pictures from it and chatStyleOf finds
  // the style in it.
  const look = useLook();
  const { name: streamApp } = useStreamAppWords();
  const { row } = chatStyleOf(look);
  return (
    <>
      <SectionCard
        title={t('Chat style')}
        hint={t(
          'How chat looks on your stream. Click one to use it; your viewers see the change right away.',
        )}
      >
        <StyleGallery
          settings={look}
          onChoose={style => updateSetting('chatStyle', style)}
          onPeek={style => live.trialStyle.set(style ?? '')}
        />
      </SectionCard>
      {row ? (
        <>
          <StyleNotice>
            {style => t('{style} brings its own colors. Pick Default to choose your own.', { style })}
          </StyleNotice>
          {row.avatar && look.showLeftIcon && <AvatarColors />}
        </>
      ) : (
        <OwnColors />
      )}
      <SectionCard title={t('Preview scene')}>
        {color('bgColor', t('Scene background'), {
          hint: t('Only visible in Scene preview: the overlay in {app} is transparent', { app: streamApp }),
        })}
      </SectionCard>
      <TabEnd group="look" label={t('Reset Look to defaults')} />
    </>
  );
}
