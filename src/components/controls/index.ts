export { AiKey } from './AiKey.tsx';
export { type ChoiceCard, ChoiceCards } from './ChoiceCards.tsx';
export {
  ColorInput,
  type ColorInputProps,
  DockColor,
  type Swatches,
  SwatchesContext,
} from './ColorInput.tsx';
export { ColorField, ColorPicker } from './ColorPicker.tsx';
export { ComboInput } from './ComboInput.tsx';
export { CommandRow } from './CommandRow.tsx';
export { copyToClipboard, copyViaTextarea } from './clipboard.ts';
export { CHECKERBOARD, hexToRgba, normalizeHexColor, readableColor, splitHexAlpha } from './colors.ts';
export { ConfirmButton, DeleteButton, isDouble, ResetConfirm, ResetDefaultsButton } from './confirming.tsx';
export { CopyableUrl, CopyButton, DockCopyButton } from './copying.tsx';
export { DateTimePicker } from './DateTimePicker.tsx';
export { DurationInput } from './DurationInput.tsx';
export * from './dock.tsx';
export { Form } from './Form.tsx';
export { FieldLabelContext, useLabel } from './fieldLabel.tsx';
export { SOUND_FILES, useFileChooser } from './fileChooser.tsx';
export { fullText, tellIfFull } from './full.ts';
export { Grip, type GripHandle, stepOf } from './Grip.tsx';
export { IconButton } from './IconButton.tsx';
export { InlineInput } from './InlineInput.tsx';
export { ImageButtonPicker, ImagePicker } from './images.tsx';
export { keyed } from './keyed.ts';
export * from './layout.tsx';
export { NumberBox } from './NumberBox.tsx';
export { focusOn, useNewRow } from './newRow.ts';
export * from './notes.tsx';
export { unfoldCard, useOpenCards } from './openCards.ts';
export { PickList } from './PickList.tsx';
export { PictureChoice } from './PictureChoice.tsx';
export { PlatformIcon } from './PlatformIcon.tsx';
export { PlatformTogglePills } from './PlatformTogglePills.tsx';
export type * from './props.ts';
export { SavedInput } from './SavedInput.tsx';
export { SavedKeyHint } from './SavedKeyHint.tsx';
export { SecretInput } from './SecretInput.tsx';
export { SegmentedControl, type SegmentedOption } from './SegmentedControl.tsx';
export { DockSelect, SelectMenu, type SelectOption } from './SelectMenu.tsx';
export { SliderField, type SliderFieldProps } from './SliderField.tsx';
export { StreamDeckCard } from './StreamDeckCard.tsx';
export { SuggestInput } from './SuggestInput.tsx';
export { howMany, howManyOn, onOff } from './summaries.ts';
export * from './switches.tsx';
export { TagArt } from './TagArt.tsx';
export { TagListInput } from './TagListInput.tsx';
export { TestModeButton } from './TestModeButton.tsx';
export { type Token, TokenContext, TokenInput, type TokenInputProps } from './TokenInput.tsx';
export { TryAgainNotice } from './TryAgainNotice.tsx';
export { fillTemplatePreview } from './templatePreview.ts';
export { HintTip, HoverTip, InfoTip } from './tips.tsx';
export { FailureLine, type Told, ToldLine } from './told.tsx';
export { WeekdayPicker } from './WeekdayPicker.tsx';
export { withName } from './withName.ts';
