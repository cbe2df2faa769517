export { ColorRow } from './ColorRow.tsx';
export { CopyUrlRow } from './CopyUrlRow.tsx';
export { editedLook } from './editedLook.ts';
export { FontSelect } from './FontSelect.tsx';
export { LookEditor } from './LookEditor.tsx';
export { type Choice, chosenLabel, lookFields } from './lookFields.tsx';
export { OtherPcNotice } from './OtherPcNotice.tsx';
export { Slider, type SliderProps } from './Slider.tsx';
export { SourceCard } from './SourceCard.tsx';
