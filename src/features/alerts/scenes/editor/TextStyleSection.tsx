/*
 * Shows the controls for how a text layer's letters look. It takes no props and reads the layer
 * from the LayerFields context, so it has to be rendered inside LayerFields.Edited, as
 * SceneElementInspector does for text layers. Some controls are bound to a field by its name; the
 * font, weight and colour controls pass their new value to `change` themselves, one field at a
 * time.
 */
import type { SceneElement } from '#shared/settings/customScenes.ts';
import { ColorPicker, DockSection, Field, SelectMenu } from '../../../../components/controls/index.ts';
import { FontSelect } from '../../../../components/look/index.ts';
import { t } from '../../../../i18n/index.ts';
import { LayerFields } from './fields.ts';

export function TextStyleSection() {
  // The controls show the layer as it was last passed down and keep no drafts here, so an edit
  // becomes visible once the changed layer comes back through the context.
  const { section: layer, change, slider, toggle, choice } = LayerFields.useEdited();
  return (
    <DockSection dense title={t('Text style')}>
      {slider('fontSize', t('Font size'), 8, 200)}
      <Field label={t('Font')}>
        <FontSelect value={layer.fontFamily} onChange={fontFamily => change({ fontFamily })} />
      </Field>
      <Field label={t('Weight [font]')}>
        <SelectMenu
          size="md"
          value={layer.fontWeight}
          options={[
            { value: 400, label: t('Regular') },
            { value: 600, label: t('Semi-bold') },
            { value: 700, label: t('Bold') },
            { value: 800, label: t('Extra-bold') },
            { value: 900, label: t('Black') },
          ]}
          onChange={weight => change({ fontWeight: weight as SceneElement['fontWeight'] })}
        />
      </Field>
      {choice('textAlign', t('Align'), [
        { value: 'left', label: t('Left') },
        { value: 'center', label: t('Center') },
        { value: 'right', label: t('Right') },
      ])}
      <Field label={t('Color')}>
        <ColorPicker value={layer.color} onChange={color => change({ color })} />
      </Field>
      {toggle('textShadow', t('Text shadow'))}
    </DockSection>
  );
}
