import './fields.css';
import type { ReactNode } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import {
  Field,
  SegmentedControl,
  type SegmentedOption,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { ColorRow, Slider } from '../../../components/look/index.ts';
import { useAppWindow, useLook, useLookSetting } from '../../../live/index.tsx';
import { useEditedProfile } from '../profiles/chatProfiles.ts';

// Controls that are each tied to one setting of the chat overlay: they show what the overlay draws, and write into
// the profile that is being edited.

type KeyOf<Value> = { [Key in keyof Settings]: Settings[Key] extends Value ? Key : never }[keyof Settings];

interface Setting<Value> {
  name: KeyOf<Value>;
  label: string;
  hint?: ReactNode;
}

export function SwitchSetting({ name, ...row }: Setting<boolean>) {
  const { updateSetting } = useAppWindow();
  return <SwitchRow {...row} checked={useLookSetting(name)} onChange={on => updateSetting(name, on)} />;
}

interface NumberSettingProps extends Setting<number> {
  min: number;
  max: number;
  step?: number;
  /** Behind the number; pixels unless it says otherwise. */
  suffix?: string;
}

export function NumberSetting({ name, suffix = 'px', ...range }: NumberSettingProps) {
  const { updateSetting } = useAppWindow();
  return (
    <Slider
      {...range}
      suffix={suffix}
      value={useLookSetting(name)}
      onChange={value => updateSetting(name, value)}
    />
  );
}

interface ChoiceSettingProps extends Setting<string> {
  options: readonly SegmentedOption<string>[];
}

export function ChoiceSetting({ name, label, hint, options }: ChoiceSettingProps) {
  const { updateSetting } = useAppWindow();
  return (
    <Field label={label} hint={hint}>
      <SegmentedControl
        options={options}
        value={useLookSetting(name)}
        onChange={value => updateSetting(name, value)}
      />
    </Field>
  );
}

/** The colours of the overlay, which every colour of it offers again. */
const PALETTE = [
  'bubbleColor',
  'usernamePillColor',
  'usernameColor',
  'textColor',
  'roleIconBg',
  'keywordColor',
  'bgColor',
  'eventPillBg',
  'eventPillFg',
  'eventPillAltBg',
  'eventPillAltFg',
  'emoteBubbleBg',
] as const satisfies readonly KeyOf<string>[];

interface ColorSettingProps extends Setting<string> {
  /** What is drawn in place of the setting's own colour. */
  shown?: string;
}

export function ColorSetting({ name, label, hint, shown }: ColorSettingProps) {
  const { updateSetting } = useAppWindow();
  const look = useLook();
  return (
    <ColorRow
      label={label}
      hint={hint}
      value={shown ?? look[name]}
      swatches={PALETTE.map(key => look[key]).filter(Boolean)}
      onChange={color => updateSetting(name, color)}
    />
  );
}

/** Lets the profile that is being edited follow the global value again, if it has one of its own. */
export function FollowGlobal({ name, label }: { name: keyof Settings; label: string }) {
  const { removeProfileOverride } = useAppWindow();
  const profile = useEditedProfile();
  if (!profile || !(name in profile.overrides)) return null;
  return (
    <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => removeProfileOverride(name)}>
      {label}
    </button>
  );
}
