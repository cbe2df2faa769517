export { ColorRow } from './ColorRow.tsx';
export { CopyUrlRow } from './CopyUrlRow.tsx';
export { FontSelect } from './FontSelect.tsx';
export { LookEditor } from './LookEditor.tsx';
export { lookFields } from './lookFields.tsx';
export { Slider, type SliderProps } from './Slider.tsx';
export { SourceCard } from './SourceCard.tsx';
