import { Field, SectionCard } from '../../../components/controls/index.ts';
import { FontSelect } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLookSetting } from '../../../live/index.tsx';
import { GroupReset, NumberSetting } from './fields.tsx';

export default function TypeTab() {
  const { updateSetting } = useAppWindow();
  const fontFamily = useLookSetting('fontFamily');
  return (
    <>
      <SectionCard title={t('Typography')}>
        <Field label={t('Font family')}>
          <FontSelect value={fontFamily} onChange={font => updateSetting('fontFamily', font)} />
        </Field>
        <NumberSetting name="fontSize" label={t('Message font size')} min={10} max={28} />
        <NumberSetting name="usernameFontSize" label={t('Username font size')} min={8} max={18} />
        <NumberSetting name="emojiSize" label={t('Emoji size')} min={12} max={48} />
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
      <GroupReset group="type" label={t('Reset Type to defaults')} />
    </>
  );
}
