import { Field, SectionCard } from '../../../components/controls/index.ts';
import { FontSelect } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLookSetting } from '../../../live/index.tsx';
import { NumberSetting } from './fields.tsx';
import { StyleNotice, useRowDesign } from './StyleNotice.tsx';
import { TabEnd } from './TabEnd.tsx';

export default function TypeTab() {
  const { updateSetting } = useAppWindow();
  const fontFamily = useLookSetting('fontFamily');
  const isStyled = useRowDesign() !== undefined;
  return (
    <>
      <StyleNotice>
        {style => t('{style} brings its own font. Pick Default to choose another.', { style })}
      </StyleNotice>
      <SectionCard title={t('Typography')}>
        {!isStyled && (
          <Field label={t('Font family')}>
            <FontSelect value={fontFamily} onChange={font => updateSetting('fontFamily', font)} />
          </Field>
        )}
        <NumberSetting name="fontSize" label={t('Message font size')} min={10} max={28} />
        <NumberSetting
          name="usernameFontSize"
          label={isStyled ? t('Event font size') : t('Username font size')}
          min={8}
          max={18}
        />
        {!isStyled && <NumberSetting name="emojiSize" label={t('Emoji size')} min={12} max={48} />}
        <NumberSetting
          name="maxChars"
          label={t('Message character limit')}
          hint={t('Messages longer than this get truncated with an ellipsis')}
          min={50}
          max={500}
          step={10}
          suffix=""
        />
      </SectionCard>
      <TabEnd group="type" label={t('Reset Type to defaults')} />
    </>
  );
}
