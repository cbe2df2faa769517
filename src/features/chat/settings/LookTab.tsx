import { SectionCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLook } from '../../../live/index.tsx';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { chatStyleOf } from '../chatStyles/styles.ts';
import { isUnsetColor } from '../message/BigEmotes.tsx';
import { ColorSetting, NumberSetting } from './fields.tsx';
import { StyleGallery } from './StyleGallery.tsx';
import { StyleNotice } from './StyleNotice.tsx';
import { TabEnd } from './TabEnd.tsx';

const AvatarColors = () => (
  <SectionCard title={t('Avatars & icons')}>
    <ColorSetting name="roleIconBg" label={t('Role / avatar ring background')} />
  </SectionCard>
);

/** The colours of the one style that has none of its own. */
function OwnColors() {
  const { bubbleColor, emoteBubbleBg, emoteOverflowBg } = useLook();
  const emoteBubble = isUnsetColor(emoteBubbleBg) ? bubbleColor : emoteBubbleBg;
  return (
    <>
      <SectionCard title={t('Message bubble')}>
        <ColorSetting name="bubbleColor" label={t('Bubble background')} />
        <NumberSetting name="bubbleOpacity" label={t('Bubble opacity')} min={20} max={100} suffix="%" />
        <ColorSetting name="textColor" label={t('Message text color')} />
        <ColorSetting name="keywordColor" label={t('Keyword highlight')} />
      </SectionCard>
      <SectionCard title={t('Username pill')}>
        <ColorSetting name="usernamePillColor" label={t('Pill background')} />
        <ColorSetting name="usernameColor" label={t('Pill text')} />
      </SectionCard>
      <SectionCard
        title={t('Emote combo')}
        hint={t('Colors for messages that are only emotes. Their size and the +N limit are under Layout.')}
      >
        <ColorSetting name="emoteBubbleBg" label={t('Emote bubble background')} shown={emoteBubble} />
        <ColorSetting
          name="emoteOverflowBg"
          label={t('+N chip background')}
          hint={t('Background for the overflow chip (e.g. +1) when there are more emotes than the max.')}
          shown={isUnsetColor(emoteOverflowBg) ? emoteBubble : emoteOverflowBg}
        />
        <ColorSetting name="emoteOverflowColor" label={t('+N chip text color')} />
      </SectionCard>
      <AvatarColors />
    </>
  );
}

export default function LookTab() {
  const { updateSetting, live } = useAppWindow();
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
        <ColorSetting
          name="bgColor"
          label={t('Scene background')}
          hint={t('Only visible in Scene preview: the overlay in {app} is transparent', { app: streamApp })}
        />
      </SectionCard>
      <TabEnd group="look" label={t('Reset Look to defaults')} />
    </>
  );
}
