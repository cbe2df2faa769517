/*
 * Builds the page for the chat's font, text sizes and message length. A style with a row design
 * brings its own font, so the page then shows a notice and leaves out the fields that have no use.
 * The remaining sliders and the reset at the end are there for any style.
 */
import { Field, SectionCard } from '../../../components/controls/index.ts';
import { FontSelect } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLookSetting } from '../../../live/index.tsx';
import { useChatFields } from './chatFields.ts';
import { StyleNotice, useRowDesign } from './StyleNotice.tsx';
import { TabEnd } from './TabEnd.tsx';

export default function TypeTab() {
  const { slider } = useChatFields();
  const { updateSetting } = useAppWindow();
  const fontFamily = useLookSetting('fontFamily');
  // When true, the font and emoji fields are not drawn, though their stored values stay. The
  // usernameFontSize slider remains under the label for events, so one setting serves both kinds
  // of style.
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
        {slider('fontSize', t('Message font size'), 10, 28)}
        {slider('usernameFontSize', isStyled ? t('Event font size') : t('Username font size'), 8, 18)}
        {!isStyled && slider('emojiSize', t('Emoji size'), 12, 48)}
        {slider('maxChars', t('Message character limit'), 50, 500, {
          step: 10,
          suffix: '',
          hint: t('Messages longer than this get truncated with an ellipsis'),
        })}
      </SectionCard>
      <TabEnd group="type" label={t('Reset Type to defaults')} />
    </>
  );
}
