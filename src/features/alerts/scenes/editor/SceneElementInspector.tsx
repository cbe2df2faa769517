/*
 * Puts together the settings sections for one layer and shares the layer and its change function
 * with them through the LayerFields context. TransformSection also gets the other layers and the
 * stream size as props, and the text style appears for text layers only.
 */
import type { SceneElement } from '#shared/settings/customScenes.ts';
import { AnimationSections } from './AnimationSections.tsx';
import { ContentSection } from './ContentSection.tsx';
import { LayerFields } from './fields.ts';
import { TextStyleSection } from './TextStyleSection.tsx';
import { TransformSection } from './TransformSection.tsx';

interface SceneElementInspectorProps {
  /** All of the scene. */
  layers: readonly SceneElement[];
  layer: SceneElement;
  /** The size of the stream, in pixels. */
  width: number;
  height: number;
  /**
   * Gets only the changed fields, which the dock merges into the layer.
   */
  onChange: (fields: Partial<SceneElement>) => void;
}

/** Everything about the selected layer. */
export const SceneElementInspector = ({ layer, onChange, ...canvas }: SceneElementInspectorProps) => (
  <LayerFields.Edited value={{ section: layer, change: onChange }}>
    <ContentSection />
    <TransformSection {...canvas} />
    {layer.type === 'text' && <TextStyleSection />}
    <AnimationSections />
  </LayerFields.Edited>
);
