/*
 * Form controls that each read and write one named field of a section. A provider supplies the
 * section and a change function; useField picks the value by name and sends back an object with
 * just that field, so merging it into the rest is up to whoever supplies change. One context and
 * one set of components serve every section, and fieldsOf only lends them narrower types.
 */
import { createContext, type FunctionComponent, type Provider, type ReactNode, useContext } from 'react';
import { Field, SegmentedControl, SelectMenu, SwitchRow } from '../../components/controls/index.ts';
import { ColorRow, Slider, type SliderProps } from '../../components/look/index.ts';

interface Edited<Section> {
  section: Section;
  change: (fields: Partial<Section>) => void;
}

interface Named<Name = string> {
  name: Name;
  label: string;
  hint?: ReactNode;
}
type Range = Pick<SliderProps, 'min' | 'max' | 'step' | 'suffix' | 'isPart'>;
interface Options {
  options: readonly { value: string; label: string }[];
}

/**
 * Without a provider the controls read undefined, and what they change goes nowhere.
 */
const EditedContext = createContext<Edited<Record<string, unknown>>>({ section: {}, change() {} });
const useEdited = () => useContext(EditedContext);

/**
 * Value is a bare cast that nothing checks at run time. The key types in Fields are what keep a
 * switch from being tied to a number.
 */
function useField<Value>(name: string) {
  const { section, change } = useEdited();
  return [section[name] as Value, (value: Value) => change({ [name]: value })] as const;
}

function OnOff({ name, ...row }: Named) {
  const [on, set] = useField<boolean>(name);
  return <SwitchRow {...row} checked={on} onChange={set} />;
}

function Amount({ name, ...row }: Named & Range) {
  const [amount, set] = useField<number>(name);
  return <Slider {...row} value={amount} onChange={set} />;
}

/**
 * Two or three options stand side by side; a single one, or four and more, go into a menu.
 */
function Choice({ name, label, hint, options }: Named & Options) {
  const [choice, set] = useField<string>(name);
  return (
    <Field label={label} hint={hint}>
      {options.length > 3 || options.length === 1 ? (
        <SelectMenu size="md" options={options} value={choice} onChange={set} />
      ) : (
        <SegmentedControl options={options} value={choice} onChange={set} />
      )}
    </Field>
  );
}

function Color({ name, ...row }: Named) {
  const [color, set] = useField<string>(name);
  return <ColorRow {...row} value={color} onChange={set} />;
}

/**
 * Each key maps to itself or to never, and the lookup at the end joins what is left: for { on:
 * boolean; size: number } and number that is 'size'.
 */
type KeyOf<Section, Value> = {
  [Key in keyof Section]: Section[Key] extends Value ? Key : never;
}[keyof Section];

/**
 * The types differ by section but the context doesn't, so a control follows the nearest Edited
 * above it, whichever section that one holds.
 */
interface Fields<Section> {
  Edited: Provider<Edited<Section>>;
  useEdited: () => Edited<Section>;
  OnOff: FunctionComponent<Named<KeyOf<Section, boolean>>>;
  Amount: FunctionComponent<Named<KeyOf<Section, number>> & Range>;
  Choice: FunctionComponent<Named<KeyOf<Section, string>> & Options>;
  Color: FunctionComponent<Named<KeyOf<Section, string>>>;
}

/** Controls that are each tied to one field of a section, wherever the section comes from and is saved to. */
export const fieldsOf = <Section extends object>() =>
  ({ Edited: EditedContext, useEdited, OnOff, Amount, Choice, Color }) as unknown as Fields<Section>;
